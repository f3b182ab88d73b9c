/*
 * Runs a unit's effects from queue to removal. AddEffect only queues; Update starts the queue,
 * ticks what is stored, unlinks what is over and, if anything came or went, works out the status
 * mask again. Each start and removal moves changes_ on, which makes listed_ stale and sends the
 * tick from its quick walk over listed_ to the full walk over the store. Starts and ticks can call
 * back into the manager, so the loops must bear changes under way.
 */
#include "battle/effects/effect_manager.h"

#include "battle/effects/effect.h"
#include "battle/sim/units/role.h"

namespace BattleSystem {

// A removed effect keeps its next_, so a walk survives whatever its visits change.

std::int32_t EffectList::Count() const {
  std::int32_t count = 0;
  ForEach([&](Effect&) { ++count; });
  return count;
}

void EffectList::AddFirst(Effect& effect) {
  if (std::exchange(effect.stored_, true)) throw std::logic_error("an effect is added twice");
  effect.next_ = std::exchange(first_, &effect);
}

void EffectList::Replace(Effect& old, Effect& effect) {
  Remove(old);
  AddFirst(effect);
}

void EffectList::Remove(Effect& effect) {
  // The effect must belong to this list, since the walk below stops only when it finds it.
  if (!std::exchange(effect.stored_, false)) return;
  Effect** link = &first_;
  while (*link != &effect) link = &(*link)->next_;
  *link = effect.next_;
}

void RoleEffectManager::AddEffect(Effect& effect) {
  if (effect.OutlivesDeath() && std::exchange(isOwnPassiveSelfDeadEffect, true)) return;
  effectQueue.push_back(&effect);
}

void RoleEffectManager::Update() {
  if (!Enable) return;
  const bool started = started_ < effectQueue.size();
  if (started) StartQueued();
  // Tick stands first, so an update that started something can't skip it.
  if (Tick() || started) RebuildStatusMask();
}

// What a start adds to this unit is started too.
void RoleEffectManager::StartQueued() {
  // An Update nested in a Start goes on from started_ and empties the queue, which also ends this
  // loop. The index moves before the call, so an effect whose Start throws isn't started again.
  while (started_ < effectQueue.size()) {
    ++changes_;
    effectQueue[started_++]->Start(m_role, effects);
  }
  effectQueue.clear();
  started_ = 0;
}

// Returns whether any effect has ended. While nothing changes, as in most updates, `listed_` is enough.
bool RoleEffectManager::Tick() {
  const std::uint32_t changes = changes_;
  if (listedAt_ != changes) return TickFrom(0, nullptr, false);
  for (Effect* effect : listed_) {
    // A nested Update may refill listed_, but not without moving changes_; leaving at once keeps
    // this loop off a stale iterator.
    const bool over = effect->Update(m_role);
    if (over || changes_ != changes) [[unlikely]]
      return TickFrom(effects.IndexOf(effect->ID), effect, over);
  }
  return false;
}

// Goes on with the id at `index`: after `ticked`, if that isn't null.
bool RoleEffectManager::TickFrom(int index, Effect* ticked, bool isOver) {
  bool anyLeft = false;
  for (List<EffectList>& lists = effects.Values(); index < effects.Count(); ++index, ticked = nullptr) {
    bool left = false;
    for (Effect* effect = ticked ? ticked : lists[index].First(); effect; effect = effect->next_) {
      // Tick has already updated `ticked`, so its result is reused. The others need the stored_
      // check, as the walk can pass through removed effects.
      if (!(effect == ticked ? isOver : effect->stored_ && effect->Update(m_role))) continue;
      lists[index].Remove(*effect);
      ++changes_;
      left = true;
    }
    if (!left) continue;
    anyLeft = true;
    m_role.Raise(EAvatarEvent::EffectCountChange, &m_role, effects.Keys()[index], lists[index].Count());
  }
  return anyLeft;
}

void RoleEffectManager::RebuildStatusMask() {
  std::uint32_t mask = DEFAULT_STATUS_MASK;
  listed_.clear();
  ForEach([&](Effect& effect) {
    mask |= effect.EffectStatusMask;
    listed_.push_back(&effect);
  });
  listedAt_ = changes_;
  // Masks 1 and 3 give 3; when the first effect ends, the mask stays 3 and nothing is raised.
  if (std::exchange(statusMask, mask) != mask) m_role.Raise(EAvatarEvent::StatusChanged, &m_role, mask);
}

void RoleEffectManager::DeathClearEffects() {
  ForEach([&](Effect& effect) {
    // The effects stay linked here; the Update below unlinks them, and starts whatever is still
    // queued.
    if (!effect.OutlivesDeath()) effect.OnEffectEnd(m_role);
  });
  Update();
}

Effect* RoleEffectManager::GetEffectById(std::int64_t id) const {
  const EffectList* list = effects.TryGetValue(id);
  return list ? list->First() : nullptr;
}

bool RoleEffectManager::CheckEffectMark(std::uint32_t mark, platform::Out<std::int32_t> count) const {
  count = 0;
  ForEach([&](const Effect& effect) { count.value += (effect.EffectTypeMask & mark) != 0; });
  return count.value > 0;
}

void RoleEffectManager::ClearEffect(std::int64_t id) {
  if (const EffectList* list = effects.TryGetValue(id))
    list->ForEach([](Effect& effect) { effect.Disperse = true; });
}

void RoleEffectManager::ExtandEffectDuration(std::uint32_t targetStatusMark, double overtime) {
  ForEach([&](Effect& effect) {
    // A Duration of 0 has no limit, and adding to it would set one.
    const bool running = effect.Duration != 0 && effect.Duration > effect.TimePassed;
    if (running && effect.EffectStatusMask & targetStatusMark) effect.Duration += overtime;
  });
}

bool RoleEffectManager::SwitchPassive(Effect& effect, bool isEnable) {
  if (!effect.Caster || effect.Caster->RealUnit() != &m_role || !effect.SwitchPassive(isEnable)) return false;
  effect.isBaning = !isEnable;
  return true;
}

void RoleEffectManager::SetPassiveEffectEnable(bool isEnable) {
  ForEach([&](Effect& effect) { SwitchPassive(effect, isEnable); });
}

bool RoleEffectManager::SetPassiveEffectEnableBySid(bool isEnable, std::int64_t sid) {
  bool any = false;
  // The |= doesn't short-circuit, so every effect of this id is switched, not just the first.
  ForEach([&](Effect& effect) { any |= effect.ID == sid && SwitchPassive(effect, isEnable); });
  return any;
}

}  // namespace BattleSystem
