// Pools of objects that are made often and live briefly. What a pool hands out belongs to whoever took it,
// until it is given back; the one given back last is handed out first.
//   ObjectPool  for the main thread, with an action for each way; ListPool and HashSetPool give cleared ones
//   FastPool    for any thread, but shared objects only on the main one; tells of each step
// Listeners of a pool that threads share are functions or lambdas without captures.
#pragma once

#include <memory>
#include <mutex>
#include <type_traits>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/delegate.h"
#include "base/log.h"

namespace TolvekCore {

// How an object is owned: what scripts may hold on to counts its holders.
template <class T>
using Owned =
    std::conditional_t<std::is_base_of_v<platform::SharedObject, T>, platform::Shared<T>, std::unique_ptr<T>>;

template <class T>
Owned<T> MakeOwned() {
  return Owned<T>(new T());
}

// The unused objects of any pool.
template <class T>
class FreeList {
 public:
  void Reserve(int capacity) { unused_.reserve(std::size_t(capacity)); }
  int Size() const { return int(unused_.size()); }
  bool IsNext(const Owned<T>& object) const { return !unused_.empty() && unused_.back() == object; }

  void Give(Owned<T> object) { unused_.push_back(std::move(object)); }
  Owned<T> Take() {  // null when there is none
    if (unused_.empty()) return {};
    Owned<T> object = std::move(unused_.back());
    unused_.pop_back();
    return object;
  }
  void Clear() { unused_.clear(); }

 private:
  std::vector<Owned<T>> unused_;
};

}  // namespace TolvekCore

template <class T>
class ObjectPool {
 public:
  using Element = TolvekCore::Owned<T>;
  using Action = platform::Delegate<void(T&)>;
  explicit ObjectPool(Action actionOnGet = {}, Action actionOnRelease = {})
      : m_ActionOnGet(std::move(actionOnGet)), m_ActionOnRelease(std::move(actionOnRelease)) {}

  Element Get() {
    Element element = m_Stack.Take();
    if (!element) {
      element = TolvekCore::MakeOwned<T>();
      ++countAll_;
    }
    if (m_ActionOnGet) m_ActionOnGet(*element);
    return element;
  }
  void Release(Element element) {  // notices only when the same one is given back twice in a row
    if (!element) return;
    if (m_Stack.IsNext(element)) {
      platform::LogError("Internal error. Trying to destroy object that is already released to pool.");
      return;
    }
    if (m_ActionOnRelease) m_ActionOnRelease(*element);
    m_Stack.Give(std::move(element));
  }
  void Clear() {
    countAll_ = 0;
    m_Stack.Clear();
  }

  int countAll() const { return countAll_; }  // ever made
  int countActive() const { return countAll_ - countInactive(); }
  int countInactive() const { return m_Stack.Size(); }

 private:
  TolvekCore::FreeList<T> m_Stack;
  Action m_ActionOnGet, m_ActionOnRelease;
  int countAll_ = 0;
};

// One pool for each kind of collection, which comes back empty.
template <class Collection>
class CollectionPool {
 public:
  using Element = TolvekCore::Owned<Collection>;
  static Element Get() { return Pool().Get(); }
  static void Release(Element collection) { Pool().Release(std::move(collection)); }
  static void Clear(Collection& collection) { collection.clear(); }

 private:
  static ObjectPool<Collection>& Pool() {
    static ObjectPool<Collection> pool({}, Clear);
    return pool;
  }
};
template <class T>
using ListPool = CollectionPool<std::vector<T>>;
template <class T>
using HashSetPool = CollectionPool<std::unordered_set<T>>;

namespace TolvekBridge {
using ::ListPool, ::ObjectPool;
}

namespace Engine::Ambrel {

using TolvekCore::FreeList, TolvekCore::MakeOwned, TolvekCore::Owned;

// For objects that want to be told by the FastPool that they are in.
class IPoolItem {
 public:
  virtual ~IPoolItem() = default;
  virtual void OnCreated() = 0;
  virtual void OnSpawned() = 0;
  virtual void OnRecycled() = 0;
};

// A pool whose kind of objects is not known: for tables of pools. Objects that are not shared cannot pass
// here.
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

  // The one pool of this type for everybody. Collections come back to it empty.
  static FastPool& Shared() {
    static_assert(!requires(T& array) { array.Resize(0); }, "不支持数组");
    if constexpr (requires(T& collection) { collection.clear(); }) {
      return GetOrCreateSharePool([](T& collection) { collection.clear(); });
    } else {
      return GetOrCreateSharePool({});
    }
  }
  static FastPool& GetOrCreateSharePool(const Action& onRecycled) {  // ignored when there is one already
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
  void Clear() {  // those handed out are forgotten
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
    if constexpr (std::is_base_of_v<platform::SharedObject, T>) {
      return Spawn();
    } else {
      throw std::bad_cast();
    }
  }
  void RecycleItem([[maybe_unused]] const Item& item) override {
    if constexpr (std::is_base_of_v<platform::SharedObject, T>) {
      Recycle(Owned<T>(item ? &dynamic_cast<T&>(*item) : nullptr));
    } else {
      throw std::bad_cast();
    }
  }

  FreeList<T> unUsed;
  int spawnedCount_ = 0;
  static inline std::mutex poolLocker;  // guards all pools of this type
};

}  // namespace Engine::Ambrel
