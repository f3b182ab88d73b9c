// Many short texts as one graphic and one draw: damage numbers, names on marks. Font, colour and alignment
// are the group's. A text is laid out again only when it or its scale has changed: moving and fading are
// cheap.
#pragma once

#include "platform/canvas/label.h"
#include "ui/framework/widgets/element_group.h"

struct TextElement {
  std::string text;
  float x = 0, y = 0;  // of its box
  bool active = false;
  float scale = 0;  // pixels per unit in its layout; 0: the group's
  int alpha = 0;  // its low byte replaces the characters' alpha; 0: they keep theirs
};

class QirUITextGroup : public ElementGroup<platform::Label, TextElement> {
 public:
  static inline int drawNumber = 1;  // how often each text is drawn
  static inline platform::Shared<platform::Font> fontAsset;  // groups created from now on take it

  QirUITextGroup();
  platform::Vec2 elementSize{100, 100};  // the box in which each text is laid out
  // An element's `scale` then leaves the layout alone, and divides the size at which the text is drawn. So
  // numbers can swell and shrink without a new layout.
  bool fixedGlyphs = false;

  int AddDrawElement(std::string_view words, float x, float y, float scale = 0, int alpha = 0) {
    return Add({std::string(words), x, y, true, scale, alpha});
  }
  void SetElementOfText(int elementIndex, std::string_view words) { Change(elementIndex).text = words; }
  void SetElement(int elementIndex, float x, float y, float scale, int alpha);

  void OnCreate() override;

 protected:
  void Populate(platform::UiMesh& mesh) override;

 private:
  struct Laid {  // a text laid out round the origin
    std::string text;
    float scale = 0;  // 0: not laid out
    platform::UiMesh mesh;
  };
  void LayOut(const Element& element, Laid& laid) const;

  std::vector<Laid> laid_;  // by number
  platform::TextSettings laidWith_;
  unsigned fontGeneration_ = 0;
};
