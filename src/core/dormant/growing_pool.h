// A pool that keeps every object it ever made, hands them out in that order and grows as its mode says. It
// notifies objects and listeners of each step while holding its lock; they may call the pool. Any thread may
// use it, once its listeners are set.
#pragma once

#include <algorithm>
#include <list>
#include <mutex>
#include <stdexcept>
#include <utility>
#include <vector>

#include "base/any.h"
#include "base/type.h"
#include "core/object_pool.h"

namespace TolvekCore {

// How a pool grows when every object is in use. A positive number n is also a mode: grow by n.
struct PoolMode {
  enum : int {
    Add = 0,  // by as many as it began with, at least by one
    Multiple = -1,  // to twice its size
    Recovery = -2  // not at all: takes objects back in turn, but never the last
  };
};

struct PoolOptions {
  int Mode = PoolMode::Add;
  platform::Any UserData;  // for the owner; the pool never reads it
};

class IPoolItem {
 public:
  virtual ~IPoolItem() = default;
  virtual bool OnCreated(PoolOptions& pool) = 0;
  virtual bool OnDestroying() = 0;
  virtual void OnSpawned() = 0;
  virtual void OnRecycled() = 0;
};

template <class T>
class ObjectPool : public PoolOptions {
 public:
  using Builder = platform::Delegate<Owned<T>(const T* pattern)>;
  using Listener = platform::Delegate<void(T&)>;
  Listener Created, Destroying, Spawned, Recycled;
  platform::Delegate<void()> Builded;  // after each filling

  // Makes `count` objects at once, by this class's BuildImpl, not a derived one.
  explicit ObjectPool(
      int count = 0, Builder builder = [](const T*) { return MakeOwned<T>(); })
      : ObjectPool(nullptr, count, std::move(builder)) {}
  ObjectPool(Owned<T> pattern, int count, Builder builder)
      : _Template(std::move(pattern)), builder_(std::move(builder)), originCount_(count) {
    if (count > 0) Rebuild(count);
  }
  ObjectPool(Owned<T> pattern, std::vector<Owned<T>> objects, Builder builder)  // takes these over, unused
      : _Template(std::move(pattern)), builder_(std::move(builder)), originCount_(int(objects.size())) {
    for (Owned<T>& object : objects)
      if (object) Append(std::move(object));
  }
  virtual ~ObjectPool() = default;
  ObjectPool(const ObjectPool&) = delete;
  ObjectPool& operator=(const ObjectPool&) = delete;

  // The pool still owns the object, and frees it in DestroyAll or with itself.
  T& Spawn() {
    const Call call(*this);
    while (residueCount_ == 0) MakeRoom();
    const int version = version_;
    while (itemList_[firstFree_].used) ++firstFree_;
    PoolItem& item = itemList_[firstFree_];
    T& instance = *item.instance;
    --residueCount_;
    item.used = true;
    if (item.poolItem) item.poolItem->OnSpawned();
    if (Spawned) Spawned(instance);
    if (version != version_) throw std::logic_error("the pool was emptied while it handed an object out");
    return instance;
  }
  bool Recycle(const T& instance) {  // false when the pool does not hold it
    const Call call(*this);
    for (std::size_t i = 0; i < itemList_.size(); ++i) {
      if (&*itemList_[i].instance != &instance) continue;
      TakeBack(i);
      return true;
    }
    return false;
  }
  void RecycleAll() {
    const Call call(*this);
    for (std::size_t i = 0; i < itemList_.size(); ++i) TakeBack(i);
  }
  void DestroyAll(bool destroyTemplate) {
    const Call call(*this);
    if (itemList_.empty()) return;
    RecycleAll();
    ++version_;
    residueCount_ = stopIndex_ = 0;
    firstFree_ = 0;
    for (const PoolItem& item : ended_.emplace_back(std::exchange(itemList_, {}))) {
      if (item.poolItem) item.poolItem->OnDestroying();
      if (Destroying) Destroying(*item.instance);
      DestroyImpl(*item.instance);
    }
    if (const Owned<T> pattern = destroyTemplate ? std::exchange(_Template, nullptr) : nullptr)
      DestroyImpl(*pattern);
  }

  int ResidueCount() const {  // objects not in use
    std::lock_guard lock(syncObject_);
    return residueCount_;
  }
  int Capacity() const {
    std::lock_guard lock(syncObject_);
    return int(itemList_.size());
  }
  void SetCapacity(int count) {  // grows a pool that has a template; never shrinks
    const Call call(*this);
    if (_Template && count > Capacity()) Rebuild(count);
  }
  const T* Template() const { return _Template ? &*_Template : nullptr; }
  void SetTemplate(Owned<T> pattern) { _Template = std::move(pattern); }

