// The label of the game's screens. All share one material, and may share one font; a label can space its
// letters, and all can be drawn several times over, which makes thin strokes stronger.
#pragma once

#include "base/type.h"
#include "platform/canvas/label.h"
#include "ui/framework/widgets/qir_graphic.h"

class QirText : public QirGraphic<platform::Label> {
 public:
  enum class HorizontalAligmentType : int { Left, Center, Right };

  static inline platform::Shared<platform::Font> fontAsset;  // labels created from now on take it
  static inline int drawNumber = 1;  // how often labels are drawn; for meshes built from now on

  bool _useSharecachedTextGenerator = false;  // only stored: all labels share the generator of Label
  float _textSpacing = 0;  // added between letters, spaces included; seen with the next mesh

  // The material of labels without one of their own: DefaultUiMaterial until it is loaded, or when set to
  // null.
  static platform::Shared<platform::Material> DistinctUITextMaterial();
  static void SetDistinctUITextMaterial(platform::Shared<platform::Material> value);
  static void LoadDistinctUITextMaterial();
  static void Release();

  void SetUseSharecachedTextGenerator(bool value);
  void Pixfit();  // rounds the world position up to hundredths

  platform::Shared<platform::Material> DefaultMaterial() const override { return DistinctUITextMaterial(); }
  void OnCreate() override;

 protected:
  void Populate(platform::UiMesh& mesh) override;

 private:
  struct Line {  // the vertices of one line of text
    int StartVertexIndex, EndVertexIndex;
    Line(int start, int length) : StartVertexIndex(start), EndVertexIndex(start + 4 * length - 1) {}
  };
  friend void Describe(platform::Describer<QirText>);
  void SpaceLetters(const platform::TextGenerator& layout, platform::UiMesh& mesh) const;

  bool Is2DMaskImage() const { return _use2DMaskClip; }
  void SetIs2DMaskImage(bool value) { _use2DMaskClip = value; }
  float TextSpacing() const { return _textSpacing; }
  void SetTextSpacing(float value) { _textSpacing = value; }
  bool UseSharecachedTextGenerator() const { return _useSharecachedTextGenerator; }

  static inline platform::Shared<platform::Material> _distinctText;
};
