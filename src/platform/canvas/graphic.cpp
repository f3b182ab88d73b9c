#include "platform/canvas/graphic.h"

#include <cmath>

#include "base/log.h"
#include "base/methods.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/layout.h"
#include "platform/canvas/mask.h"
#include "platform/motion/tween.h"

namespace platform {

Graphic::Graphic() { NeedRect(*object); }

void Graphic::SetColor(Color value) {
  if (std::exchange(color, value) != value) SetVerticesDirty();
}
void Graphic::SetMaterial(Shared<Material> value) {
  if (material == value) return;
  material = std::move(value);
  SetMaterialDirty();
}

void Graphic::SetVerticesDirty() { verticesDirty_ = true; }
void Graphic::SetMaterialDirty() { materialDirty_ = true; }
void Graphic::SetLayoutDirty() { MarkLayout(*object); }
void Graphic::SetAllDirty() {
  SetLayoutDirty();
  SetVerticesDirty();
  SetMaterialDirty();
}
void Graphic::OnEnable() { SetAllDirty(); }
void Graphic::OnDisable() {
  if (object->IsActive()) SetLayoutDirty();  // else the groups above see that the object has gone
}
void Graphic::OnAnimated() { SetAllDirty(); }

// ---- how it is drawn ----

Shared<Texture> Graphic::MainTexture() const { return WhiteTexture(); }

const Shared<Material>& DefaultUiMaterial() {
  static const Shared<Material> common = Make<Material>("UI/Default");
  return common;
}

Shared<Material> Graphic::DefaultMaterial() const { return DefaultUiMaterial(); }

Shared<Material> Graphic::MaterialForRendering() {
  return GetModifiedMaterial(material ? material : DefaultMaterial());
}

Shared<Material> Graphic::GetModifiedMaterial(const Shared<Material>& base) {
  return maskDepth_ ? StencilMaterial(base, StencilUse::Inside, maskDepth_) : base;
}

void Graphic::Rebuild() {
  verticesDirty_ = false;
  builtSize_ = object->Size();
  try {
    if (!CanPopulate()) return;
    mesh_.Clear();
    Populate(mesh_);
    for (Component* component : object->Components()) {
      auto* effect = component->IsRunning() ? SceneObject::As<MeshEffect>(component) : nullptr;
      if (effect) effect->Modify(mesh_);
    }
    shownTexture_ = MainTexture();
  } catch (...) {  // other graphics are still shown
    LogException(object->Path());
  }
  Vec2 min{1e30f, 1e30f}, max{-1e30f, -1e30f};
  for (const UiVertex& vertex : mesh_.vertices) {
    min = {std::min(min.x, vertex.position.x), std::min(min.y, vertex.position.y)};
    max = {std::max(max.x, vertex.position.x), std::max(max.y, vertex.position.y)};
  }
  bounds_ = AreaBetween(min, max);
}

void Graphic::SetClipRect(std::optional<Area> area) {
  clip_ = area;
  looksChanged_ = true;
}

Ref<Canvas> Graphic::GetCanvas() const { return object->GetInParents<Canvas>(); }

Area Graphic::GetPixelAdjustedRect() const {
  const Area area = LocalArea(*object);
  const Ref<Canvas> canvas = GetCanvas();
  if (!canvas || !canvas->Root()->pixelPerfect || canvas->Root()->mode == CanvasMode::World) return area;
  const float pixels = canvas->ScaleFactor();
  const auto whole = [&](Vec2 p) {
    return Vec2{std::round(p.x * pixels), std::round(p.y * pixels)} * (1 / pixels);
  };
  return AreaBetween(whole(area.Min()), whole(area.Max()));
}

// ---- fading ----

void Graphic::SetTint(Color tint) { looksChanged_ |= std::exchange(tint_, tint) != tint; }

void Graphic::CrossFadeColor(Color tint, float seconds, bool ignoreTimeScale) {
  if (auto* running = static_cast<Tween*>(fade_.Get())) running->Kill();
  if (seconds <= 0 || tint == tint_) return SetTint(tint);
  const Shared<Tween> fade = TweenTo<Color>({this, &Graphic::Tint}, {this, &Graphic::SetTint}, tint, seconds);
  if (ignoreTimeScale) fade->IgnoreTimeScale();
  fade_ = fade;
}

void Graphic::CrossFadeAlpha(float alpha, float seconds, bool ignoreTimeScale) {
  CrossFadeColor({tint_.r, tint_.g, tint_.b, alpha}, seconds, ignoreTimeScale);
}

DESCRIBE(Graphic, Component) {
  FIELDS(color, material, raycastTarget, maskable);
  METHODS(SetVerticesDirty, SetMaterialDirty, SetLayoutDirty, SetAllDirty, SetNativeSize, Tint, SetTint,
          CrossFadeColor, CrossFadeAlpha, GetCanvas, GetModifiedMaterial);
  PROPERTY(materialForRendering, MaterialForRendering);
  PROPERTY(defaultMaterial, DefaultMaterial);
}

}  // namespace platform
