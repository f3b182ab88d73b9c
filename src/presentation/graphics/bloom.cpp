#include "presentation/graphics/bloom.h"

#include <cmath>

#include "application/application.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/gpu/particles.h"
#include "platform/gpu/shader_bridge.h"
#include "presentation/graphics/graphics_manager.h"

using platform::Blit, platform::Material, platform::Ref, platform::Renderer, platform::Shared;
using Picture = EffectBase::Picture;

namespace {

// Passes of the bloom's shader. After each but kDown comes its variant for _antiFlicker or _highQuality.
enum Pass : int { kPrefilter = 0, kFirstDown = 2, kDown = 4, kUp = 5, kCombine = 7 };

const platform::Name kMask = "_BloomCtrlTexture", kBase = "_BaseTex";

#ifdef __ANDROID__
constexpr platform::Format kFormat = platform::Format::Rgba8;  // takes half the memory
#else
constexpr platform::Format kFormat = platform::Format::Rgba16F;
#endif

const Picture& Taken(Picture& slot, int width, int height) {
  if (!slot) slot = platform::Temporary(std::max(width, 1), std::max(height, 1), false, kFormat);
  return slot;
}

}  // namespace

float BloomEffectNew::thresholdLinear() const {
  const float x = thresholdGamma();
  return x <= .04045f ? x / 12.92f : std::pow((x + .055f) / 1.055f, 2.4f);
}

void BloomEffectNew::SetThresholdLinear(float x) {
  _threshold = x <= .0031308f ? 12.92f * x : 1.055f * std::pow(x, 1 / 2.4f) - .055f;
}

// ---- life ----

Ref<BloomEffectNew> BloomEffectNew::GetSingleton() {
  if (!_instance) _instance = platform::SceneObject::Create("BloomEffectNew")->Add<BloomEffectNew>();
  return _instance;
}

void BloomEffectNew::OnAwake() {
  EffectBase::OnAwake();
  _instance = this;
}

void BloomEffectNew::init() {
  _instance = this;
  if (!renderMat) renderMat = NewMaterial("Hidden/PostEffect/Bloom");
  if (!_replaceShader) _replaceShader = TolvekBridge::ShaderBridge::Find("Hidden/GlowMask");
  if (!replaceMaterial && _replaceShader) replaceMaterial = platform::Make<Material>(_replaceShader);
  const auto manager = TolvekAmbrel::Graphics::GraphicsManager::Instance();
  if (!_mainCamera && manager && manager->PostEffectController)
    _mainCamera = manager->PostEffectController->object->Get<platform::Camera>();
}

void BloomEffectNew::OnDisable() {
  EffectBase::OnDisable();
  rt = mask_ = nullptr;
  _blurBuffer1 = _blurBuffer2 = {};
  platform::globals.Set(kMask, Picture());
}

void BloomEffectNew::AddSeparateBloom(SeparateBloom& sb) {
  if (!std::ranges::count(_separateBlooms, Ref<SeparateBloom>(&sb))) _separateBlooms.push_back(&sb);
}

void BloomEffectNew::RemoveSeparateBloom(SeparateBloom& sb) {
  std::erase(_separateBlooms, Ref<SeparateBloom>(&sb));
}

// ---- drawing ----

void BloomEffectNew::DrawMask(const platform::Texture& picture) {
  if (!_mainCamera) return platform::globals.Set(kMask, Picture());
  const platform::Camera& camera = *_mainCamera;
  const platform::Vec2 size = _separateBlooms.empty() ? platform::Vec2{1, 1} : picture.Size();
  if (!mask_ || mask_->Size() != size) mask_ = platform::Temporary(int(size.x), int(size.y), true);
  _commandBuffer.Reset();
  _commandBuffer.Target(mask_);
  _commandBuffer.Clear({0, 0, 0, 1});
  _commandBuffer.View(camera.Projection() * camera.WorldToCamera(), camera.object->Position(),
                      camera.viewport);
  for (const Ref<SeparateBloom> glowing : _separateBlooms)
    if (glowing) glowing->CallRender(_commandBuffer, replaceMaterial);
  _commandBuffer.Set(kMask, mask_);
  _commandBuffer.Run();
  _commandBuffer.Reset();  // else the list would keep alive what it drew
}

int BloomEffectNew::SendValues(int height) {
  static const platform::Name kReversal = "_Reversal", kBaseIntensity = "_BaseIntensity",
                              kThreshold = "_Threshold", kCurve = "_Curve", kOffset = "_PrefilterOffs",
                              kSampleScale = "_SampleScale", kIntensity = "_Intensity";
  const float logh = std::log2(float(height)) + _radius - 8, whole = std::trunc(logh);
  const float threshold = thresholdLinear(), knee = threshold * _softKnee + .00001f;
  Material& material = *renderMat;
  material.Set(kReversal, _reversal ? 1 : 0);
  material.Set(kBaseIntensity, _baseIntensity);
  material.Set(kThreshold, threshold);
  material.Set(kCurve, platform::Vec4{threshold - knee, 2 * knee, .25f / knee, 0});
  material.Set(kOffset, !_highQuality && _antiFlicker ? -.5f : 0.f);
  material.Set(kSampleScale, .5f + logh - whole);
  material.Set(kIntensity, intensity());
  return whole >= 1 ? int(std::min(whole, float(kMaxIterations))) : 1;
}

