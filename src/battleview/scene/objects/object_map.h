// Names objects inside a template, so that code finds them wherever the author has put them. A key that is
// missing, or stands twice, is a fault of the data and throws.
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

  // These three need the map, which is made with the component.
  Named Item(std::string_view key) const;
  void SetItem(std::string key, Named value);
  bool Contains(std::string_view key) const;

  // The scene object, also where a component of it is named. None when there is no such entry.
  platform::Ref<platform::SceneObject> FindNode(std::string_view key) const;

  template <class T>
  platform::Ref<T> Find(std::string_view key) const {  // that component: the one named, or one beside it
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
