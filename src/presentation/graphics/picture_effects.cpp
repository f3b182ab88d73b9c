#include "presentation/graphics/picture_effects.h"

#include "base/methods.h"
#include "platform/gpu/screen.h"
#include "presentation/graphics/graphics_manager.h"
#include "presentation/shader_fields.h"

using platform::Blit, platform::Material, platform::Name, platform::Shared;
using presentation::SendFields, presentation::ShaderField;
using TolvekAmbrel::Graphics::GraphicsManager;

// ---- radial blur ----

void RadialBlurEffect::init() {
  if (!renderMat) renderMat = NewMaterial("Hidden/PostEffect/RadialBlur");
}

void RadialBlurEffect::render(const Picture& src, const Picture& dst) {
  static const ShaderField<RadialBlurEffect> kValues[] = {{"_Level", &RadialBlurEffect::Power},
                                                          {"_Range", &RadialBlurEffect::Range}};
  static const platform::Name kCenterX = "_CenterX", kCenterY = "_CenterY";
  const auto manager = SingletonCameraMode ? nullptr : GraphicsManager::Instance();
  const auto camera = manager && manager->MainCamera() ? manager->MainCamera() : targerCamera;
  const platform::Vec3 center = camera ? camera->WorldToScreen(object->Position()) : platform::Vec3{};
  SendFields(*this, kValues, *renderMat);
  renderMat->Set(kCenterX, center.x / platform::ScreenSize().x);
  renderMat->Set(kCenterY, center.y / platform::ScreenSize().y);
  Blit(src, dst, renderMat);
}

// ---- blur ----

constexpr std::string_view kBlurShader = "Hidden/PostEffect/GaussBlur";
static const Name kBlurOffset = "_Offset";

void GaussBlurEffect::init() {
  if (!renderMat) renderMat = NewMaterial(kBlurShader);
}

void GaussBlurEffect::render(const Picture& src, const Picture& dst) {
  renderMat->Set(kBlurOffset, Power);
  const Picture& small = quarter_.Like(*src, 4);
  Blit(src, small, renderMat);
  Blit(small, src, renderMat);
  Blit(src, dst, renderMat);
}

void GaussBlurEffect::OnDisable() {
  EffectBase::OnDisable();
  quarter_ = {};
}

void GaussBlurEffect::CreateGaussImage(const Picture& src, const Picture& dst, float power) {
  if (!src || !dst || !platform::HasScreen()) return;
  const Shared<Material> material = NewMaterial(kBlurShader);
  if (material) material->Set(kBlurOffset, power);
  SpareTexture spares[2];
  const Picture& a = spares[0].Like(*src, 4);
  const Picture& b = spares[1].Like(*a);
  Blit(src, a, material);
  Blit(a, b, material);
  Blit(b, a, material);
  Blit(a, dst, material);
}

// ---- vignette ----

void ShadeEffect::init() { renderMat = NewMaterial("Hidden/PostEffect/ShadeDrawShader"); }

void ShadeEffect::render(const Picture& src, const Picture& dst) {
  using Self = ShadeEffect;
  static const ShaderField<Self> kValues[] = {
      {"_fade", &Self::opacity},    {"_sharpness", &Self::sharpness},   {"_offsetX", &Self::offsetX},
      {"_offsetY", &Self::offsetY}, {"_height", &Self::height},         {"_width", &Self::width},
      {"_ellipse", &Self::ellipse}, {"_brightness", &Self::brightness}, {"_saturation", &Self::saturation}};
  static const platform::Name kByTexture = "_isShadeByTex", kTexture = "_ShadeTex";
  if (renderMat) {
    SendFields(*this, kValues, *renderMat);
    renderMat->Set(kByTexture, shadeTex ? 1 : 0);
    renderMat->Set(kTexture, shadeTex);
  }
  Blit(src, dst, renderMat);
}

// ---- snapshot ----

void SnapShotEffect::init() {
  const auto shader = platform::Shader::Find("Custom/NoLight/Unlit - TextureClip##");
  renderMat = shader ? platform::Make<Material>(shader) : nullptr;
}

void SnapShotEffect::render(const Picture& src, const Picture& dst) {
  if (std::exchange(isOver, true)) return;
  const platform::Vec2 size = platform::ScreenSize();
  const Picture shot = platform::Temporary(int(size.x), int(size.y));
  Blit(src, shot);
  Blit(src, dst);  // the chain passes the picture on only if an effect draws nothing
  platform::Destroy(this);
  if (const auto hand = SnapShotCallBack) hand(shot);
}

// ---- inversion ----

void InversionEffect::init() {
  if (!renderMat) renderMat = NewMaterial("Hidden/PostEffect/inversion");
}

void InversionEffect::render(const Picture& src, const Picture& dst) {
  static const ShaderField<InversionEffect> kValues[] = {
      {"_InversionPower", &InversionEffect::inversionPower},
      {"_InversionColor", &InversionEffect::inversionColor},
      {"_GrayAmount", &InversionEffect::grayAmount}};
  SendFields(*this, kValues, *renderMat);
  Blit(src, dst, renderMat);
}

// ---- outside the chain ----

Shared<Material> PostEffectBase::GenerateMaterial(Shared<platform::Shader> shader) {
  if (!shader) return nullptr;
  const auto made = platform::Make<Material>(shader);
  return platform::IsSupported(*made) ? made : nullptr;
}

void PostEffectBase::OnCreate() {
  if (!material) material = GenerateMaterial(shader);
}

void MapPostEffect::RenderImage(const EffectBase::Picture& src, const EffectBase::Picture& dest) {
  Blit(src, dest, material);
}

DESCRIBE(RadialBlurEffect, EffectBase) { FIELDS(Power, Range); }
DESCRIBE(GaussBlurEffect, EffectBase) {
  FIELDS(Power);
  METHODS(CreateGaussImage);
}
DESCRIBE(ShadeEffect, EffectBase) {
  FIELDS(opacity, sharpness, offsetX, offsetY, height, width, ellipse, brightness, saturation, shadeTex);
}
DESCRIBE(SnapShotEffect, EffectBase) { LOCALS(SnapShotCallBack, isOver); }
DESCRIBE(InversionEffect, EffectBase) { FIELDS(inversionPower, inversionColor, grayAmount); }
DESCRIBE(PostEffectBase, platform::Component) {
  FIELDS(shader, material, PassIndex);
  METHODS(GenerateMaterial);
}
DESCRIBE(MapPostEffect, PostEffectBase) { INTERFACES(platform::ImageEffect); }