void BloomEffectNew::render(const Picture& src, const Picture& dst) {
  if (!renderMat || !renderMat->GetShader()) return platform::LogInfo("this is a null material");
  DrawMask(*src);
  const int shrink = _highQuality ? 1 : 4, height = std::max(src->Height() / shrink, 1);
  const auto levels = std::size_t(SendValues(height));

  Picture last = src;
  const auto drawInto = [&](const Picture& next, int pass) {
    Blit(last, next, renderMat, pass);
    last = next;
  };
  drawInto(Taken(rt, src->Width() / shrink, height), kPrefilter + _antiFlicker);
  for (std::size_t level = 0; level < levels; ++level) {
    drawInto(Taken(_blurBuffer1[level], last->Width() / 2, last->Height() / 2),
             level == 0 ? kFirstDown + _antiFlicker : kDown);
  }
  for (std::size_t level = levels - 1; level-- > 0;) {
    const Picture& base = _blurBuffer1[level];
    renderMat->Set(kBase, base);
    drawInto(Taken(_blurBuffer2[level], base->Width(), base->Height()), kUp + _highQuality);
  }
  renderMat->Set(kBase, src);
  drawInto(dst, kCombine + _highQuality);
  renderMat->Set(kBase, Picture());  // the camera's picture goes back to its pool
}

// ---- what glows ----

void SeparateBloom::OnAwake() {
  const auto isParticles = [](Ref<Renderer> renderer) {
    return bool(renderer.As<platform::ParticleSystem>());
  };
  const std::vector<Ref<Renderer>> renderers = object->GetInChildren<Renderer>();
  const bool hasParticles = std::ranges::any_of(renderers, isParticles);
  for (const Ref<Renderer> renderer : renderers) {
    if (hasParticles && !isParticles(renderer)) continue;
    int submesh = 0;
    for (const Shared<Material>& material : renderer->materials)
      slots_.push_back({renderer, submesh++, material});
    const bool hasDefault = submesh == 0 && !renderer.As<platform::MeshRenderer>();
    if (hasDefault) slots_.push_back({renderer, 0, renderer->FirstMaterial()});
  }
  if (slots_.empty()) platform::LogInfo(object->name + ": _materials is NUll");
  if (renderers.empty()) platform::LogInfo(object->name + ": _renderer is NUll");
}

void SeparateBloom::OnEnable() {
  _isInit = false;
  const auto isReady = [] { return TolvekAmbrel::App::QNApplication::IsInited; };
  WaitConditionWhenDo(*this, isReady, {this, &SeparateBloom::Register});
}

void SeparateBloom::Register() {
  if (!IsRunning()) return;  // it was disabled while it waited
  BloomEffectNew::GetSingleton()->AddSeparateBloom(*this);
}

void SeparateBloom::OnDisable() { std::erase(BloomEffectNew::_separateBlooms, Ref<SeparateBloom>(this)); }

void SeparateBloom::CallRender(platform::CommandList& commandBuffer, const Shared<Material>& replaceMat) {
  static const platform::Name kFactor = "_BloomFactor", kTexture = "_MainTex", kZTest = "_zTest",
                              kCull = "_cull";
  const bool isAnother = std::exchange(_replaceMat, replaceMat) != replaceMat;
  if (!replaceMat) return;
  if (!std::exchange(_isInit, true) || enableAdjust) factor_ = bloomLevel;
  for (Slot& slot : slots_) {
    if (isAnother || !slot.replacement) slot.replacement = replaceMat->Copy();
    if (!slot.material || !slot.renderer || !slot.renderer->IsRunning()) continue;
    const Material& shown = *slot.material;
    Material& mask = *slot.replacement;
    mask.Set(kFactor, factor_);
    mask.Set(kTexture, shown.Picture(kTexture));
    if (isUsedZTest) mask.Set(kZTest, shown.Number(kZTest));
    if (isUsedCull) mask.Set(kCull, shown.Number(kCull));
    mask.state.depthTest = (isUsedZTest ? shown : *replaceMat).state.depthTest;
    mask.state.cull = (isUsedCull ? shown : *replaceMat).state.cull;
    slot.renderer->Record(commandBuffer, slot.replacement, slot.submesh);
  }
}

DESCRIBE(BloomEffectNew, EffectBase) {
  FIELDS(_reversal, _baseIntensity, _threshold, _softKnee, _radius, _intensity, _highQuality, _antiFlicker,
         _mainCamera, _replaceShader);
  PROPERTY(thresholdGamma, thresholdGamma, SetThresholdGamma);
  PROPERTY(thresholdLinear, thresholdLinear, SetThresholdLinear);
  PROPERTY(softKnee, softKnee, SetSoftKnee);
  PROPERTY(radius, radius, SetRadius);
  PROPERTY(intensity, intensity, SetIntensity);
  PROPERTY(highQuality, highQuality, SetHighQuality);
  PROPERTY(antiFlicker, antiFlicker, SetAntiFlicker);
  PROPERTY(GetSingleton, GetSingleton);
  METHODS(AddSeparateBloom, RemoveSeparateBloom);
}
DESCRIBE(SeparateBloom, TolvekAmbrel::App::OvoSwitch) {
  FIELDS(bloomLevel, enableAdjust, isUsedZTest, isUsedCull);
}
