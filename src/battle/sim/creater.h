// Turns rows into the live objects of one battle. It knows no kind itself: each kind enters the table with
// one line at the end of its own source.
//   BATTLE_EFFECT(ThornsEffect, ThornsEffectConfig);
//   BATTLE_SKILL(CircleSkill, CircleSkillConfig);
//   BATTLE_BULLET(ChainBullet, ChainBulletConfig);
//   BATTLE_BEHAVIOR(AttackBehavior, Attack);
// Bullets are constructed with the battle, the others with nothing; then each gets SetData(row, ex, battle).
#pragma once

#include <string_view>
#include <typeinfo>

#include "battle/sim/define.h"

namespace BattleSystem {

class BattleExternalAction;

class BattleCreater {
 public:
  BattleCreater(Battle& battle, Region& region) : battle(battle), region_(region) {}

  // A missing row, or one whose class has no kind, is logged and gives null; only a bullet's row without a
  // kind gives a TrackBullet. A new effect has its id, and still needs Init and a unit to be added to.
  Effect* CreateEffect(const BattleEffectConfig* battleEffectConfig, const LevelVaryingExtension& ex);
  BattleSkill* CreateSkill(const BattleSkillConfig* battleSkillConfig, const LevelVaryingExtension& ex);
  Bullet* CreateBullet(const BulletConfig* bulletConfig, const LevelVaryingExtension& ex);
  static platform::Shared<BattleExternalAction> CreateAction(
      std::string_view action);  // by the name of its class

  // Makes a T, whatever the row's kind.
  template <class T>
  T* CreateEffect(const BattleEffectConfig& row, const LevelVaryingExtension& ex) {
    T* effect = region_.New<T>();
    effect->SetData(row, ex, Game());
    return effect;
  }

  // Never null; a missing or unsound row throws.
  BattleBehavior* CreateBattleBehavior(EBattleBehaviorType behaviorType, const BattleBehaviorConfig* config,
                                       const LevelVaryingExtension& ex);
  BattleBehavior* CreateBattleBehavior(EBattleBehaviorType behaviorType, const BattleBehavior& model);

  // Where the four macros register kinds.
  struct BattleCreaterFactory {
    template <class Base>
    using Maker = Base* (*)(Region& region, ZRBattle& battle);
    static bool Enter(const std::type_info& row, Maker<Effect> make);
    static bool Enter(const std::type_info& row, Maker<BattleSkill> make);
    static bool Enter(const std::type_info& row, Maker<Bullet> make);
    static bool Enter(EBattleBehaviorType type, Maker<BattleBehavior> make);

    template <class Base, class Kind>
    static Base* Make(Region& region, ZRBattle& battle) {
      if constexpr (std::is_same_v<Base, Bullet>) {
        return region.New<Kind>(battle);
      } else if constexpr (std::is_same_v<Base, Effect>) {
        Kind* effect = region.New<Kind>();
        effect->onlyAges_ = std::is_same_v<decltype(&Kind::OnEffectUpdate), decltype(&Base::OnEffectUpdate)>;
        return effect;
      } else {
        return region.New<Kind>();
      }
    }
  };

 private:
  ZRBattle& Game();  // throws when the battle is no ZRBattle

  Battle& battle;
  Region& region_;
  ZRBattle* game_ = nullptr;
};

}  // namespace BattleSystem

#define BATTLE_EFFECT(Kind, Row) BATTLE_KIND(Effect, Kind, typeid(Row))
#define BATTLE_SKILL(Kind, Row) BATTLE_KIND(BattleSkill, Kind, typeid(Row))
#define BATTLE_BULLET(Kind, Row) BATTLE_KIND(Bullet, Kind, typeid(Row))
#define BATTLE_BEHAVIOR(Kind, type) \
  BATTLE_KIND(BattleBehavior, Kind, ::BattleSystem::EBattleBehaviorType::type)
#define BATTLE_KIND(Base, Kind, key)                                \
  [[maybe_unused]] static const bool PX_CAT(entered, __COUNTER__) = \
      ::BattleSystem::BattleCreater::BattleCreaterFactory::Enter(   \
          key, &::BattleSystem::BattleCreater::BattleCreaterFactory::Make<::BattleSystem::Base, Kind>)
