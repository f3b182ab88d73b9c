// A list and a dictionary that threads share. Every operation takes the container's own lock; a loop runs
// over a copy without the lock, so its body may change the container:
//   for (Listener* listener : listeners.GetEnumerator()) listener->Hear();
// The copies are pooled: a warm loop allocates nothing.
#pragma once

#include <algorithm>
#include <functional>
#include <mutex>
#include <stdexcept>
#include <unordered_map>
#include <utility>
#include <vector>

#include "update/remotepackages/download/simple_object_pool.h"

namespace RemotePackage {

template <class T>
class Snapshot {
 public:
  template <class Container>
  Snapshot(const Container& source, std::mutex& locker) : items_(Pool::Global().Spwan()) {
    std::lock_guard lock(locker);
    items_->assign(source.begin(), source.end());
  }
  ~Snapshot() {
    items_->clear();
    Pool::Global().Recycle(std::move(items_));
  }
  Snapshot(const Snapshot&) = delete;
  Snapshot& operator=(const Snapshot&) = delete;

  auto begin() const { return items_->cbegin(); }
  auto end() const { return items_->cend(); }

 private:
  using Pool = SimpleObjectPool<std::vector<T>>;
  typename Pool::Item items_;
};

// An index outside the list throws std::out_of_range.
template <class T>
class SafeOperateList {
 public:
  SafeOperateList() = default;
  explicit SafeOperateList(std::vector<T> items) : items_(std::move(items)) {}
  explicit SafeOperateList(int capacity) { items_.reserve(std::size_t(capacity)); }

  Snapshot<T> GetEnumerator() const { return {items_, locker}; }
  int Count() const {
    std::lock_guard lock(locker);
    return int(items_.size());
  }
  bool Contains(const T& item) const {
    std::lock_guard lock(locker);
    return std::ranges::find(items_, item) != items_.end();
  }
  T operator[](int index) const {
    std::lock_guard lock(locker);
    return items_.at(std::size_t(index));
  }

  void Set(int index, T item) {
    std::lock_guard lock(locker);
    std::swap(items_.at(std::size_t(index)), item);
  }
  void Add(T item) {
    std::lock_guard lock(locker);
    items_.push_back(std::move(item));
  }
  void AddRange(const std::vector<T>& more) {
    std::lock_guard lock(locker);
    items_.insert(items_.end(), more.begin(), more.end());
  }
  void Insert(int index, T item) { InsertRange(index, {std::move(item)}); }
  void InsertRange(int index, const std::vector<T>& more) {
    std::lock_guard lock(locker);
    items_.insert(Place(index, 0), more.begin(), more.end());
  }

  bool Remove(const T& item) {  // the first that is equal
    std::lock_guard lock(locker);
    const auto found = std::ranges::find(items_, item);
    if (found == items_.end()) return false;
    items_.erase(found);
    return true;
  }
  int RemoveAll(const std::function<bool(const T&)>& match) {  // `match` runs under the lock
    std::lock_guard lock(locker);
    return int(std::erase_if(items_, match));
  }
  void RemoveAt(int index) { RemoveRange(index, 1); }
  void RemoveRange(int index, int count) {
    std::lock_guard lock(locker);
    const auto first = Place(index, count);
    items_.erase(first, first + count);
  }
  void Clear() {
    std::vector<T> ending;  // destroyed after the unlock
    std::lock_guard lock(locker);
    ending.swap(items_);
  }

 private:
  auto Place(int index, int count) {
    if (index < 0 || count < 0 || count > std::ssize(items_) - index) throw std::out_of_range("index");
    return items_.begin() + index;
  }

  mutable std::mutex locker;
  std::vector<T> items_;
};

template <class Key, class Value, class Hash = std::hash<Key>, class Equal = std::equal_to<Key>>
class SafeOperateDict {
 public:
  using Plain = std::unordered_map<Key, Value, Hash, Equal>;

  SafeOperateDict() = default;
  explicit SafeOperateDict(Plain pairs) : pairs_(std::move(pairs)) {}
  explicit SafeOperateDict(int capacity) : pairs_(std::size_t(capacity)) {}

  Snapshot<std::pair<Key, Value>> GetEnumerator() const { return {pairs_, locker}; }
  int Count() const {
    std::lock_guard lock(locker);
    return int(pairs_.size());
  }
  bool ContainsKey(const Key& key) const {
    std::lock_guard lock(locker);
    return pairs_.contains(key);
  }
  Value operator[](const Key& key) const {  // throws std::out_of_range for an absent key
    std::lock_guard lock(locker);
    return pairs_.at(key);
  }
  bool TryGetValue(const Key& key, Value& value) const {
    std::lock_guard lock(locker);
    const auto found = pairs_.find(key);
    if (found != pairs_.end()) value = found->second;
    return found != pairs_.end();
  }

  void Add(const Key& key, Value value) {
    std::lock_guard lock(locker);
    if (!pairs_.try_emplace(key, std::move(value)).second)
      throw std::invalid_argument("An item with the same key has already been added.");
  }
  void TryAdd(const Key& key, Value value) {  // replaces what the key had
    std::lock_guard lock(locker);
    pairs_.insert_or_assign(key, std::move(value));
  }
  bool Remove(const Key& key) {
    typename Plain::node_type ending;  // destroyed after the unlock
    std::lock_guard lock(locker);
    ending = pairs_.extract(key);
    return !ending.empty();
  }
  void Clear() {
    Plain ending;
    std::lock_guard lock(locker);
    ending.swap(pairs_);
  }

 private:
  mutable std::mutex locker;
  Plain pairs_;
};

}  // namespace RemotePackage
