#include "battle/sim/battle_api.h"

#include "base/methods.h"
#include "battle/config/skills.h"
#include "battle/data/text_battle.h"
#include "battle/data/view_extra.h"
#include "battle/sim/records/synchronous_tool.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/story.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/units/cooperation.h"

namespace BattleSystem {
namespace {

using TolvekCore::ConfigManagerImpl;
constexpr std::int32_t kAttackers = BattleDefine::MY_CAMP, kDefenders = BattleDefine::ENEMY_CAMP;

ZRBattle& CreateField(ConfigManagerImpl& registry, BattleScene& scene, const BattleData& data,
                      const BattlePointsConfig& points) {
  ZRBattle::Points atkTargets, defTargets;
  for (int wave = 0; wave < std::ssize(data.DefenseRoles); ++wave) {
    atkTargets.push_back(points.GetAtkPointCenter(wave));
    defTargets.push_back(points.GetDefPointCenter(wave));
  }
  std::vector<ZRBattle::Points> readyPoints(points.AtkPoints.size());
  for (int wave = 0; wave < points.AtkPoints.size(); ++wave)
    for (int place = 0; place < points.AtkPoints[wave].size(); ++place)
      readyPoints[wave].push_back(points.GetPoint(kAttackers, wave, place));
  scene.SceneId = data.BattleId;
  return *scene.region.New<ZRBattle>(registry, scene, std::move(atkTargets), std::move(defTargets),
                                     std::move(readyPoints));
}

void SetRules(ZRBattle& battle, const BattleData& data) {
  battle.BattleType = EBattleType(data.FightType);
  battle.Random.setSeed(data.RandomSeed);
  battle.IsCanManual = data.IsCanManual;
  battle.AutoFight = battle.CooperationIsAuto = !data.IsCanManual;
  battle.powerComparer = true;
  if (const auto* time = battle.ConfigManagerImpl->GetConfigFromDic<BattleTimeConfig>(data.FightType))
    battle.BattleTimeLimit = time->Time;
}

QNVector2d PlaceOf(const FightRoleData& unit, const BattlePointsConfig& points, std::int32_t side,
                   std::int32_t wave) {
  const int places = (side == kAttackers ? points.AtkPoints : points.DefPoints)[wave].size();
  if (unit.PositionIndex < 0 || unit.PositionIndex >= places) {
    throw std::out_of_range("the field has no place " + std::to_string(std::int64_t(unit.PositionIndex) + 1) +
                            " in wave " + std::to_string(wave) + " for unit " + std::to_string(unit.Sid));
  }
  return points.GetPoint(side, wave, unit.PositionIndex);
}

void CreateTeam(ZRBattle& battle, const FightRoleList& team, const BattlePointsConfig& points,
                std::int32_t side, std::int32_t wave) {
  for (const platform::Shared<FightRoleData>& record : team) {
    const auto& config = Required<BattleRoleConfig>(*battle.ConfigManagerImpl, record->Sid);
    BattleChief* chief = BattleAPI::CreateChief(config, battle, wave);
    if (!chief) continue;
    const auto offset = battle.BattleType == EBattleType::SLG
                            ? BattleUtils::GetSLGCheifOffsetByLevel(config, record->Level)
                            : BattleUtils::GetChiefOffsetByLevel(config, record->Level);
    chief->ImportData(*record, PlaceOf(*record, points, side, wave), offset);
    chief->DoInit();
    chief->Data->PlayerInfo = {record->Camp, record->FightName, record->FightLv, record->FightPower};
    side == kAttackers ? battle.AddAttack(*chief) : battle.AddDefenser(wave, *chief);
  }
}

// The casters of every wave take their numbers from the chiefs of the first wave.
void CreateCasters(ZRBattle& battle, const SkillInfoList& skills, std::int32_t camp,
                   ZRBattle::Casters& casters) {
  for (const platform::Shared<SkillInfo>& skill : skills) {
    const auto& config = Required<CooperationSkillConfig>(*battle.ConfigManagerImpl, skill->SkillId);
    auto* caster = battle.New<BattleCooperationSkillCaster>(battle, config, skill->Level, camp, 0);
    caster->DoInit();
    casters.push_back(caster);
  }
}

void CreateUnits(ZRBattle& battle, const BattleData& data, const BattlePointsConfig& points) {
  CreateTeam(battle, data.AttackRoles, points, kAttackers, 0);
  for (int wave = 0; wave < std::ssize(data.DefenseRoles); ++wave)
    CreateTeam(battle, data.DefenseRoles[wave], points, kDefenders, wave);
  CreateCasters(battle, data.AtkCooperationSkills, kAttackers, battle.AtkCooperationSkillCaster);
  for (const SkillInfoList& wave : data.DefCooperationSkills)
    CreateCasters(battle, wave, kDefenders, battle.DefCooperationSkillCaster.emplace_back());
  if (battle.BossDefenser) battle.BossDefenser->CreateSummonHero();
  for (BattleSummonHero* summon : battle.SummonHeros) summon->SetEnable(false);
}

void AddListeners(ZRBattle& battle, const BattleData& data) {
  battle.StoryManager->IsServerOpen = data.IsStoryBattle;
  battle.StoryManager->Init();
  battle.BattleRecordListener = battle.New<BattleSynchronousTool>(battle);
  for (BattleHero* hero : battle.HeroAttackers) hero->InitAddEvent();
  for (const List<BattleHero*>& wave : battle.HeroDefensers)
    for (BattleHero* hero : wave) hero->InitAddEvent();
}

}  // namespace

Held<ZRBattle> BattleAPI::Create(ConfigManagerImpl& configManagerImpl, BattleScene& scene, BattleData& data,
                                 bool isWeb, bool isEditor) {
  data.Validate();
  const BattlePointsConfig* points = Required<BattleConfig>(configManagerImpl, data.BattleId).BattlePoints;
  if (!points) throw std::runtime_error("battle " + std::to_string(data.BattleId) + " has no points");

  ZRBattle& battle = CreateField(configManagerImpl, scene, data, *points);
  battle.m_isWebBattle = isWeb;
  if (!isWeb) {
    battle.ExtraFunctions.push_back(battle.New<ViewExtraManager>(battle));
    battle.ExtraFunctions.push_back(battle.New<TextBattle::TextBattleManager>(battle));
  }
  SetRules(battle, data);
  if (isEditor) battle.AddEditorBattleRecorder();
  try {
    CreateUnits(battle, data, *points);
    AddListeners(battle, data);
    for (IExtraFunction* consumer : battle.ExtraFunctions) IntroduceRoles(battle, *consumer);
  } catch (...) {
    battle.IsEnd = true;  // the caller's scene still leads to it: half a battle must never start
    throw;
  }
  return &battle;
}

void BattleAPI::IntroduceRoles(const ZRBattle& battle, IExtraFunction& consumer) {
  for (BattleRole* chief : battle.Scene->AllChiefs) consumer.RecordRoleData(*chief);
  for (BattleRole* caster : battle.AtkCooperationSkillCaster) consumer.RecordRoleData(*caster);
  for (const ZRBattle::Casters& wave : battle.DefCooperationSkillCaster)
    for (BattleRole* caster : wave) consumer.RecordRoleData(*caster);
}

BattleChief* BattleAPI::CreateChief(const BattleRoleConfig& config, ZRBattle& battle,
                                    std::int32_t battleIndex) {
  switch (config.ChiefType) {
    case EChiefType::Wall:
      return nullptr;
    case EChiefType::Boss:
      return battle.New<BattleBoss>(battle, battleIndex);
    case EChiefType::Pet:
      return battle.New<BattlePet>(battle, battleIndex);
    default:
      return battle.New<BattleHero>(battle, battleIndex);
  }
}

DESCRIBE(BattleAPI) {
  METHOD("Create", [](ConfigManagerImpl& registry, BattleScene& scene, BattleData& data, bool isWeb,
                      bool isEditor) {
    return BattleAPI::Create(registry, scene, data, isWeb, isEditor).Get();  // the script holds the scene
  });
}

}  // namespace BattleSystem
