// Draws a shadow or an outline below the graphic beside it. Unlike the platform's, they keep their colour
// when the graphic is grayed, and truncate it to bytes.
#pragma once

#include "base/type.h"
#include "platform/canvas/effects.h"

class QirShadow : public platform::GraphicEffect {
 public:
  static constexpr float kMaxEffectDistance = 600;

  platform::Color EffectColor() const { return m_EffectColor; }
  void SetEffectColor(platform::Color value);
  platform::Vec2 EffectDistance() const { return m_EffectDistance; }
  void SetEffectDistance(platform::Vec2 value);  // clamped to kMaxEffectDistance
  bool UseGraphicAlpha() const { return m_UseGraphicAlpha; }  // the shadow fades with the graphic
  void SetUseGraphicAlpha(bool value);

  void Modify(platform::UiMesh& mesh) final {
    if (IsRunning()) ModifyMesh(mesh);
  }

 protected:
  virtual void ModifyMesh(platform::UiMesh& vh);
  void AddCopies(platform::UiMesh& mesh, std::initializer_list<platform::Vec2> offsets) const;

 private:
  friend void Describe(platform::Describer<QirShadow>);
  platform::Color m_EffectColor{0, 0, 0, .5f};
  platform::Vec2 m_EffectDistance{1, -1};
  bool m_UseGraphicAlpha = true;
};

class QirOutline : public QirShadow {  // four copies, towards the corners
 protected:
  void ModifyMesh(platform::UiMesh& vh) override;
};
