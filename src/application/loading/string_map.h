// An asset of texts by key, in the order in which they were written.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/assets/data_assets.h"

class StringMapObject : public platform::DataAsset {
 public:
  struct KeyValuePair {
    std::string Key, Value;
  };
  using Dictionary = std::map<std::string, std::string, std::less<>>;

  std::vector<KeyValuePair> list;

  std::string operator[](std::string_view key) const;  // of the first such pair; "" when there is none
  Dictionary ToDictionary() const;  // throws when a key stands twice
};