  // Walks pairs of object and whether it is in use. The pool may grow meanwhile; after DestroyAll the next
  // step throws.
  class Iterator {
   public:
    explicit Iterator(const ObjectPool& pool) : pool_(&pool), version_(pool.version_) {}
    std::pair<T&, bool> operator*() const {
      if (index_ >= pool_->itemList_.size()) throw std::logic_error("Current is not valid");
      const PoolItem& item = pool_->itemList_[index_];
      return {*item.instance, item.used};
    }
    Iterator& operator++() {
      if (version_ != pool_->version_)
        throw std::logic_error("Object pool was modified, enumeration operation may not execute.");
      ++index_;
      return *this;
    }
    bool operator==(std::default_sentinel_t) const { return index_ >= pool_->itemList_.size(); }

   private:
    const ObjectPool* pool_;
    int version_;
    std::size_t index_ = 0;
  };
  Iterator begin() const { return Iterator(*this); }
  std::default_sentinel_t end() const { return {}; }

 protected:
  virtual Owned<T> BuildImpl(const T* pattern) {
    if (builder_) return builder_(pattern);
    if (!pattern) return nullptr;
    if constexpr (requires { Owned<T>(pattern->Clone()); }) {
      return Owned<T>(pattern->Clone());
    } else if constexpr (requires(T& collection) { collection.clear(); }) {
      return MakeOwned<T>();
    } else {
      throw std::logic_error(std::string(platform::TypeOf<T>().FullName()) +
                             " type can not support build by pool.");
    }
  }
  virtual void DestroyImpl(T& /*instance*/) {}

 private:
  struct PoolItem {
    Owned<T> instance;
    IPoolItem* poolItem;  // `instance`, or null when it is no IPoolItem
    bool used = false;
  };

  // Holds the lock. Objects removed by DestroyAll are freed when the outermost call returns: an inner call
  // may come from a listener of such an object.
  struct Call {
    explicit Call(ObjectPool& called) : pool(called), lock(called.syncObject_) { ++pool.calls_; }
    ~Call() {
      if (--pool.calls_ == 0) std::exchange(pool.ended_, {});
    }
    ObjectPool& pool;
    std::lock_guard<std::recursive_mutex> lock;
  };

  void MakeRoom() {
    const int capacity = int(itemList_.size());
    if (Mode == PoolMode::Multiple) {
      Rebuild(2 * std::max(1, capacity));
    } else if (Mode == PoolMode::Recovery && capacity > 0) {
      TakeBack(std::size_t(stopIndex_));
      if (++stopIndex_ >= capacity - 1) stopIndex_ = 0;
    } else {
      Rebuild(capacity + std::max(1, Mode > 0 ? Mode : originCount_));
    }
  }
  void Rebuild(int count) {
    while (int(itemList_.size()) < count) Append(BuildImpl(Template()));
    if (Builded) Builded();
  }
  void Append(Owned<T> object) {
    if (!object) throw platform::NullReference("null reference: object built for a pool");
    T& instance = *object;
    IPoolItem* poolItem = nullptr;
    if constexpr (std::is_polymorphic_v<T>) poolItem = dynamic_cast<IPoolItem*>(&instance);
    itemList_.push_back({std::move(object), poolItem});
    ++residueCount_;
    if (poolItem) poolItem->OnCreated(*this);
    if (Created) Created(instance);
  }
  void TakeBack(std::size_t index) {
    PoolItem& item = itemList_[index];
    if (!std::exchange(item.used, false)) return;
    T& instance = *item.instance;
    ++residueCount_;
    firstFree_ = std::min(firstFree_, index);
    if (item.poolItem) item.poolItem->OnRecycled();
    if (Recycled) Recycled(instance);
  }

  Owned<T> _Template;
  Builder builder_;
  const int originCount_;
  mutable std::recursive_mutex syncObject_;
  std::vector<PoolItem> itemList_;  // in the order of their making
  std::list<std::vector<PoolItem>> ended_;
  int calls_ = 0;  // running now, nested ones too
  std::size_t firstFree_ = 0;  // all before it are in use
  int stopIndex_ = 0;  // whose turn it is to be taken back
  int residueCount_ = 0;
  int version_ = 0;
};

}  // namespace TolvekCore
