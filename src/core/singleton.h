// Base of managers that are made when first asked for. Main thread only; a soft restart calls DestroySelf on
// them.
//   class RedPointManager : public Singleton<RedPointManager> { ... };
#pragma once

#include "core/object_pool.h"

template <class T>
class Singleton {
 public:
  static T& Instance() {
    if (!Slot()) {
      Slot() = TolvekCore::MakeOwned<T>();
      Slot()->Init();
    }
    return *Slot();
  }
  // Ends the manager without calling Dispose, at the end of the frame: one of its methods may be running.
  static void Release() {
    struct Grave : platform::Object {
      TolvekCore::Owned<T> manager = std::exchange(Slot(), nullptr);
    };
    if (Slot()) platform::Bury(new Grave);
  }
  void DestroySelf() {
    Dispose();
    Release();
  }

  virtual ~Singleton() = default;
  virtual void Init() {}
  virtual void Dispose() = 0;

 private:
  static auto& Slot() {
    // Never destroyed: at the end of the program managers would end in no order.
    static auto& m_instance = *new TolvekCore::Owned<T>;
    return m_instance;
  }
};
