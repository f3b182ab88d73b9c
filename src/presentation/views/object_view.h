// Base of a displayed object: whether it is seen, layers that can be put back, controllers of which one is
// active, and sounds and pooled effects played where it stands. Its animation is the subclass's. The game has
// no subclass yet.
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
  Controller ActiveController;  // may be none

  void OnCreate() override;
  void OnFrame() override;

  // ---- looks ----

  virtual void SetVisible(bool b);  // of the renderers on it and on what is active below it
  virtual void Fade(bool /*isFadeIn*/, float /*time*/) {}
  virtual void SetLayer(int layer);  // with all below it; throws for a layer that there is not
  void SetLayer(std::string_view name);
  virtual void ResetLayer();  // to those before the first SetLayer

  virtual std::vector<std::string> Animtations() const = 0;
  virtual std::string CurrentAnimtation() const = 0;
  virtual void PlayAnimtation(std::string_view anim, platform::WrapMode wrap, float speed,
                              float startTime) = 0;
  void PlayAnimtation(std::string_view anim, platform::WrapMode wrap, float speed) {
    PlayAnimtation(anim, wrap, speed, 0);
  }

  // ---- controllers ----

  void AddControllers(const std::vector<Controller>& controllers);  // in place of those of their classes
  template <class T>
  platform::Shared<T> GetController() const {  // the last that is a T; may be none
    const auto found = std::find_if(_controllers.rbegin(), _controllers.rend(), Is<T>);
    return platform::Shared(found == _controllers.rend() ? nullptr : static_cast<T*>(found->Get()));
  }
  template <class T>
  void SetControllerEnable() {  // the first that is a T, if there is one
    const auto found = std::find_if(_controllers.begin(), _controllers.end(), Is<T>);
    if (found != _controllers.end()) Activate(*found);
  }
  void SetControllerDisable();

  // The active one stays active.
  template <class T>
  void RemoveController() {
    std::erase_if(_controllers, Is<T>);
  }
  void RemoveController(const platform::Type& type);
  void RemoveControllers() { _controllers.clear(); }

  // ---- sounds and effects; those of the resource manager's default pool ----

  virtual void PlaySound(std::string_view sound);  // a failure is only a warning
  virtual Node PlayClip(std::string_view clipPath);  // takes one and leaves it be; gives none
  // Gives at once the root under which the effect will stand; that goes when the effect has left it.
  virtual Node PlayEffect(std::string_view effect, platform::Delegate<void(Node effect)> callBack);
  static void DisposeEffect(Node effect);  // by that root; none is allowed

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
  bool IsDispose = false;  // heeded in the next frame in which the effect has arrived

  void Init(EffectDescript& effectHandler);  // and shows it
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
