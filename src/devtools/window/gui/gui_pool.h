// The toolkit runs several times a frame, so its temporary lists and records come from pools: one for each
// type, which only grows. Lists are handed out empty and keep their room. Main thread only.
#pragma once

#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/object_pool.h"

namespace Engine::Ambrel::GUIExtensions {

class IGUIPoolItem {
 public:
  virtual void OnSpawned() = 0;
  virtual void OnRecycled() = 0;

 protected:
  ~IGUIPoolItem() = default;
};

template <class T>
class GUIPool {
 public:
  static std::unique_ptr<T> Spawn() {
    std::unique_ptr<T> item = unUsed.TakeOrMake();
    if constexpr (std::is_base_of_v<IGUIPoolItem, T>) static_cast<IGUIPoolItem&>(*item).OnSpawned();
    return item;
  }

  static void Recycle(std::unique_ptr<T> item) {
    if (!item) return;
    if constexpr (requires { item->clear(); }) item->clear();
    [[maybe_unused]] T& kept = *item;
    unUsed.Give(std::move(item));
    if constexpr (std::is_base_of_v<IGUIPoolItem, T>) static_cast<IGUIPoolItem&>(kept).OnRecycled();
  }

 private:
  static inline TolvekCore::FreeList<T> unUsed;
};

// A list from the pool, given back at the end of the block.
template <class T>
class PooledList {
 public:
  PooledList() = default;
  ~PooledList() { GUIPool<std::vector<T>>::Recycle(std::move(list_)); }
  std::vector<T>& operator*() const { return *list_; }
  std::vector<T>* operator->() const { return list_.get(); }

 private:
  std::unique_ptr<std::vector<T>> list_ = GUIPool<std::vector<T>>::Spawn();
};

}  // namespace Engine::Ambrel::GUIExtensions
