// The post effects of one or a few passes. The blurs and the snapshot share the empty name, so the chain
// holds only one of the three at a time.
#pragma once

#include "presentation/graphics/post_effect.h"

class RadialBlurEffect : public EffectBase {  // smears the picture away from where its object is seen
 public:
  float Power = 50, Range = .1f;

  void init() override;
  void render(const Picture& src, const Picture& dst) override;
};

class GaussBlurEffect : public EffectBase {  // overwrites its source too
 public:
  float Power = .01f;

  // Blurs `src` into `dst`, outside any camera. Nothing happens if either is null.
  static void CreateGaussImage(const Picture& src, const Picture& dst, float power);

  void init() override;
  void render(const Picture& src, const Picture& dst) override;
  void OnDisable() override;

 private:
  SpareTexture quarter_;
};

class ShadeEffect : public EffectBase {  // a vignette: an oval, or the alpha of `shadeTex`
 public:
  float opacity = .5f, sharpness = .4f, offsetX = 0, offsetY = 0, height = 5, width = 2, ellipse = 5;
  float brightness = 1.3f, saturation = 1;
  Picture shadeTex;

  std::string_view ScriptName() const override { return "ShadeEffect"; }
  void init() override;
  void render(const Picture& src, const Picture& dst) override;
};

class SnapShotEffect : public EffectBase {  // hands out the next picture, then destroys itself
 public:
  platform::Delegate<void(Picture picture)> SnapShotCallBack;  // released, the picture returns to its pool
  bool isOver = false;

  void init() override;
  void render(const Picture& src, const Picture& dst) override;
};

class InversionEffect : public EffectBase {
 public:
  float inversionPower = 1;
  platform::Color inversionColor;
  float grayAmount = 0;

  std::string_view ScriptName() const override { return "InversionEffect"; }
  void init() override;
  void render(const Picture& src, const Picture& dst) override;
};

// An effect outside the chain: redraws the picture of the camera beside it with one material.
class PostEffectBase : public platform::Component {
 public:
  platform::Shared<platform::Shader> shader;
  platform::Shared<platform::Material> material;  // null: made from `shader`
  int PassIndex = -1;

  // Null without a shader, or when the device can't draw with it.
  static platform::Shared<platform::Material> GenerateMaterial(platform::Shared<platform::Shader> shader);
  void OnCreate() override;
};

class MapPostEffect : public PostEffectBase, public platform::ImageEffect {
 public:
  void RenderImage(const EffectBase::Picture& src, const EffectBase::Picture& dest) override;
};
