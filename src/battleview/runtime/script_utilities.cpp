#include "battleview/runtime/script_utilities.h"

#include <fmt/format.h>

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "base/script_calls.h"
#include "base/script_words.h"
#include "battle/sim/records/input_records.h"
#include "battleview/runtime/battle_manager.h"
#include "core/text.h"
#include "platform/gpu/collider.h"
#include "platform/gpu/renderer.h"
#include "platform/script/script_table.h"
#include "platform/script/scripts.h"
#include "presentation/pool/pool_manager.h"
#include "presentation/views/effects.h"

namespace {

using platform::Any, platform::Ref, platform::SceneObject, platform::Shared, platform::Text, platform::Type;
using Node = BattleLuaCallAmbrel::Node;

void PutAt(SceneObject& object, Node place) {
  object.SetParent(place);
  object.SetPosition(place->Position());
  object.SetRotation(place->Rotation());
}

// An object's own class; null if that isn't described.
const Type* ExactTypeOf(const Any& value, const Type* other) {
  if (!value || !other) throw std::invalid_argument("typeA or typeB is null");
  const auto* object = value.As<platform::Object>();
  return object ? platform::FindType(*object) : value.GetType();
}

}  // namespace

Shared<SCBattleData> BattleLuaCallAmbrel::LuaTableToSCBattleData() {
  HOTFIX();
  using platform::ScriptTable;
  if (!platform::ScriptsAreOpen()) return {};
  return ScriptTable::Globals().Get<Shared<SCBattleData>>(
      ScriptTable::Path("BattleManager.Instance.scBattleData"));
}

std::string BattleLuaCallAmbrel::PlaySoundWithConfigID(std::int64_t id, float volumeScale) {
  HOTFIX(id, volumeScale);
  if (!platform::ScriptsAreOpen()) return "";
  const auto play = platform::FindScript<void(std::int64_t, float)>("BattleManager.PlaySoundWithConfigID");
  if (play) play(id, volumeScale);
  return "";
}

float BattleLuaCallAmbrel::GetTerrainHight(platform::Vec3 point) {
  HOTFIX(point);
  const auto hit = platform::Raycast({{point.x, 100, point.y}, {0, -1, 0}});
  return hit ? hit->point.y : 0;
}

Shared<platform::AnimationState> BattleLuaCallAmbrel::GetAnimationState(Ref<platform::Animation> modelAnim,
                                                                        const Text& anim) {
  HOTFIX(modelAnim, anim);
  const auto state = modelAnim && !anim.empty() ? modelAnim->State(anim) : nullptr;
  return state && state->clip ? state : nullptr;
}

platform::WrapMode BattleLuaCallAmbrel::StringToWrapMode(std::string_view str) {
  HOTFIX(str);
  const platform::Constant* mode = platform::TypeOf<platform::WrapMode>().FindConstant(str);
  if (!mode) throw std::invalid_argument(fmt::format("{} is no WrapMode", str));
  return platform::WrapMode(mode->value);
}

bool BattleLuaCallAmbrel::GetSystemType(const Any& typeA, const Type* typeB) {
  HOTFIX(typeA, typeB ? platform::ScriptName(*typeB) : std::string());
  return ExactTypeOf(typeA, typeB) == typeB;
}

bool BattleLuaCallAmbrel::GetTypeIsParent(const Any& typeA, const Type* parent) {
  HOTFIX(typeA, parent ? platform::ScriptName(*parent) : std::string());
  const Type* type = ExactTypeOf(typeA, parent);
  return type && type->Is(*parent);
}

Node BattleLuaCallAmbrel::PlayEffect(std::string_view effectPath, const Text& poolName, Node transParent,
                                     Spawned callBack) {
  HOTFIX(effectPath, poolName, transParent, callBack);
  if (!transParent) return {};
  const Node holder = SceneObject::Create(effectPath, transParent);
  const auto run = [callBack, path = std::string(effectPath), parent = transParent->name](Node instance) {
    if (!instance)
      return platform::LogError(fmt::format("ObjectView:{} could not find Effect:{}!", parent, path));
    if (const auto effect = instance->Get<TolvekAmbrel::View::EffectDescript>()) effect->isRun = true;
    if (callBack) callBack(instance);
  };
  Spawn(effectPath, poolName, holder, run);
  return holder;
}

