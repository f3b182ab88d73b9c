// Pools of objects that are made often and live briefly. What a pool hands out belongs to whoever took it,
// until it is given back; the one given back last is handed out first.
//   FreeList  the unused objects of any pool, for its owner alone
//   FastPool  for any thread, but shared objects only on the main one; calls listeners at each step
// If threads share a pool, its listeners must be functions or lambdas without captures: others aren't safe.
#pragma once

#include <algorithm>
#include <memory>
#include <mutex>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/delegate.h"
#include "base/log.h"

namespace TolvekCore {

// Shared for objects that scripts may keep, else unique_ptr.
template <class T>
using Owned =
    std::conditional_t<std::is_base_of_v<platform::SharedObject, T>, platform::Shared<T>, std::unique_ptr<T>>;

template <class T>
Owned<T> MakeOwned() {
  return Owned<T>(new T());
}

template <class T, class Handle = Owned<T>>
class FreeList {
 public:
  void Reserve(int capacity) { unused_.reserve(std::size_t(capacity)); }
  int Size() const { return int(unused_.size()); }
  bool IsNext(const Handle& object) const { return !unused_.empty() && unused_.back() == object; }
  bool Holds(const Handle& object) const { return std::ranges::find(unused_, object) != unused_.end(); }

  void Give(Handle object) { unused_.push_back(std::move(object)); }
  Handle Take() {  // null when there is none
    if (unused_.empty()) return {};
    Handle object = std::move(unused_.back());
    unused_.pop_back();
    return object;
  }
  Handle TakeOrMake() {
    if (Handle object = Take()) return object;
    return MakeOwned<T>();
  }
  void Clear() { std::vector<Handle>().swap(unused_); }  // swapped out first: a destructor may call Give

 private:
  std::vector<Handle> unused_;
};

}  // namespace TolvekCore

namespace Engine::Ambrel {

using TolvekCore::FreeList, TolvekCore::MakeOwned, TolvekCore::Owned;

// For objects that want to be notified by their FastPool.
class IPoolItem {
 public:
  virtual ~IPoolItem() = default;
  virtual void OnCreated() = 0;
  virtual void OnSpawned() = 0;
  virtual void OnRecycled() = 0;
};

// A FastPool of any type, for tables of pools. Throws std::bad_cast for pools of objects that are not shared.
class IFastPool {
 public:
  using Item = platform::Shared<platform::SharedObject>;
  virtual ~IFastPool() = default;
  Item Spawn() { return SpawnItem(); }
  void Recycle(const Item& item) { RecycleItem(item); }  // throws std::bad_cast for an object of another kind

 private:
  virtual Item SpawnItem() = 0;
  virtual void RecycleItem(const Item& item) = 0;
};

template <class T>
class FastPool : public IFastPool {
 public:
  using Action = platform::Delegate<void(T&)>;
  Action OnCreated, OnSpawned;  // what they throw is logged
  Action OnRecycled;  // what it throws keeps the object out of the pool

  explicit FastPool(int capacity = 0) { unUsed.Reserve(capacity); }

  // The one pool of T for the whole program. Collections are cleared when they are given back.
  static FastPool& Shared() {
    static_assert(!requires(T& array) { array.Resize(0); }, "不支持数组");
    if constexpr (requires(T& collection) { collection.clear(); })
      return GetOrCreateSharePool([](T& collection) { collection.clear(); });
    else
      return GetOrCreateSharePool({});
  }
  static FastPool& GetOrCreateSharePool(const Action& onRecycled) {  // only the first call counts
    static FastPool pool(onRecycled);
    return pool;
  }

  Owned<T> Spawn() {
    CheckThread();
    Owned<T> item = Take();
    if (!item) item = Create();
    if constexpr (kTold) item->OnSpawned();
    if (OnSpawned) platform::Guarded([&] { OnSpawned(*item); });
    return item;
  }
  void Recycle(Owned<T> item) {
    CheckThread();
    if (!item) return;
    if constexpr (kTold) item->OnRecycled();
    if (OnRecycled) OnRecycled(*item);
    std::lock_guard lock(poolLocker);
    unUsed.Give(std::move(item));
    --spawnedCount_;
  }
  void Clear() {  // objects handed out are no longer counted
    CheckThread();
    FreeList<T> ending;  // objects end outside the lock
    std::lock_guard lock(poolLocker);
    std::swap(ending, unUsed);
    spawnedCount_ = 0;
  }
  int SpawnedCount() const {  // handed out and not given back
    std::lock_guard lock(poolLocker);
    return spawnedCount_;
  }

 private:
  explicit FastPool(const Action& onRecycled) : OnRecycled(onRecycled) {}
  static constexpr bool kTold = std::is_base_of_v<IPoolItem, T>;

  static void CheckThread() {
    if (std::is_base_of_v<platform::Object, T> && !platform::OnMainThread())
      throw std::logic_error("objects belong to the main thread");
  }
  Owned<T> Take() {
    std::lock_guard lock(poolLocker);
    Owned<T> item = unUsed.Take();
    if (item) ++spawnedCount_;
    return item;
  }
  Owned<T> Create() {
    Owned<T> item = MakeOwned<T>();
    if constexpr (kTold) item->OnCreated();
    if (OnCreated) platform::Guarded([&] { OnCreated(*item); });
    std::lock_guard lock(poolLocker);
    ++spawnedCount_;
    return item;
  }

  Item SpawnItem() override {
    if constexpr (std::is_base_of_v<platform::SharedObject, T>)
      return Spawn();
    else
      throw std::bad_cast();
  }
  void RecycleItem([[maybe_unused]] const Item& item) override {
    if constexpr (std::is_base_of_v<platform::SharedObject, T>)
      Recycle(Owned<T>(item ? &dynamic_cast<T&>(*item) : nullptr));
    else
      throw std::bad_cast();
  }

  FreeList<T> unUsed;
  int spawnedCount_ = 0;
  static inline std::mutex poolLocker;  // guards all pools of this type
};

}  // namespace Engine::Ambrel
