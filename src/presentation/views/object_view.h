// Base of a displayed object: visibility, layers that can be restored, controllers of which one is active,
// and sounds and pooled effects played where it stands. Subclasses add the animation; the game has none yet.
#pragma once

#include "platform/motion/curve.h"
#include "presentation/views/effects.h"

namespace TolvekAmbrel {

namespace Audio {
class AudioManager;
}
namespace View {
class ObjectView;
}

class IViewController : public platform::SharedObject {
 public:
  virtual void SetView(platform::Ref<View::ObjectView> view) = 0;  // before each OnEnable
  virtual platform::Ref<View::ObjectView> View() const = 0;
  virtual void Update() = 0;  // once a frame while it is the active one
  virtual void OnEnable() = 0;
  virtual void OnDisable() = 0;
};

namespace View {

class ObjectView : public platform::Component {
 public:
  using Node = platform::Ref<platform::SceneObject>;
  using Controller = platform::Shared<IViewController>;

  bool IsVisible = true;
  Controller ActiveController;  // may be null

  void OnCreate() override;
  void OnFrame() override;

  // ---- looks ----

  virtual void SetVisible(bool b);  // switches renderers and shadows, also of active objects below
  virtual void Fade(bool /*isFadeIn*/, float /*time*/) {}
  virtual void SetLayer(int layer);  // also of all below it; throws for an unknown layer
  void SetLayer(std::string_view name);
  virtual void ResetLayer();  // restores the layers from before the first SetLayer

  virtual std::vector<std::string> Animtations() const = 0;
  virtual std::string CurrentAnimtation() const = 0;
  virtual void PlayAnimtation(std::string_view anim, platform::WrapMode wrap, float speed,
                              float startTime) = 0;
  void PlayAnimtation(std::string_view anim, platform::WrapMode wrap, float speed) {
    PlayAnimtation(anim, wrap, speed, 0);
  }

  // ---- controllers ----

  void AddControllers(const std::vector<Controller>& controllers);  // replace those of the same class
  template <class T>
  platform::Shared<T> GetController() const {  // the last that is a T; may be null
    const auto found = std::find_if(_controllers.rbegin(), _controllers.rend(), Is<T>);
    return platform::Shared(found == _controllers.rend() ? nullptr : static_cast<T*>(found->Get()));
  }
  template <class T>
  void SetControllerEnable() {  // activates the first that is a T, if any
    const auto found = std::find_if(_controllers.begin(), _controllers.end(), Is<T>);
    if (found != _controllers.end()) Activate(*found);
  }
  void SetControllerDisable();

  // A removed controller that is active stays active.
  template <class T>
  void RemoveController() {
    std::erase_if(_controllers, Is<T>);
  }
  void RemoveController(const platform::Type& type);
  void RemoveControllers() { _controllers.clear(); }

  // ---- sounds and effects; effects come from the resource manager's default pool ----

  virtual void PlaySound(std::string_view sound);  // a failure is only logged
  virtual Node PlayClip(std::string_view clipPath);  // only takes an object from the pool; returns null
  // Returns at once the root for the effect, which is destroyed once the effect has left it.
  virtual Node PlayEffect(std::string_view effect, platform::Delegate<void(Node effect)> callBack);
  static void DisposeEffect(Node effect);  // takes that root, or null

 private:
  template <class T>
  static bool Is(const Controller& controller) {
    return dynamic_cast<T*>(controller.Get());
  }
  void Activate(Controller controller);
  void _SetLayer(platform::SceneObject& o, int layer, bool record);
  static Node EffectRoot();

  static inline Node _effectRoot;
  std::vector<Controller> _controllers;
  platform::Ref<Audio::AudioManager> _audio;
  std::vector<std::pair<Node, int>> _layerCache;
};

class DummyEffectHandle : public platform::Component {  // on the root of a played effect
 public:
  bool IsDispose = false;  // acted on in the next frame, once the effect has arrived

  void Init(EffectDescript& effectHandler);  // also shows the effect
  void Init() { _isInit = true; }
  bool IsInit() const { return _isInit; }
  void Dispose();

  void OnFrame() override;

 private:
  bool _isInit = false;
  platform::Ref<EffectDescript> _effectHandler;
};

}  // namespace View
}  // namespace TolvekAmbrel
