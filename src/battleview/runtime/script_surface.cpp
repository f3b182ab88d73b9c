// The functions with which scripts make a shown battle, and the events of script_events.h.
#include <algorithm>

#include "base/methods.h"
#include "base/script_calls.h"
#include "battle/data/view_records.h"
#include "battle/sim/battle_api.h"
#include "battle/sim/records/input_records.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/records/net_simulator.h"
#include "battleview/runtime/script_events.h"
#include "battleview/scene/objects/phalanx_info.h"

namespace {

// Scripts get this as a pointer to the battle; until then it keeps the battle's scene alive.
struct NewBattle {
  BattleSystem::ZRBattle* battle = nullptr;
  platform::Shared<BattleSystem::BattleScene> scene;
};

}  // namespace

template <>
struct platform::Form<NewBattle> {
  static constexpr Type Make() { return PointerType<NewBattle, BattleSystem::ZRBattle, Kind::Pointer>(); }
};

namespace BattleNew::BattleAmbrelCallLua {
namespace {

using BattleSystem::BattleData;
using platform::Array, platform::Make, platform::Shared;
using Views::Components::PhalanxInfo;
using Units = Array<Shared<SCFightRoleData>>;

Shared<BattleData> CreateBattleData(const SCBattleData& scBattleData) {
  const auto data = Make<BattleData>();
  data->InitData(scBattleData);
  return data;
}

NewBattle CreateBattleByBattleData(BattleData& battleData) {
  const auto scene = Make<BattleSystem::BattleScene>();
  return {BattleSystem::BattleAPI::Create(*TolvekCore::ConfigManager2::Impl, *scene, battleData).Get(),
          scene};
}

NewBattle CreateBattle(const SCBattleData& scBattleData) {
  return CreateBattleByBattleData(*CreateBattleData(scBattleData));
}

template <class T>
Array<T> ArrayOf(int num) {
  Array<T> items;
  items.Resize(platform::InRange(num, {0, 10000}, "num"));
  return items;
}

bool IsAt(const Shared<SCFightRoleData>& unit, int posIndex) { return unit->PositionIndex == posIndex; }

Units SimAddSCFightRoleData(const Units& target, int posIndex) {
  if (std::ranges::any_of(target, [&](const auto& unit) { return IsAt(unit, posIndex); })) return target;
  Units more;
  Shared<SCFightRoleData>& added = *std::ranges::copy(target, more.Resize(target.size() + 1)).out;
  added = Make<SCFightRoleData>();
  added->PositionIndex = posIndex;
  return more;
}

Units SimRemoveSCFightRoleData(const Units& target, int posIndex) {
  const auto stays = [&](const auto& unit) { return !IsAt(unit, posIndex); };
  const int left = int(std::ranges::count_if(target, stays));
  if (left == target.size()) return target;
  Units fewer;
  std::ranges::copy_if(target, fewer.Resize(left), stays);
  return fewer;
}

template <class T, class... Arguments>
Shared<T> Create(Arguments... arguments) {
  return Make<T>(arguments...);
}

}  // namespace

#define EVENT(name)                                                \
  platform::MembersOf(d.type).variables.push_back(                 \
      {#name, &platform::TypeOf<decltype(name)>(), &name, false}); \
  platform::LetScriptsCall(name);

DESCRIBE_NAMESPACE(BattleNew::BattleAmbrelCallLua) {
  PX_EACH(EVENT, OnPlaySkill, OnMove, OnRoleAtk, OnRoleDeath, OnRoleHpChange, OnDamageTrigger, OnRageChange,
          OnPlayAudio, OnPlayMusic, OnPlaySkillPainting, OnInstructionAnalysis,
          OnBattleInstructionsDataUpdated, OnBattleInstructionsFrameUpdated, OnAnalysisOver, OnPreLoad,
          OnPointArmyCreate)

  using Points = PhalanxInfo::Points;
  FUNCTIONS(CreateBattle, CreateBattleData, CreateBattleByBattleData, SimAddSCFightRoleData,
            SimRemoveSCFightRoleData);
  METHOD("CreateBattleManager", &Create<BattleManager>);
  METHOD("CreateBattleEnv", &Create<BattleEnv>);
  METHOD("CreateRoleModel", &Create<RoleModel>);
  METHOD("CreateNetBattleSimulator", &Create<NetBattleSimulator, Shared<BattleEnv>, int>);
  METHOD("CreateLocalBattleSimulator", &Create<LocalBattleSimulator, Shared<BattleEnv>>);
  METHOD("CreatePhalanxInfo", &Create<PhalanxInfo, Points, Points, Points, Array<std::int32_t>>);
  METHOD("SimCreateQNVector2d", [](float x, float y) { return TolvekCore::QNVector2d{x, y}; });
  METHOD("SimCreateQNVector2dArr", &ArrayOf<TolvekCore::QNVector2d>);
  METHOD("SimCreateFightRole", &Create<FightRole>);
  METHOD("SimCreateFightRoleArr", &ArrayOf<Shared<FightRole>>);
  METHOD("SimCreateSCFightRoleData", &Create<SCFightRoleData>);
  METHOD("SimCreateSCFightRoleDataArr", &ArrayOf<Shared<SCFightRoleData>>);
  METHOD("SimCreateAttrInfo", &Create<AttrInfo>);
}

}  // namespace BattleNew::BattleAmbrelCallLua
