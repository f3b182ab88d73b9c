#include "ui/framework/widgets/gradient.h"

#include "base/methods.h"
#include "ui/framework/widgets/qir_graphic.h"

namespace TolvekAmbrel::GUI::QirUI::effects {

using platform::Color, platform::UiVertex;

Color Gradient::BlendColor(Color colorA, Color colorB) const {
  if (_blendMode == Blend::Add) return colorA + colorB;
  return _blendMode == Blend::Multiply ? colorA * colorB : colorB;
}

void Gradient::SetGray(bool isGray) {
  if (std::exchange(_IsGray, isGray) != isGray) SetVerticesDirty();
}

void Gradient::Modify(platform::UiMesh& mesh) {
  if (!IsRunning() || _IsGray || mesh.vertices.empty()) return;
  if (_gradientType != Type::Horizontal && _gradientType != Type::Vertical) return;
  const auto along = [this](const UiVertex& vertex) {
    return _gradientType == Type::Horizontal ? vertex.position.x : vertex.position.y;
  };
  const auto [lowest, highest] = std::ranges::minmax(mesh.vertices, {}, along);
  const float low = along(lowest), extent = along(highest) - low;
  for (UiVertex& vertex : mesh.vertices) {
    const float t = extent > 0 ? (along(vertex) - low) / extent - _offset : 0;
    vertex.color = QirMesh::RoundedToEven(BlendColor(ToColor(vertex.color), GradientColor.Evaluate(t)));
  }
}

DESCRIBE_ENUM(Gradient::Type, Horizontal, Vertical)
DESCRIBE_ENUM(Gradient::Blend, Override, Add, Multiply)
DESCRIBE(Gradient, platform::Outline) {
  FIELDS(_gradientType, _blendMode, _offset, GradientColor, _textSpacing);
  INTERFACES(IGrayState);
  PROPERTY(BlendMode, BlendMode, SetBlendMode);
  PROPERTY(GradientType, GradientType, SetGradientType);
  PROPERTY(Offset, Offset, SetOffset);
  PROPERTY(IsGray, IsGray);
  METHODS(GetGradient, SetGray, BlendColor);
}

}  // namespace TolvekAmbrel::GUI::QirUI::effects
