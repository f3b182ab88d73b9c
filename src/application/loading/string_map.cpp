#include "application/loading/string_map.h"

#include <algorithm>

#include "base/methods.h"

std::string StringMapObject::operator[](std::string_view key) const {
  const auto found = std::ranges::find(list, key, &KeyValuePair::Key);
  return found == list.end() ? "" : found->Value;
}

StringMapObject::Dictionary StringMapObject::ToDictionary() const {
  Dictionary all;
  for (const auto& [key, value] : list)
    if (!all.emplace(key, value).second) throw std::invalid_argument("this key stands twice: " + key);
  return all;
}

DESCRIBE(StringMapObject::KeyValuePair) { FIELDS(Key, Value); }
DESCRIBE(StringMapObject, platform::DataAsset) {
  FIELDS(list);
  METHOD("Item", &StringMapObject::operator[]);
}
