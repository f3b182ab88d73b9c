// Names objects inside a template, so that code finds them wherever the author has put them. A key that
// stands twice throws.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/type.h"
#include "platform/scene/scene.h"

namespace BattleNew::Views::Components {

class UObjectMap : public platform::Component {
 public:
  using Named = platform::Ref<platform::Object>;
  struct ItemPair {
    std::string Key;
    Named Value;
  };
  std::vector<ItemPair> items;

  // Item throws for a missing key, and all three on an object that was never active.
  Named Item(std::string_view key) const;
  void SetItem(std::string key, Named value);
  bool Contains(std::string_view key) const;

  // The entry's scene object, also if the entry is a component. Null if there is no such entry.
  platform::Ref<platform::SceneObject> FindNode(std::string_view key) const;

  template <class T>
  platform::Ref<T> Find(std::string_view key) const {  // the entry if it is a T, else the T beside it
    const platform::Ref<platform::SceneObject> node = FindNode(key);
    if (!node) return {};
    const platform::Ref<T> named = Item(key).As<T>();
    return named ? named : node->Get<T>();
  }

  void Add(std::string key, Named value);
  void Remove(std::string key);

  void OnCreate() override;

 private:
  void NeedMap() const;
  std::optional<std::map<std::string, Named, std::less<>>> map;
};

}  // namespace BattleNew::Views::Components
