// Three small services that hold effect objects. Their methods for adding effects do nothing: they only end
// and return what others have put into their maps.
#pragma once

#include <map>

#include "battleview/runtime/scene_service.h"

namespace BattleNew::Views::SceneObjects {
class SceneObject;
}
namespace BattleNew::Views::Components {
class ChiefFollowUI;
}

namespace BattleNew::Views::Services {

class EffectService : public SceneService {
  using Node = platform::Ref<platform::SceneObject>;

 public:
  Node EffectRoot;  // under the battle's root, and gone with it

  int GetIndex() { return index++; }
  void CreateEffect(const platform::Text& /*effectPath*/,
                    platform::Delegate<void(int, Node)> /*never called*/) {}
  void ReleaseEffect(int /*index*/, Node /*trans*/) {}

  void Prepare() override;
  void BattlePrepare() override;

 private:
  friend void Describe(platform::Describer<EffectService>);
  int index = 0;
};

// Optional. For each unit, the effect of each running buff, and an icon with a count for each kind.
class BuffService : public SceneService {
  using Node = platform::Ref<platform::SceneObject>;
  using Unit = platform::Ref<SceneObjects::SceneObject>;
  using Chief = platform::Ref<Components::ChiefFollowUI>;

 public:
  struct BuffInfo {
    Node Effect;
  };
  struct BuffItemInfo {
    Node BuffItem;  // its UObjectMap names an "Icon" and an "OverlayNum"
    int BuffLayer = 0;

    void AddLayer(int layer);
    void DelLayer(int layer);
    void UpdateItemLayer() const;  // a count of 1 is not shown
    void LoadBuffIcon(std::string_view path, std::string_view spriteName) const;
  };
  std::map<std::uint64_t, std::map<std::int64_t, BuffInfo>> bufferMaps;  // by unit and buff
  std::map<std::uint64_t, std::map<std::int64_t, BuffItemInfo>> buffItemMaps;  // by unit and row

  void StartBuff(Unit unit, Chief chief, std::int64_t buffId, std::int64_t effectId,
                 const platform::Text& continueEffectPath, const platform::Text& effectIcon, int overlayNum);
  void RefreshBuff(Unit unit, Chief chief, std::int64_t buffId, std::int64_t effectId,
                   const platform::Text& effectIcon, int overlayNum);
  void EndBuff(Unit target, std::int64_t buffId, std::int64_t localConfigId, int overlayNum);

  void Prepared() override {}
  void Release() override;
  void Reset() override;
};

// Optional. Lasting effects by a logic id, for later clips to find.
class CacheEffectService : public SceneService {
  using Node = platform::Ref<platform::SceneObject>;

 public:
  std::map<std::int64_t, Node> cacheDic;

  Node Spawn(std::int64_t logicUniqueId, const platform::Text& poolName, Node effectRoot);
  Node GetCache(std::int64_t logicUniqueId);  // may be null
  void Despawn(std::int64_t logicUniqueId);

  void Prepared() override {}
  void Release() override;
  void Reset() override;
};

}  // namespace BattleNew::Views::Services
