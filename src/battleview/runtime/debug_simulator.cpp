/*
 * Drives a real Battle one logic frame per step and passes what its view stream recorded to the
 * scripts as the text of a Lua table. Initialize zeroes the step count, the first step after a
 * Release spends itself on starting, and later ones update. Running to the end uses the same
 * updates but skips the hand-over. Apart from this, it checks a role's extra skills against the
 * effect table.
 */
#include "battleview/runtime/debug_simulator.h"

#include "base/methods.h"
#include "battle/config/effects.h"
#include "battle/config/skills.h"
#include "battle/config/units.h"
#include "battle/data/view_extra.h"
#include "battleview/runtime/records/reports.h"
#include "battleview/runtime/script_events.h"
#include "core/log.h"

namespace BattleNew {
namespace {

using BattleSystem::Held;
constexpr double kFrameDelta = BattleSystem::BattleDefine::FRAME_DELTA;

// Takes the first ViewExtraManager among the battle's consumers; without one the frame is empty,
// which HandOver treats like a frame that left nothing.
std::string_view ViewFrameOf(const BattleSystem::Battle& battle, int frame) {
  for (const BattleSystem::IExtraFunction* consumer : battle.ExtraFunctions)
    if (auto* stream = dynamic_cast<const BattleSystem::ViewExtraManager*>(consumer))
      return stream->FindFrame(frame);
  return {};
}

}  // namespace

bool DebugBattleSimulator::IsComplete() const { return Battle->IsEnd; }

void DebugBattleSimulator::Initialize() {
  CurrentFrame = 0;
  IBattleSimulator::Initialize();
}

void DebugBattleSimulator::SimulateOneFrame() {
  const Held<BattleSystem::Battle> battle = Battle;
  const int frame = battle->Frame;  // a view frame has the number from before its step
  // The exchange reads the old flag and sets it at once, so three steps from a fresh start call
  // Update twice, though CurrentFrame reaches 3.
  if (std::exchange(isStart, true)) {
    battle->Update(kFrameDelta);
    SetClock(battle->Frame, kFrameDelta);
  } else if (!battle->IsStart) {
    battle->Start();
  }
  ++CurrentFrame;
  HandOver(ViewFrameOf(*battle, frame));
}

// An empty frame and a failed conversion both reach the scripts as a null text, so they hear of
// each step. A missing schema throws instead.
void DebugBattleSimulator::HandOver(std::string_view frame) {
  std::string text;
  const bool converted =
      !frame.empty() && BattleViewHelper::BytesToLuaTable("ViewFrameData", frame, 0, int(frame.size()), text);
  const auto& tell = BattleAmbrelCallLua::OnBattleInstructionsDataUpdated;
  if (tell) tell(converted ? platform::Text(text) : platform::Text());
}

// A battle that has not started, or is paused, would never end.
void DebugBattleSimulator::SimulateToEnd() {
  const Held<BattleSystem::Battle> battle = Battle;
  if (!battle->IsStart) battle->Start();
  // Makes a later SimulateOneFrame update the battle and not spend a step on starting it.
  isStart = true;
  while (!battle->IsEnd && !battle->Pause) battle->Update(kFrameDelta);
  SetClock(battle->Frame, kFrameDelta);
}

// Passes over empty entries, skills that have a row, and the id 0, so the log names just real ids
// that are missing.
void DebugBattleSimulator::PreLoadFromFightData(const BattleSystem::FightRoleData& data) {
  for (const auto& skill : BattleSystem::SkillInfoList(data.ExtendEffects)) {
    if (!skill || PreLoadSkillFromBattleEffectConfig(*skill) || skill->SkillId == 0) continue;
    TolvekCore::Log::Error(
        " BattleBehaviorConfig.txt And ArmySkillConfig.txt And BattleEffectConfig not find skill ID:",
        skill->SkillId, "@策划大佬");
  }
}

bool DebugBattleSimulator::PreLoadSkillFromBattleEffectConfig(const SkillInfo& skillInfo) {
  return TolvekCore::ConfigManager2::GetTableRow<BattleSystem::BattleEffectConfig>(skillInfo.SkillId, false);
}

DESCRIBE(DebugBattleSimulator, IBattleSimulator) {
  CONSTRUCTORS((platform::Shared<BattleSystem::BattleData>));
  READ_ONLY_LOCALS(CurrentFrame);
  METHODS(PreLoadFromFightData, PreLoadSkillFromBattleEffectConfig, CreateBattle,
          PreLoadSkillFromArmySkillConfig, PreLoadSkillFromBattleBehavior, InGlobalConfig,
          PreLoadFromEffectConfig, PreLoadFromBattleBehaviorConfig, PreLoadEffectSkillConfig);
}

}  // namespace BattleNew
