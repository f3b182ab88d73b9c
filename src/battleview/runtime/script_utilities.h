// Small services for the battle's scripts, and hooks by which these can keep fetched records.
#pragma once

#include <string>
#include <vector>

#include "base/any.h"
#include "battleview/runtime/forward.h"
#include "config/registry.h"
#include "platform/motion/animation.h"

struct SCBattleData;

namespace platform {
class MeshRenderer;
}

struct BattleLuaCallAmbrel {
  using Node = platform::Ref<platform::SceneObject>;
  using Spawned = platform::Delegate<void(Node instance)>;
  using BytesHook = platform::Delegate<void(std::string_view bytes, int offset, int count)>;
  using Shown = platform::Delegate<void(platform::Ref<BattleNew::BattleManager>, int)>;

  static inline std::string PoolName = "Battle";
  // Both get a record's packed bytes, before these are read.
  static inline BytesHook OnReciveBattleReplayData, OnReciveBattleLogData;
  // Only scripts use these, for tools.
  static inline platform::Delegate<void(std::string_view, int, std::int64_t, Shown)> OnDebuggingBattle;
  static inline platform::Delegate<void(std::string_view, platform::Delegate<void(std::string_view, int)>)>
      OnShowRecordBattle;
  static inline platform::Delegate<void(std::int64_t, std::int64_t, std::int64_t, int, Shown)>
      OnShowEditorBattleReplay;
  static inline bool IsShowEditorBattleLog = false, IsLoadErrorBattleReport = false;
  static inline platform::Text ErrorBattleReportVersion;

  // Through the scripts' table BattleManager; without it, null and no sound.
  static platform::Shared<SCBattleData> LuaTableToSCBattleData();
  static std::string PlaySoundWithConfigID(std::int64_t id, float volumeScale);

  static float GetTerrainHight(platform::Vec3 point);  // (x, y) is the place on the ground; 0 over nothing
  static platform::Shared<platform::AnimationState> GetAnimationState(
      platform::Ref<platform::Animation> modelAnim, const platform::Text& anim);
  static platform::WrapMode StringToWrapMode(std::string_view str);  // throws for an unknown name

  // All throw for null. Scripts name the class: "BattleSystem.BattleHero".
  static bool GetSystemType(const platform::Any& typeA, const platform::Type* typeB);  // exactly `typeB`
  static bool GetTypeIsParent(const platform::Any& typeA, const platform::Type* parent);
  template <class T>
  static bool GetTypeIsParent(const platform::Any& typeA) {
    return GetTypeIsParent(typeA, &platform::TypeOf<T>());
  }

  // The pool is always PoolName; without it nothing is spawned or called. PlayEffect returns at once a new
  // object under the parent, in which the effect will appear.
  static Node PlayEffect(std::string_view effectPath, const platform::Text& poolName, Node transParent,
                         Spawned callBack);
  static void Spawn(std::string_view effectPath, const platform::Text& poolName, Node effectRoot,
                    Spawned callBack);
  static void Preload(const platform::Text& resPath, int preloadAmount);

  static Node SceneLayer() { return GetUILayerTrans(1); }
  static Node NormalLayer() { return GetUILayerTrans(2); }
  static Node InfoLayer() { return GetUILayerTrans(3); }
  static Node TopLayer() { return GetUILayerTrans(4); }
  static Node GetUILayerTrans(int layerIndex);  // null for any other number

  template <class T>
  static const T* GetConfig(std::int64_t id) {
    return TolvekCore::ConfigManager2::GetSheetRow<T>(id);
  }
};

// Gives the meshes of a model one place in the drawing order.
class BattleSortLayer : public platform::Component {
 public:
  int SortLayer = 0;
  std::vector<platform::Ref<platform::MeshRenderer>> meshRenderers;

  void GetMeshRenderers();  // fills the list: those on and below its object
  void SetSortingOrder();
  void OnCreate() override { SetSortingOrder(); }
};
