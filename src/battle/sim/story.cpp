/*
 * Opens and closes a story that accompanies a battle. Init listens for the end and gives the start
 * effects if a row is set; a start either notifies the scene or goes straight to the end, which
 * gives the end effects and stops listening. All but OnDispose do nothing while IsOpen is false.
 */
#include "battle/sim/story.h"

#include "base/methods.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {
namespace {

void Apply(const EffectRows& effects, BattleRole& caster) {
  // The unit is both receiver and source of each effect.
  for (const BattleEffectConfig* row : effects) caster.SpawnEffect(row, {}, caster);
}

BattleRole& LastLivingHeroOrFirst(const Roles& side) {
  // The side must not be empty. The loop runs to its end, so of two living heroes followed by a
  // dead one, the second is returned.
  BattleRole* found = side.front();
  for (BattleRole* role : side)
    if (role->Is<BattleHero>() && !role->CheckDeath()) found = role;
  return *found;
}

}  // namespace

void StoryBattleManager::Init() {
  if (!IsOpen()) return;
  Battle->Scene->AddEvent(EBattleEvent::EndStoryBattle, {this, &StoryBattleManager::OnStoryBattleEnd});
  if (storyBattleCfg && !Battle->Attackers.empty())
    Apply(storyBattleCfg->StartEffects, *Battle->Attackers.front());
}

void StoryBattleManager::OnStoryBattleStart(std::span<const std::string> arg) {
  if (!IsOpen()) return;
  if (Battle->m_isWebBattle || isLocalOpen) return OnStoryBattleEnd({});
  Battle->Scene->DispatchEvent(EBattleEvent::StartStoryBattle,
                               std::vector<platform::Any>(arg.begin(), arg.end()));
}

void StoryBattleManager::OnStoryBattleEnd(EventArgs) {
  if (!IsOpen()) return;
  if (storyBattleCfg && !Battle->Attackers.empty())
    Apply(storyBattleCfg->EndEffects, LastLivingHeroOrFirst(Battle->Attackers));
  // Stops listening, so a second EndStoryBattle on the scene cannot give the end effects again.
  OnDispose();
}

void StoryBattleManager::OnDispose() {
  Battle->Scene->RemoveEvent(EBattleEvent::EndStoryBattle, {this, &StoryBattleManager::OnStoryBattleEnd});
}

DESCRIBE(StoryBattleManager, BattleObject) {
  READ_ONLY_LOCALS(IsServerOpen);
  PROPERTY(IsOpen, IsOpen);
}

}  // namespace BattleSystem
