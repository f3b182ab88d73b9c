// A map that scripts read, fill and hand around, in adding order:
//   units[7] = view;  units:Add(8, other);  for _, uuid in pairs(units.Keys) do ... end
//   fight.units = {[7] = view, [8] = other}  -- in the order of the keys
// Each use is a class of its own, so that it has a name:
//   struct UnitMap : ScriptMap<std::uint64_t, Ref<Unit>> {};
//   DESCRIBE(UnitMap, SharedObject) { UnitMap::DescribeMap(d); }
#pragma once

#include <stdexcept>
#include <unordered_map>
#include <vector>

#include "base/methods.h"

namespace TolvekCore {

template <class K, class V>
class ScriptMap : public platform::SharedObject {
 public:
  int Count() const { return int(keys_.size()); }
  // Keys and values in the same order. A loop that calls other code goes by index, and copies what it takes.
  const std::vector<K>& Keys() const { return keys_; }
  const std::vector<V>& Values() const { return values_; }

  bool ContainsKey(K key) const { return places_.contains(key); }
  V Find(K key) const {
    const auto found = places_.find(key);
    return found == places_.end() ? V() : values_[found->second];
  }

  void Set(K key, V value) { Entry(key) = std::move(value); }
  void Add(K key, V value) {
    if (ContainsKey(key)) throw std::invalid_argument("An item with the same key has already been added.");
    Set(key, std::move(value));
  }
  bool Remove(K key) {
    const auto removed = places_.extract(key);
    if (!removed) return false;
    keys_.erase(keys_.begin() + std::ptrdiff_t(removed.mapped()));
    values_.erase(values_.begin() + std::ptrdiff_t(removed.mapped()));
    for (auto& [other, place] : places_) place -= place > removed.mapped();
    return true;
  }
  void Clear() {
    places_.clear();
    keys_.clear();
    values_.clear();
  }

  template <class Map>
  static void DescribeMap(platform::Describer<Map> d) {
    static constexpr platform::MapForm kForm{
        &platform::TypeOf<K>(), &platform::TypeOf<V>(), [](void* map) { static_cast<Map*>(map)->Clear(); },
        [](void* map, const void* key) -> void* {
          return &static_cast<Map*>(map)->Entry(*static_cast<const K*>(key));
        }};
    d.type.map = &kForm;
    HIDDEN(keys_, values_, places_);
    CONSTRUCTORS(());
    METHOD("Item", [](Map& self, K key) { return self.Find(key); });
    METHOD("Item", [](Map& self, K key, V value) { self.Set(key, value); });
    METHOD("Add", [](Map& self, K key, V value) { self.Add(key, value); });
    METHOD("Remove", [](Map& self, K key) { return self.Remove(key); });
    METHOD("ContainsKey", [](Map& self, K key) { return self.ContainsKey(key); });
    METHOD("Clear", [](Map& self) { self.Clear(); });
    PROPERTY(Count, ([](Map& self) { return self.Count(); }));
    PROPERTY(Keys, ([](Map& self) { return self.keys_; }));
    PROPERTY(Values, ([](Map& self) { return self.values_; }));
  }

 private:
  V& Entry(K key) {
    const auto [place, isNew] = places_.try_emplace(key, keys_.size());
    if (isNew) keys_.push_back(key), values_.emplace_back();
    return values_[place->second];
  }

  std::vector<K> keys_;
  std::vector<V> values_;
  std::unordered_map<K, std::size_t> places_;
};

}  // namespace TolvekCore