void BattleLuaCallAmbrel::Spawn(std::string_view effectPath, const Text& poolName, Node effectRoot,
                                Spawned callBack) {
  HOTFIX(effectPath, poolName, effectRoot, callBack);
  const Ref<SpawnPool> pool = PoolManager::Instance().Find(PoolName);
  if (!pool) return;
  const auto place = [effectRoot, callBack](Node instance) {
    if (instance) instance->SetActive(true);
    if (instance && effectRoot) PutAt(*instance, effectRoot);
    if (callBack) callBack(instance);
  };
  pool->Spawn(effectPath, nullptr, place);
}

void BattleLuaCallAmbrel::Preload(const Text& resPath, int preloadAmount) {
  HOTFIX(resPath, preloadAmount);
  const Ref<SpawnPool> pool = resPath.empty() ? nullptr : PoolManager::Instance().Find(PoolName);
  if (!pool || pool->GetPrefabPool(resPath)) return;
  const auto prefabs = platform::Make<PrefabPool>(std::string(resPath.View()));
  prefabs->preloadAmount = platform::InRange(preloadAmount, {0, PrefabPool::kMostPreloaded}, "preloadAmount");
  prefabs->preloaded = true;
  pool->LoadPrefabPool(prefabs, nullptr);
}

Node BattleLuaCallAmbrel::GetUILayerTrans(int layerIndex) {
  HOTFIX(layerIndex);
  constexpr std::string_view kLayers[] = {
      "QirUIArea/UICanvas/UIRoot/SceneLayer", "QirUIArea/UICanvas/UIRoot/NormalLayer",
      "QirUIArea/UICanvas/UIRoot/InfoLayer", "QirUIArea/UICanvas/UIRoot/TopLayer"};
  return layerIndex >= 1 && layerIndex <= 4 ? SceneObject::Find(kLayers[layerIndex - 1]) : nullptr;
}

DESCRIBE(BattleLuaCallAmbrel) {
  STATICS(PoolName, OnDebuggingBattle, OnShowRecordBattle, OnShowEditorBattleReplay, IsShowEditorBattleLog,
          IsLoadErrorBattleReport, ErrorBattleReportVersion, OnReciveBattleReplayData, OnReciveBattleLogData);
  PROPERTY(SceneLayer, SceneLayer);
  PROPERTY(NormalLayer, NormalLayer);
  PROPERTY(InfoLayer, InfoLayer);
  PROPERTY(TopLayer, TopLayer);
  METHODS(LuaTableToSCBattleData, PlaySoundWithConfigID, GetTerrainHight, GetAnimationState, StringToWrapMode,
          PlayEffect, Spawn, Preload, GetUILayerTrans);
  METHOD("GetSystemType", [](const Any& typeA, const Text& typeB) {
    return BattleLuaCallAmbrel::GetSystemType(typeA, TypeNamed(typeB));
  });
  METHOD("GetTypeIsParent", [](const Any& typeA, const Text& parent) {
    return BattleLuaCallAmbrel::GetTypeIsParent(typeA, TypeNamed(parent));
  });
  METHOD("GetConfig", [](std::string_view sheet, std::int64_t id) {
    return TolvekCore::ConfigManager2::GetSheetRow(sheet, id, true);
  });
}

void BattleSortLayer::GetMeshRenderers() { meshRenderers = object->GetInChildren<platform::MeshRenderer>(); }

void BattleSortLayer::SetSortingOrder() {
  for (const auto& renderer : meshRenderers)
    if (renderer) renderer->sortingOrder = SortLayer;
}

DESCRIBE(BattleSortLayer, platform::Component) {
  FIELDS(SortLayer, meshRenderers);
  METHODS(GetMeshRenderers, SetSortingOrder);
}
