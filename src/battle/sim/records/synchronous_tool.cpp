/*
 * Writes the trace of a battle as text entries into one list. The start event hooks the handlers
 * onto the chiefs and the end event unhooks them, both only if IsRecordSettlement is set. In
 * between, a handler words its event as a line and passes it to Note, which adds who, where and a
 * full snapshot. Frame entries don't come from these events: ExtandAddSummany has to be called for
 * them.
 */
#include "battle/sim/records/synchronous_tool.h"

#include "base/methods.h"
#include "battle/config/life_effects.h"
#include "battle/effects/effect.h"
#include "battle/sim/minds/behavior.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"
#include "core/text.h"

namespace BattleSystem {
namespace {

// The same on every platform, so that traces from different systems can be compared byte by byte.
constexpr std::string_view kLineEnd = "\r\n";

template <class... Pieces>
std::string Line(const Pieces&... pieces) {
  std::string line;
  (TolvekCore::AppendText(line, pieces), ...);
  return line += kLineEnd;
}

std::string NameOf(const BattleRole& role) {
  return (role.Camp == BattleDefine::MY_CAMP ? "Attacker:" : "Defender:") + std::string(role.Name.View());
}

}  // namespace

BattleSynchronousTool::BattleSynchronousTool(ZRBattle& battle) : m_battle(&battle) {
  battle.Scene->AddEvent(EBattleEvent::BattleStart, {this, &BattleSynchronousTool::OnBattleStart});
  battle.Scene->AddEvent(EBattleEvent::BattleEnd, {this, &BattleSynchronousTool::OnBattleEnd});
}

std::string BattleSynchronousTool::AddSummary() const {
  return Line("战斗类型: ", m_battle->BattleType) + Line("当前帧: ", m_battle->Frame) +
         Line("随机数种子: ", m_battle->Random.getSeed()) + Chiefs();
}

std::string BattleSynchronousTool::AddSummaryPosition() const {
  return Line("当前帧: ", m_battle->Frame) + Chiefs();
}

std::string BattleSynchronousTool::Chiefs() const {
  std::string text;
  for (const BattleChief* chief : m_battle->ChiefAttackers) text += chief->GetLogStr();
  // Only the wave at BattleIndex appears in the snapshot, although Listen hooks the chiefs of
  // every wave.
  for (const BattleChief* chief : m_battle->ChiefDefensers.at(std::size_t(m_battle->BattleIndex)))
    text += chief->GetLogStr();
  return text;
}

void BattleSynchronousTool::ExtandAddSummany() {
  const std::int32_t seed = m_battle->Random.getSeed();
  // The exchange returns the seed of the last frame entry and stores the new one in the same step.
  // From the initial 0, seeds 7, 7 and 9 give a full snapshot, a short one and a full one.
  m_summaryList.push_back(std::exchange(m_currentSeed, seed) == seed ? AddSummaryPosition() : AddSummary());
}

void BattleSynchronousTool::OnBattleStart(EventArgs) {
  if (m_battle->IsRecordSettlement) Listen(true);
}

void BattleSynchronousTool::OnBattleEnd(EventArgs) {
  if (!m_battle->IsRecordSettlement) return;
  m_summaryList.push_back(Line("战斗结束：") + AddSummary());
  Listen(false);
}

void BattleSynchronousTool::Listen(bool on) {
  using Tool = BattleSynchronousTool;
  // One table serves both hooking and unhooking, so RemoveEvent gets the same keys and handlers as
  // AddEvent did, and a new event needs just one more row.
  const std::pair<TolvekCore::EventKey, void (Tool::*)(EventArgs)> handlers[] = {
      {EAvatarEvent::BehaviorStart, &Tool::OnBehaviorStart},
      {EAvatarEvent::BehaviorEnd, &Tool::OnBehaviorEnd},
      {EAvatarEvent::EffectStart, &Tool::OnEffectStart},
      {EAvatarEvent::EffectEnd, &Tool::OnEffectEnd},
      {EBattleRoleEvent::RoleDamaged, &Tool::OnDamaged},
      {EBattleRoleEvent::RoleDodge, &Tool::OnDodge},
      {EBattleRoleEvent::RoleSkillCast, &Tool::OnSkillCast},
      {EBattleRoleEvent::RoleHealed, &Tool::OnHealed},
      {EActionEvent::Kill, &Tool::OnKill}};
  const auto listenTo = [&](const List<BattleChief*>& chiefs) {
    for (BattleChief* chief : chiefs)
      for (const auto& [key, handler] : handlers)
        on ? chief->AddEvent(key, {this, handler}) : chief->RemoveEvent(key, {this, handler});
  };
  listenTo(m_battle->ChiefAttackers);
  for (const List<BattleChief*>& wave : m_battle->ChiefDefensers) listenTo(wave);
}

void BattleSynchronousTool::Note(const platform::Any& unit, std::string_view line) {
  const BattleRole* role = ObjectAs<BattleRole>(unit);
  if (!role) return;
  // The line follows the name directly, so callers begin it with a space where they want one and
  // build it with Line, which ends it.
  std::string entry = NameOf(*role);
  entry += line;
  m_summaryList.push_back(entry + Line("位置：", role->Position, " 方向：", role->Direction) + AddSummary());
}

void BattleSynchronousTool::NoteBehavior(EventArgs args, std::string_view what) {
  const auto* behavior = ObjectAs<Behavior>(args[1]);
  const auto* made = ObjectAs<BattleBehavior>(args[1]);
  // Behaviours that aren't a BattleBehavior are named by their text; if args[1] is no Behavior at
  // all, Type stays empty.
  Note(args[0],
       made ? Line(what, " id：", made->ID) : Line(what, " Type：", behavior ? behavior->ToString() : ""));
}

void BattleSynchronousTool::NoteEffect(EventArgs args, std::string_view what) {
  const auto* effect = ObjectAs<BattleEffect>(args[1]);
  // Sounds leave no entry. An effect with a null Config does, since dynamic_cast of null yields
  // null.
  if (!effect || dynamic_cast<const AudioEffectConfig*>(effect->Config)) return;
  Note(args[0], Line(what, " id：", effect->ID));
}

void BattleSynchronousTool::OnDamaged(EventArgs args) {
  Note(args[0], Line(" is Damaged value：", args[2].Get<std::int64_t>()));
}

void BattleSynchronousTool::OnDodge(EventArgs args) { Note(args[0], Line(" is Dodged")); }

void BattleSynchronousTool::OnSkillCast(EventArgs args) {
  if (const auto* skill = ObjectAs<BattleBehavior>(args[1]))
    Note(args[0], Line(" Cast Skill id：", skill->ID));
}

void BattleSynchronousTool::OnHealed(EventArgs args) {
  Note(args[0], Line(" is Healed value：", args[2].Get<std::int64_t>()));
}

// The event's first argument is the killed unit, the second its killer.
void BattleSynchronousTool::OnKill(EventArgs args) {
  // The killer is the subject, so the entry starts with its name and ends its first line with that
  // of the killed.
  if (const auto* killed = ObjectAs<BattleRole>(args[0])) Note(args[1], Line("击杀", NameOf(*killed)));
}

DESCRIBE(BattleSynchronousTool, BattleObject) { METHODS(AddSummary, AddSummaryPosition); }

}  // namespace BattleSystem
