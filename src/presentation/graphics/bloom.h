// Bloom: what is bright in the picture, and marked as glowing, is blurred through a pyramid of ever smaller
// pictures and added back. The mark is a mask, _BloomCtrlTexture, into which each frame draws the objects
// that carry an enabled SeparateBloom.
#pragma once

#include <array>

#include "platform/gpu/renderer.h"
#include "presentation/graphics/post_effect.h"

class SeparateBloom;

class BloomEffectNew : public EffectBase {
 public:
  static constexpr int kMaxIterations = 16;

  bool _reversal = false;  // all glows but the marked objects
  float _baseIntensity = 0;  // how much unmarked things glow

  float softKnee() const { return _softKnee; }  // softness of the threshold
  void SetSoftKnee(float value) { _softKnee = value; }
  float radius() const { return _radius; }  // in levels of the pyramid
  void SetRadius(float value) { _radius = value; }
  bool highQuality() const { return _highQuality; }  // false: the pyramid begins at a quarter of the size
  void SetHighQuality(bool on) { _highQuality = on; }
  bool antiFlicker() const { return _antiFlicker; }
  void SetAntiFlicker(bool on) { _antiFlicker = on; }

  // The brightness from which on things glow.
  float thresholdGamma() const { return std::max(_threshold, 0.f); }
  void SetThresholdGamma(float value) { _threshold = value; }
  float thresholdLinear() const;
  void SetThresholdLinear(float value);
  float intensity() const { return std::max(_intensity, 0.f); }
  void SetIntensity(float value) { _intensity = value; }

  static platform::Ref<BloomEffectNew> GetSingleton();  // the one created or enabled last; else a new one
  void AddSeparateBloom(SeparateBloom& sb);
  void RemoveSeparateBloom(SeparateBloom& sb);

  std::string_view ScriptName() const override { return "BloomEffectNew"; }
  void init() override;
  void render(const Picture& src, const Picture& dst) override;
  void OnAwake() override;
  void OnDisable() override;

 private:
  friend void Describe(platform::Describer<BloomEffectNew>);
  friend class SeparateBloom;
  void DrawMask(const platform::Texture& picture);
  int SendValues(int height);  // returns the pyramid's levels

  static inline platform::Ref<BloomEffectNew> _instance;
  float _threshold = .8f, _softKnee = .5f, _radius = 2.5f, _intensity = .8f;
  bool _highQuality = true, _antiFlicker = true;
  // Temporary pictures, taken at first use and kept in that size until the effect is disabled.
  Picture rt;  // what is bright enough
  std::array<Picture, kMaxIterations> _blurBuffer1, _blurBuffer2;  // on the way down, and up
  Picture mask_;
  platform::Ref<platform::Camera> _mainCamera;  // draws the mask; null: no mask, and all may glow
  platform::Shared<platform::Shader> _replaceShader;
  platform::Shared<platform::Material> replaceMaterial;
  platform::CommandList _commandBuffer;
  static inline std::vector<platform::Ref<SeparateBloom>> _separateBlooms;  // for whichever bloom is drawn
};

// Lets the renderers at or below its object glow, as found when it is created; if any are particles, only
// those.
class SeparateBloom : public TolvekAmbrel::App::OvoSwitch {
 public:
  float bloomLevel = 1;
  bool enableAdjust = true;  // false: bloomLevel is read only on enabling
  bool isUsedZTest = true, isUsedCull = true;  // the mask takes these states from each material

  // Adds the draws of its renderers to the list.
  void CallRender(platform::CommandList& commandBuffer,
                  const platform::Shared<platform::Material>& replaceMat);

  void OnAwake() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  struct Slot {
    platform::Ref<platform::Renderer> renderer;
    int submesh;
    platform::Shared<platform::Material> material;
    // Not shared: a command list reads materials only when it runs.
    platform::Shared<platform::Material> replacement = {};
  };
  void Register();

  std::vector<Slot> slots_;
  platform::Shared<platform::Material> _replaceMat;  // the replacements are its copies
  bool _isInit = false;  // bloomLevel has been read
  float factor_ = 1;
};
