// A pool of weak references, for tables whose entries are shared and get new targets; a platform::Ref needs
// none.
#pragma once

#include "core/object_pool.h"

namespace Engine::Ambrel {

template <class T = platform::Object>
struct WeakReference {
  platform::Ref<T> Target;  // null once the object is gone
};

// Main thread only.
template <class T = platform::Object>
class WeakReferencePool {
 public:
  using Item = std::unique_ptr<WeakReference<T>>;
  explicit WeakReferencePool(int capacity = 0) { unUsed.Reserve(capacity); }

  Item Spawn(platform::Ref<T> target) {
    Item item = unUsed.TakeOrMake();
    item->Target = target;
    return item;
  }
  void Recycle(Item item) {  // null is ignored
    if (!item) return;
    item->Target = nullptr;
    unUsed.Give(std::move(item));
  }
  void Clear() { unUsed.Clear(); }

 private:
  FreeList<WeakReference<T>> unUsed;
};

}  // namespace Engine::Ambrel
