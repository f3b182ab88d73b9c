/*
 * Looks objects up by name in a sorted map that OnCreate builds from the `items` list. Once the
 * map exists, the methods change both together, and an edit of `items` alone would go unseen by
 * lookups. Before that, Add and Remove work on the list alone.
 */
#include "battleview/scene/objects/object_map.h"

#include <algorithm>

#include "base/methods.h"
#include "platform/scene/object_helper.h"

using namespace platform;

namespace BattleNew::Views::Components {

[[noreturn]] static void RefuseTwin(const std::string& key) {
  throw std::invalid_argument("An item with the same key has already been added: " + key);
}

void UObjectMap::OnCreate() {
  map.emplace();
  for (const auto& [key, value] : items)
    if (!map->emplace(key, value).second) RefuseTwin(key);
}

void UObjectMap::NeedMap() const {
  if (!map) throw NullReference("null reference: the map of " + object->name + ", which was never active");
}

bool UObjectMap::Contains(std::string_view key) const {
  NeedMap();
  return map->contains(key);
}

UObjectMap::Named UObjectMap::Item(std::string_view key) const {
  if (!Contains(key)) throw std::out_of_range("The given key was not present: " + std::string(key));
  return map->find(key)->second;
}

Ref<SceneObject> UObjectMap::FindNode(std::string_view key) const {
  // The map is tested here first because Contains would throw without one; this lookup answers
  // null instead.
  return map && Contains(key) ? Engine::Ambrel::Helpers::UObjectHelper::GetTransform(Item(key)) : nullptr;
}

void UObjectMap::SetItem(std::string key, Named value) {
  // Contains also guards the write: without a map it throws before anything changes. A replaced
  // entry moves to the end of `items`.
  const auto old = Contains(key) ? std::ranges::find(items, key, &ItemPair::Key) : items.end();
  if (old != items.end()) items.erase(old);
  (*map)[key] = value;
  items.push_back({std::move(key), value});
}

void UObjectMap::Add(std::string key, Named value) {
  // The map goes first, so a duplicate throws with `items` untouched. Without a map it gets into
  // the list, and OnCreate throws.
  if (map && !map->emplace(key, value).second) RefuseTwin(key);
  items.push_back({std::move(key), value});
}

void UObjectMap::Remove(std::string key) {
  if (map) map->erase(key);
  std::erase_if(items, [&](const ItemPair& pair) { return pair.Key == key; });
}

DESCRIBE(UObjectMap::ItemPair) { FIELDS(Key, Value); }
DESCRIBE(UObjectMap, Component) {
  FIELDS(items);
  METHODS(Item, Contains, Add, Remove);
  METHOD("Item", &UObjectMap::SetItem);
}

}  // namespace BattleNew::Views::Components
