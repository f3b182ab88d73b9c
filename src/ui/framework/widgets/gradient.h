// Colours the graphic beside it with a gradient across its mesh, except while gray. It derives from Outline
// only so that gray effects find it, and draws none. Changed settings are seen with the next mesh.
#pragma once

#include "platform/canvas/effects.h"
#include "platform/motion/curve.h"
#include "ui/framework/widgets/gray_effect.h"

namespace TolvekAmbrel::GUI::QirUI::effects {

class Gradient : public platform::Outline, public IGrayState {
 public:
  enum class Type : int { Horizontal, Vertical };
  enum class Blend : int { Override, Add, Multiply };

  Type _gradientType = Type::Vertical;
  Blend _blendMode = Blend::Multiply;
  float _offset = 0;  // shifts the colours, by this share of the mesh's extent
  platform::ColorGradient GradientColor;  // from the left, or from below

  const platform::ColorGradient& GetGradient() const { return GradientColor; }
  platform::Color BlendColor(platform::Color colorA, platform::Color colorB) const;

  bool IsGray() const { return _IsGray; }
  void SetGray(bool isGray);
  void OnSetGray(bool isGray) override { SetGray(isGray); }

  void Modify(platform::UiMesh& mesh) override;

 private:
  friend void Describe(platform::Describer<Gradient>);
  Blend BlendMode() const { return _blendMode; }
  void SetBlendMode(Blend value) { _blendMode = value; }
  Type GradientType() const { return _gradientType; }
  void SetGradientType(Type value) { _gradientType = value; }
  float Offset() const { return _offset; }
  void SetOffset(float value) { _offset = value; }

  float _textSpacing = 1;  // unused; stored screens have it
  bool _IsGray = false;
};

}  // namespace TolvekAmbrel::GUI::QirUI::effects
