// A trace of a battle in plain text, by which two runs, builds or machines are compared: equal battles give
// equal lists. It has an entry for every frame, and for all that a chief does or suffers, each with a
// snapshot of all attackers and the current wave. It is slow and large, so written only while the battle's
// IsRecordSettlement is set.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "battle/sim/define.h"
#include "core/event.h"

namespace BattleSystem {

class BattleSynchronousTool : public BattleObject {
 public:
  explicit BattleSynchronousTool(ZRBattle& battle);

  const std::vector<std::string>& Summary() const { return m_summaryList; }
  void ForgetSummary() { m_summaryList.clear(); }  // for who reads it frame by frame
  std::string AddSummary() const;  // a snapshot with the battle's type and seed; adds nothing itself
  std::string AddSummaryPosition() const;  // a snapshot without type and seed
  void ExtandAddSummany();  // adds the frame's entry, with the seed if that has changed

 private:
  void OnBattleStart(TolvekCore::EventArgs args);
  void OnBattleEnd(TolvekCore::EventArgs args);
  void Listen(bool on);

  void OnBehaviorStart(TolvekCore::EventArgs args) { NoteBehavior(args, " DoBehavior"); }
  void OnBehaviorEnd(TolvekCore::EventArgs args) { NoteBehavior(args, " Behavior End"); }
  void OnEffectStart(TolvekCore::EventArgs args) { NoteEffect(args, " Effect Start"); }
  void OnEffectEnd(TolvekCore::EventArgs args) { NoteEffect(args, " Effect End"); }
  void OnDamaged(TolvekCore::EventArgs args);
  void OnDodge(TolvekCore::EventArgs args);
  void OnSkillCast(TolvekCore::EventArgs args);
  void OnHealed(TolvekCore::EventArgs args);
  void OnKill(TolvekCore::EventArgs args);

  void NoteBehavior(TolvekCore::EventArgs args, std::string_view what);
  void NoteEffect(TolvekCore::EventArgs args, std::string_view what);
  void Note(const platform::Any& unit, std::string_view line);
  std::string Chiefs() const;

  std::vector<std::string> m_summaryList;
  ZRBattle* m_battle;
  std::int32_t m_currentSeed = 0;  // at the last frame's entry
};

}  // namespace BattleSystem
