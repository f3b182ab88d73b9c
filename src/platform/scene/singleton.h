// Base classes of managers that are components. Each has one instance, made when first asked for, on an
// object of its own under the lasting object "Boot"; one that is placed in a scene serves as well. It lives
// until DestroySelf.
//   class AudioManager : public SingletonManager<AudioManager> { void Init() override; ... };
//   AudioManager::Instance()->Play(id);
#pragma once

#include "base/type.h"
#include "platform/scene/routine.h"
#include "platform/scene/scene.h"

namespace platform {

void KeepUnderBoot(Ref<SceneObject> object);

// What OvoSingleton and SingletonManager share; they differ in what they do about a second instance.
template <class T>
class ComponentSingleton : public Component {
 public:
  static Ref<T> Instance() {
    if (!mInstance) mInstance = FindComponent<T>();
    if (!mInstance) {
      const Ref<SceneObject> made = SceneObject::Create(TypeOf<T>().Name());
      mInstance = made->template Add<T>();  // runs Init
      KeepUnderBoot(made);
    }
    return mInstance;
  }
  static bool Exists() { return bool(mInstance); }
  virtual void Startup() {}  // call it to make sure that the manager exists

  void DestroySelf() {
    Dispose();
    End();
  }
  Routine CoDestroySelf() {  // for any component to start
    co_await CoDispose();
    End();
  }

  virtual void Init() {}
  virtual void Dispose() {}
  virtual Routine CoDispose() { co_await NextFrame(); }  // a teardown that takes frames

 protected:
  static inline Ref<T> mInstance;  // reads as null once the object has gone, whoever destroyed it

 private:
  void End() {
    mInstance = nullptr;
    DestroyNow(object);
  }
};

}  // namespace platform

// A second instance ends at once, with its whole object.
template <class T>
class OvoSingleton : public platform::ComponentSingleton<T> {
 public:
  void OnCreate() override {  // overriders call this one first
    T* self = static_cast<T*>(this);
    if (this->mInstance && this->mInstance != self) return platform::DestroyNow(this->object);
    this->mInstance = self;
    this->object->KeepAcrossLoads();
    this->Init();
  }
};

namespace TolvekAmbrel::Misc {

// A second instance lives and is initialised, too; Instance stays the first.
template <class T>
class SingletonManager : public platform::ComponentSingleton<T> {
 public:
  void OnCreate() override {  // overriders call this one first
    if (!this->mInstance) this->mInstance = static_cast<T*>(this);
    this->object->KeepAcrossLoads();
    this->Init();
  }
};

}  // namespace TolvekAmbrel::Misc
