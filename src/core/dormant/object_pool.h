// A pool for the main thread, with callbacks for taking and giving back; ListPool and HashSetPool give
// cleared collections.
#pragma once

#include <unordered_set>
#include <utility>
#include <vector>

#include "base/delegate.h"
#include "base/log.h"
#include "core/object_pool.h"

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

  int countAll() const { return countAll_; }  // made since the last Clear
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
