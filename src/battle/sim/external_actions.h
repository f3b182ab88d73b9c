// What a player may change in a running battle. An input is never applied at once: the battle queues it for
// the start of a frame and records it there, so that the record repeats the battle.
//   battle.DoExternalAction(platform::Make<CastSkillExternalAction>(hero.UUID));
#pragma once

#include <string>
#include <string_view>

#include "battle/sim/define.h"

struct ActionInfo;

namespace BattleSystem {

class BattleExternalAction : public platform::SharedObject {
 public:
  platform::Shared<ActionInfo> Serialize(std::int32_t frame) const;
  // Null for an unknown class, which is logged; an argument that can't be read throws invalid_argument.
  static platform::Shared<BattleExternalAction> Unserialize(Battle& battle, const ActionInfo& data);

  virtual std::string OnSerialize() const = 0;
  virtual void OnUnserialize(std::string_view data) = 0;
  virtual bool OnAction(Battle& battle) = 0;  // false: it changed nothing, and is left out of the record
};

// Sets one of the battle's switches.
class SwitchExternalAction : public BattleExternalAction {
 public:
  explicit SwitchExternalAction(bool isAuto = false) : _isAuto(isAuto) {}
  std::string OnSerialize() const override { return _isAuto ? "True" : "False"; }
  void OnUnserialize(std::string_view data) override;

 protected:
  bool Switch(Battle& battle, bool ZRBattle::* state, EBattleEvent event) const;

 private:
  friend void Describe(platform::Describer<SwitchExternalAction>);
  bool _isAuto;
};

class AutoFightExternalAction : public SwitchExternalAction {
 public:
  using SwitchExternalAction::SwitchExternalAction;
  bool OnAction(Battle& battle) override;
};

class AutoCooperationSkillExternalAction : public SwitchExternalAction {
 public:
  using SwitchExternalAction::SwitchExternalAction;
  bool OnAction(Battle& battle) override;
};

// Casts a unit's super skill, while the player fights by hand.
class CastSkillExternalAction : public BattleExternalAction {
 public:
  explicit CastSkillExternalAction(std::uint64_t uuid = 0) : _uuid(uuid) {}
  std::string OnSerialize() const override { return std::to_string(_uuid); }
  void OnUnserialize(std::string_view data) override;
  bool OnAction(Battle& battle) override;

 private:
  friend void Describe(platform::Describer<CastSkillExternalAction>);
  std::uint64_t _uuid;
};

}  // namespace BattleSystem
