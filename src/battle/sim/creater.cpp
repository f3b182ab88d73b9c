#include "battle/sim/creater.h"

#include <map>
#include <unordered_map>

#include "battle/config/bullets.h"
#include "battle/config/skills.h"
#include "battle/effects/effect.h"
#include "battle/sim/external_actions.h"
#include "battle/sim/minds/behavior.h"
#include "battle/sim/skills/bullet.h"
#include "battle/sim/skills/skill.h"
#include "battle/sim/zr_battle.h"
#include "core/log.h"

namespace BattleSystem {
namespace {

using TolvekCore::Log;
using Factory = BattleCreater::BattleCreaterFactory;

// Keyed by address: only searched, never walked. Kinds register before main, in any order.
template <class Base>
auto& KindsOf() {
  static std::unordered_map<const std::type_info*, Factory::Maker<Base>> kinds;
  return kinds;
}
auto& BehaviorKinds() {
  static std::map<EBattleBehaviorType, Factory::Maker<BattleBehavior>> kinds;
  return kinds;
}

template <class Base>
Factory::Maker<Base> MakerOf(const Config* row, const std::type_info* otherwise = nullptr) {
  if (!row) {
    Log::Error("a row is missing: no ", platform::TypeOf<Base>().Name(), " is made");
    return nullptr;
  }
  const auto& kinds = KindsOf<Base>();
  if (const auto kind = kinds.find(&typeid(*row)); kind != kinds.end()) return kind->second;
  if (const auto kind = kinds.find(otherwise); kind != kinds.end()) return kind->second;
  const platform::Type* type = platform::FindType(*row);
  Log::Error(TolvekCore::Replace(type ? type->FullName() : typeid(*row).name(), "::", "."), "未注册");
  return nullptr;
}

template <class Base, class Row>
Base* Build(Factory::Maker<Base> make, const Row* row, const LevelVaryingExtension& ex, ZRBattle& battle) {
  if (!make) return nullptr;
  Base* made = make(battle.Scene->region, battle);
  made->SetData(*row, ex, battle);
  return made;
}

Factory::Maker<BattleBehavior> MakerOf(EBattleBehaviorType type) {
  const auto kind = BehaviorKinds().find(type);
  return kind == BehaviorKinds().end() ? Factory::Make<BattleBehavior, BattleBehavior> : kind->second;
}

}  // namespace

bool Factory::Enter(const std::type_info& row, Maker<Effect> make) { return KindsOf<Effect>()[&row] = make; }
bool Factory::Enter(const std::type_info& row, Maker<BattleSkill> make) {
  return KindsOf<BattleSkill>()[&row] = make;
}
bool Factory::Enter(const std::type_info& row, Maker<Bullet> make) { return KindsOf<Bullet>()[&row] = make; }
bool Factory::Enter(EBattleBehaviorType type, Maker<BattleBehavior> make) {
  return BehaviorKinds()[type] = make;
}

ZRBattle& BattleCreater::Game() {
  if (!game_) game_ = &dynamic_cast<ZRBattle&>(battle);
  return *game_;
}

Effect* BattleCreater::CreateEffect(const BattleEffectConfig* battleEffectConfig,
                                    const LevelVaryingExtension& ex) {
  return Build(MakerOf<Effect>(battleEffectConfig), battleEffectConfig, ex, Game());
}

BattleSkill* BattleCreater::CreateSkill(const BattleSkillConfig* battleSkillConfig,
                                        const LevelVaryingExtension& ex) {
  return Build(MakerOf<BattleSkill>(battleSkillConfig), battleSkillConfig, ex, Game());
}

Bullet* BattleCreater::CreateBullet(const BulletConfig* bulletConfig, const LevelVaryingExtension& ex) {
  return Build(MakerOf<Bullet>(bulletConfig, &typeid(TrackBulletConfig)), bulletConfig, ex, Game());
}

BattleBehavior* BattleCreater::CreateBattleBehavior(EBattleBehaviorType behaviorType,
                                                    const BattleBehaviorConfig* config,
                                                    const LevelVaryingExtension& ex) {
  if (!config) throw std::invalid_argument("a row is missing: no behaviour is made");
  return Build(MakerOf(behaviorType), config, ex, Game());
}

BattleBehavior* BattleCreater::CreateBattleBehavior(EBattleBehaviorType behaviorType,
                                                    const BattleBehavior& model) {
  BattleBehavior* behavior = MakerOf(behaviorType)(region_, Game());
  behavior->Clone(model, Game());
  return behavior;
}

platform::Shared<BattleExternalAction> BattleCreater::CreateAction(std::string_view action) {
  if (action == "AutoCooperationSkillExternalAction")
    return platform::Make<AutoCooperationSkillExternalAction>();
  if (action == "AutoFightExternalAction") return platform::Make<AutoFightExternalAction>();
  if (action == "CastSkillExternalAction") return platform::Make<CastSkillExternalAction>();
  Log::Error(action, "行为未添加创建");
  return nullptr;
}

}  // namespace BattleSystem
