// The effects of one unit: queued, started at its next update, ticked once in each, removed when over. They
// are visited id by id in the order in which the ids first came, and within an id the newest first. The
// unit's status is what they impose together, found anew whenever one has started or left.
#pragma once

#include "battle/sim/define.h"
#include "battle/sim/fast_iteration_dictionary.h"

namespace BattleSystem {

// The effects of one id, linked through themselves.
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
  static constexpr std::size_t kMaxStarts = 2000;  // in one update: only rows that feed themselves get there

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
  bool CheckEffectMark(std::uint32_t mark, platform::Out<std::int32_t> count) const;  // of EEffectType
  void ClearEffect(std::int64_t id);  // they end at their next tick
  // For those with one of these statuses whose time is limited and not yet up.
  void ExtandEffectDuration(std::uint32_t targetStatusMark, double overtime);

  // Of the passives that the unit gave itself. Bans don't count each other: the first to end lifts all.
  void SetPassiveEffectEnable(bool isEnable);
  bool SetPassiveEffectEnableBySid(bool isEnable, std::int64_t sid);  // whether there was one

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
  std::size_t started_ = 0;  // of the queue
  EffectStore effects;
  List<Effect*> listed_;  // all of the store in its order, as it was after `listedAt_` of its changes
  std::uint32_t changes_ = 0, listedAt_ = 0;
};

}  // namespace BattleSystem
