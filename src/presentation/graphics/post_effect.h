// Effects on the whole picture. An enabled effect joins the graphics manager's chain, which runs on the
// final-output camera from the highest level down; or, in singleton-camera mode, it runs by itself on one
// camera. One that draws nothing passes the picture on.
#pragma once

#include "application/ovo_switch.h"
#include "platform/gpu/camera.h"

namespace TolvekAmbrel::Graphic {

struct IGMPostEffectComponent {
  using Picture = platform::Shared<platform::Texture>;
  virtual ~IGMPostEffectComponent() = default;
  virtual std::string_view ScriptName() const = 0;  // the chain holds one effect of each name
  virtual int Level() const = 0;
  virtual void RenderImage(const Picture& src, const Picture& dest) = 0;  // null `dest`: the window
  virtual bool IsActive() const = 0;
};

}  // namespace TolvekAmbrel::Graphic

// A temporary picture, kept from frame to frame while the requested size and format stay the same.
class SpareTexture {
 public:
  // Returns a picture in the format of `picture`, `shrink` times smaller.
  const platform::Shared<platform::Texture>& Like(const platform::Texture& picture, int shrink = 1);

 private:
  platform::Shared<platform::Texture> texture_;
};

class EffectSingleTonMode;

class EffectBase : public TolvekAmbrel::App::OvoSwitch, public TolvekAmbrel::Graphic::IGMPostEffectComponent {
 public:
  bool SingletonCameraMode = false;
  platform::Ref<platform::Camera> targerCamera;  // for that mode; null: the one beside it
  platform::Ref<EffectSingleTonMode> renderScript;
  int RenderLevel = 0;
  platform::Shared<platform::Material> renderMat;  // without it nothing is drawn
  bool isInit = false;
  std::string Name;  // its class's name, as on its renderScript

  std::string_view ScriptName() const override { return ""; }
  int Level() const override { return RenderLevel; }
  void RenderImage(const Picture& src, const Picture& dst) override;
  bool IsActive() const override { return IsRunning(); }
  void SetTargetCamera(platform::Ref<platform::Camera> cam);  // only in singleton-camera mode

  virtual void init() {}  // makes the material
  virtual void render(const Picture& /*src*/, const Picture& /*dst*/) {}

  void OnAwake() override;
  void OnEnable() override;
  void OnDisable() override;

  // Null when there is no such shader.
  static platform::Shared<platform::Material> NewMaterial(std::string_view shader);

 private:
  void JoinChain();
  platform::Ref<EffectSingleTonMode> FindRelay(platform::SceneObject& place) const;
  void FindOrAddRelay(platform::SceneObject& place);
  void UseRelay();
  platform::SceneObject& RelayPlace() const;

  int _RenderLevel = 0;  // the level by which the chain was last sorted
};

// Hands the picture of the camera beside it to one effect.
class EffectSingleTonMode : public platform::Component, public platform::ImageEffect {
 public:
  platform::Ref<EffectBase> Effect;
  std::string Name;

  void RenderImage(const EffectBase::Picture& src, const EffectBase::Picture& dest) override;
};

namespace TolvekAmbrel::Graphics {

// Runs the chain on the picture of the camera beside it. Enabled only while there is an effect.
class PostEffectController : public platform::Component, public platform::ImageEffect {
 public:
  platform::Shared<platform::Material> ReverseMat;  // turns a picture upside down

  void RenderImage(const EffectBase::Picture& src, const EffectBase::Picture& dest) override;
  void OnEnable() override;
  void OnDisable() override { newrt = second_ = {}; }

 private:
  SpareTexture newrt, second_;
  std::vector<platform::Ref<EffectBase>> running_;  // a copy of the chain, which effects may change
};

}  // namespace TolvekAmbrel::Graphics
