#include "battle/sim/external_actions.h"

#include <algorithm>

#include "base/methods.h"
#include "battle/sim/records/input_records.h"
#include "battle/sim/units/role.h"
#include "battle/sim/zr_battle.h"
#include "core/text.h"

namespace BattleSystem {
namespace {

[[noreturn]] void Unreadable(std::string_view data) {
  throw std::invalid_argument("the argument of a player's input can't be read: " + std::string(data));
}

bool Says(std::string_view text, std::string_view lowerCase) {
  return std::ranges::equal(TolvekCore::Trim(text), lowerCase, {},
                            [](char letter) { return char(TolvekCore::ToLower(char16_t(letter))); });
}

}  // namespace

platform::Shared<ActionInfo> BattleExternalAction::Serialize(std::int32_t frame) const {
  const auto info = platform::Make<ActionInfo>();
  info->frame = frame;
  info->action = platform::TypeOf(*this).Name();
  info->args = OnSerialize();
  return info;
}

platform::Shared<BattleExternalAction> BattleExternalAction::Unserialize(Battle& battle,
                                                                         const ActionInfo& data) {
  const auto action = battle.BattleCreater.CreateAction(data.action);
  if (action) action->OnUnserialize(data.args);
  return action;
}

void SwitchExternalAction::OnUnserialize(std::string_view data) {
  _isAuto = Says(data, "true");
  if (!_isAuto && !Says(data, "false")) Unreadable(data);
}

bool SwitchExternalAction::Switch(Battle& battle, bool ZRBattle::* state, EBattleEvent event) const {
  auto* game = dynamic_cast<ZRBattle*>(&battle);
  if (!game || game->*state == _isAuto) return false;
  game->*state = _isAuto;
  battle.Scene->Raise(event, _isAuto);
  return true;
}

bool AutoFightExternalAction::OnAction(Battle& battle) {
  return Switch(battle, &ZRBattle::AutoFight, EBattleEvent::BattleModeChange);
}

bool AutoCooperationSkillExternalAction::OnAction(Battle& battle) {
  return Switch(battle, &ZRBattle::CooperationIsAuto, EBattleEvent::BattleCooperationAutoStateChange);
}

void CastSkillExternalAction::OnUnserialize(std::string_view data) {
  const auto uuid = TolvekCore::ParseNumber<std::uint64_t>(data);
  if (!uuid) Unreadable(data);
  _uuid = *uuid;
}

bool CastSkillExternalAction::OnAction(Battle& battle) {
  const auto* game = dynamic_cast<ZRBattle*>(&battle);
  if (!game || game->AutoFight || !game->isFightingState) return false;
  const Scratch found = battle.Borrow();
  battle.Scene->Query(
      *found, [this](const BattleRole& role) { return role.UUID == _uuid; }, Bits(ESceneObjectMask::All),
      true);
  if (found->size() != 1) return false;
  BattleRole& role = *found->front();
  return role.DoBehavior(role.RoleBehaviors[EBehaviorType::SuperSkill]);
}

DESCRIBE(BattleExternalAction, platform::SharedObject) { METHODS(Serialize, Unserialize); }
DESCRIBE(SwitchExternalAction, BattleExternalAction) { LOCALS(_isAuto); }
DESCRIBE(AutoFightExternalAction, SwitchExternalAction) { CONSTRUCTORS((), (bool)); }
DESCRIBE(AutoCooperationSkillExternalAction, SwitchExternalAction) { CONSTRUCTORS((), (bool)); }
DESCRIBE(CastSkillExternalAction, BattleExternalAction) {
  LOCALS(_uuid);
  CONSTRUCTORS((), (std::uint64_t));
}

}  // namespace BattleSystem
