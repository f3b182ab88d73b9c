// The effects of one unit: queued, started at its next update, ticked once in each, removed when over. They
// are visited id by id in the order in which the ids first came, and within an id the newest first. The
// unit's status is what they impose together, found anew whenever one has started or left.
#pragma once

#include "battle/sim/define.h"
#include "battle/sim/fast_iteration_dictionary.h"

namespace BattleSystem {

// The effects of one id, linked through Effect::next_.
class EffectList {
 public:
  Effect* First() const { return first_; }  // the newest; null when it is empty
  std::int32_t Count() const;
  template <class Visit>
  void ForEach(Visit visit) const;  // needs effect.h

  void AddFirst(Effect& effect);
  void Replace(Effect& old, Effect& effect);
  void Remove(Effect& effect);

 private:
  Effect* first_ = nullptr;
};

using EffectStore = FastIterationDictionary<std::int64_t, EffectList>;  // empty lists stay

class RoleEffectManager {
 public:
  static constexpr std::uint32_t DEFAULT_STATUS_MASK = 0;
  static constexpr std::size_t kMaxStarts = 2000;  // per update; only effects that add each other get there

  bool Enable = false;  // until Init

  explicit RoleEffectManager(BattleRole& role) : m_role(role) {}
  void Init() { Enable = true; }

  void AddEffect(Effect& effect);
  bool IsFull() const { return effectQueue.size() >= kMaxStarts; }
  void Update();
  void DeathClearEffects();  // ends all but the one that outlives death, then updates

  const EffectStore& Effects() const { return effects; }
  template <class Visit>
  void ForEach(Visit visit) const;  // visit(Effect&); needs effect.h
  Effect* GetEffectById(std::int64_t id) const;  // the newest, or null
  // Counts the effects with any of these EEffectType marks.
  bool CheckEffectMark(std::uint32_t mark, platform::Out<std::int32_t> count) const;
  void ClearEffect(std::int64_t id);  // they end at their next tick
  // Lengthens running effects with one of these statuses and a limited time.
  void ExtandEffectDuration(std::uint32_t targetStatusMark, double overtime);

  // For passives that the unit gave itself. Bans aren't counted: the first to end lifts all.
  void SetPassiveEffectEnable(bool isEnable);
  bool SetPassiveEffectEnableBySid(bool isEnable, std::int64_t sid);  // false: it has none

  // Changes made here raise nothing, and last until the status is next found anew.
  std::uint32_t RoleStatusMask() const { return statusMask; }
  void SetStatusMask(std::uint32_t mask) { statusMask |= mask; }
  void RemoveStatusMask(std::uint32_t mask) { statusMask &= ~mask; }
  void ResetStatusMask() { statusMask = DEFAULT_STATUS_MASK; }

 private:
  void StartQueued();
  bool Tick();
  bool TickFrom(int index, Effect* ticked, bool isOver);
  void RebuildStatusMask();
  bool SwitchPassive(Effect& effect, bool isEnable);

  bool isOwnPassiveSelfDeadEffect = false;
  std::uint32_t statusMask = DEFAULT_STATUS_MASK;
  BattleRole& m_role;
  List<Effect*> effectQueue;
  std::size_t started_ = 0;  // how many of the queue
  EffectStore effects;
  List<Effect*> listed_;  // all effects in visiting order; valid while `changes_` equals `listedAt_`
  std::uint32_t changes_ = 0, listedAt_ = 0;
};

}  // namespace BattleSystem
