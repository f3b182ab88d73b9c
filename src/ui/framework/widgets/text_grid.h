// A table of texts as one graphic. Each cell is laid out in the whole rectangle, and then moved to its place;
// y grows upwards, so a table that fills downwards has a negative cell height.
#pragma once

#include "base/type.h"
#include "platform/canvas/label.h"

class QirTextGrid : public platform::Label {
 public:
  enum class eLayoutDirection : int {
    None,  // all cells in one place
    Horizontal,
    Vertical
  };

  static inline platform::Shared<platform::Font> fontAsset;  // grids created from now on take it

  std::vector<std::string> textList;
  platform::Vec2 cellSize{100, 100};
  int columnCount = 1;  // cells in a row (Horizontal) or column (Vertical); 0: all
  eLayoutDirection layoutDirection = eLayoutDirection::Horizontal;

  void SetText(std::string_view value) override;  // the cells, with | between them
  void RefreshTextList() { SetVerticesDirty(); }  // after a change of `textList` by hand

  void OnCreate() override;

 protected:
  void Populate(platform::UiMesh& mesh) override;

 private:
  friend void Describe(platform::Describer<QirTextGrid>);
  const std::string& GetText() const { return text; }
  platform::Vec2 OffsetOf(int cell) const;
};
