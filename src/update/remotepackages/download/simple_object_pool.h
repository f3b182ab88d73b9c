// A locked stack of reusable objects, for any thread. The one given back last is handed out first.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>

#include "base/log.h"
#include "base/object.h"
#include "core/object_pool.h"

namespace RemotePackage {

// Both are called under the pool's lock, and may use the pool.
class ISimpleObjectPoolItem {
 public:
  virtual ~ISimpleObjectPoolItem() = default;
  virtual void OnSpwaned() = 0;
  virtual void OnRecycled() = 0;
};

template <class T>
class SimpleObjectPool {
 public:
  using Item = std::shared_ptr<T>;

  // Without `creater`, T's default constructor makes objects; a private one needs the pool as its friend.
  explicit SimpleObjectPool(int initCount = 0, std::function<Item()> creater = {})
      : creater(creater ? std::move(creater) : MakePlain) {
    for (int i = 0; i < initCount; ++i) stack.Give(this->creater());
  }

  static SimpleObjectPool& Global() {
    static SimpleObjectPool& global = *new SimpleObjectPool;  // outlives every thread
    return global;
  }

  Item Spwan() {
    std::lock_guard lock(locker_);
    Item item = stack.Take();
    if (!item) item = creater();
    if constexpr (std::is_base_of_v<ISimpleObjectPoolItem, T>) item->OnSpwaned();
    return item;
  }

  void Recycle(Item item) {  // ignores null; logs an item that is in the pool already
    if (!item) return;
    std::lock_guard lock(locker_);
    if (stack.Holds(item)) {
      platform::LogError("xxxxxxxxxxxxxxxxxxx:" + ShortName());
      return;
    }
    if constexpr (std::is_base_of_v<ISimpleObjectPoolItem, T>) item->OnRecycled();
    stack.Give(std::move(item));
  }

 private:
  static Item MakePlain() {
    if constexpr (requires { new T(); })
      return Item(new T());
    else
      platform::ThrowNull(typeid(T));
  }
  static std::string ShortName() {
    std::string name = platform::ReadableName(typeid(T));
    name = name.substr(0, name.find('<'));
    return name.substr(name.rfind(':') + 1);
  }

  std::recursive_mutex locker_;
  TolvekCore::FreeList<T, Item> stack;
  const std::function<Item()> creater;
};

}  // namespace RemotePackage
