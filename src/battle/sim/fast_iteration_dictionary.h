// A small map that is walked far more often than searched: keys and values lie side by side in adding order.
// A walk by index may add entries on the way; references to values don't survive that.
#pragma once

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <utility>

#include "battle/sim/region.h"

namespace BattleSystem {

template <class TKey, class TValue>
class FastIterationDictionary {
 public:
  FastIterationDictionary() = default;
  explicit FastIterationDictionary(Region& region)
      : _values(RegionAllocator<TValue>(region)),
        _keys(RegionAllocator<TKey>(region)),
        places_(RegionAllocator<int>(region)),
        freePlaces_(RegionAllocator<int>(region)) {}

  const List<TKey>& Keys() const { return _keys; }
  const List<TValue>& Values() const { return _values; }
  List<TValue>& Values() { return _values; }
  int Count() const { return int(_values.size()); }

  int IndexOf(const TKey& key) const {  // -1: none
    const auto found = std::ranges::find(_keys, key);
    return found == _keys.end() ? -1 : int(found - _keys.begin());
  }
  bool ContainsKey(const TKey& key) const { return IndexOf(key) >= 0; }
  bool ContainsValue(const TValue& value) const { return std::ranges::find(_values, value) != _values.end(); }
  TValue* TryGetValue(const TKey& key) {  // null: none
    const int index = IndexOf(key);
    return index < 0 ? nullptr : &_values[index];
  }
  const TValue* TryGetValue(const TKey& key) const {
    return const_cast<FastIterationDictionary*>(this)->TryGetValue(key);
  }
  TValue& operator[](const TKey& key) {
    if (TValue* value = TryGetValue(key)) return *value;
    throw std::out_of_range("The given key was not present in the dictionary.");
  }

  TValue& Add(TKey key, TValue value) {
    if (ContainsKey(key)) throw std::invalid_argument("An item with the same key has already been added.");
    return Append(std::move(key), std::move(value));
  }
  TValue& GetOrAdd(const TKey& key) { return _values[std::size_t(IndexOrAdd(key))]; }
  int IndexOrAdd(const TKey& key) {
    const int index = IndexOf(key);
    if (index >= 0) return index;
    // A value that is a List grows in the same region.
    Append(key, std::make_obj_using_allocator<TValue>(_values.get_allocator()));
    return Count() - 1;
  }
  void Set(TKey key, TValue value) {  // an entry that is replaced moves to the end
    Remove(key);
    Append(std::move(key), std::move(value));
  }
  bool Remove(const TKey& key) {
    const int index = IndexOf(key);
    if (index < 0) return false;
    freePlaces_.push_back(places_[index]);
    _keys.erase(_keys.begin() + index);
    _values.erase(_values.begin() + index);
    places_.erase(places_.begin() + index);
    return true;
  }
  void Clear() {
    _keys.clear();
    _values.clear();
    places_.clear();
    freePlaces_.clear();
  }

  // Calls `visit(key, value, userData...)` in adding order, until it returns false.
  template <class Visit, class... UserData>
  void Foreach(Visit visit, UserData&&... userData) {
    for (int i = 0; i < Count() && visit(TKey(_keys[i]), TValue(_values[i]), userData...); ++i) {
    }
  }

  // The entries by slot, not in adding order: a new entry takes the slot that was freed last.
  std::vector<std::pair<TKey, TValue>> GetEnumerator() const {
    std::vector<std::pair<TKey, TValue>> entries;
    for (int place = 0; entries.size() < _keys.size(); ++place) {
      const auto index = std::size_t(std::ranges::find(places_, place) - places_.begin());
      if (index < _keys.size()) entries.emplace_back(_keys[index], _values[index]);
    }
    return entries;
  }

 private:
  TValue& Append(TKey key, TValue value) {
    places_.push_back(freePlaces_.empty() ? Count() : freePlaces_.back());
    if (!freePlaces_.empty()) freePlaces_.pop_back();
    _keys.push_back(std::move(key));
    return _values.emplace_back(std::move(value));
  }

  List<TValue> _values;
  List<TKey> _keys;
  List<int> places_, freePlaces_;
};

}  // namespace BattleSystem
