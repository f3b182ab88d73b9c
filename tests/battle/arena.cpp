#include "battle/arena.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>

#include "base/temporary_folder.h"
#include "battle/config/register.h"
#include "config/game_rows.h"
#include "config/text_sheets.h"

using namespace BattleSystem;
using platform::Make, platform::Shared;
using TolvekCore::ConfigManagerImpl;

namespace {

std::string Points(int side) {
  std::string waves;
  for (int wave = 0; wave < 3; ++wave) {
    waves += wave ? ", [" : "[";
    for (int place = 0; place < 25; ++place) {
      const int x = wave * 40 + side * (5 + place / 5 * 3), y = place % 5 * 3;
      waves += (place ? ", [" : "[") + std::to_string(x) + ", " + std::to_string(y) + "]";
    }
    waves += "]";
  }
  return "[" + waves + "]";
}

Arena::Rows UsualRows() {
  return {
      {"BattleConstConfig",
       R"({"id": 1, "R1": [1, 1], "C2": 60, "C3": 20, "C4": 30, "C8": 0.5, "C9": 0.5, "C11": 1.5})"},
      {"BattleConfig", R"({"id": 1, "BattlePoints": 1})"},
      {"BattlePointsConfig",
       R"({"id": 1, "AtkPoints": )" + Points(-1) + R"(, "DefPoints": )" + Points(1) + "}"},
      {"BattleTimeConfig", R"({"id": 1, "Time": 180})"},
      {"BattleRoleConfig", R"({"id": 1, "Name": "post", "MoveSpeed": 0})"},
      {"BattleRoleConfig", R"({"id": 2, "Name": "fighter", "AttackMaxRange": 2})"},
      {"BattleRoleConfig", R"({"id": 3, "Name": "pet", "ChiefType": "Pet"})"},
      {"BattleRoleConfig", R"({"id": 4, "Name": "boss", "ChiefType": "Boss", "BossAttacks": [1]})"},
      {"BattleRoleConfig", R"({"id": 5, "Name": "wall", "ChiefType": "Wall"})"},
      {"BattleBehaviorConfig", R"({"id": 1, "Duration": 1, "Cd": 0, "times": [0.3], "battleSkills": [1]})"},
      {"BattleBehaviorConfig", R"({"id": 2, "Duration": 1, "Cd": 0, "times": [0.3], "battleSkills": [1]})"},
      {"AggroSkillConfig", R"({"id": 1, "Effects": [1]})"},
      {"DamageEffectConfig", R"({"id": 1, "ExFactor": 1})"},
  };
}

void WriteTables(const std::filesystem::path& folder, const Arena::Rows& own) {
  std::map<std::string, std::map<std::int64_t, std::string>> tables;
  for (const Arena::Rows& rows : {UsualRows(), own})
    for (const auto& [table, row] : rows)
      tables[table][std::stoll(row.substr(row.find("\"id\":") + 5))] = row;
  std::filesystem::create_directories(folder);
  for (const auto& [table, rows] : tables) {
    std::string text;
    for (const auto& [id, row] : rows) text += (text.empty() ? "[" : ",\n") + row;
    std::ofstream(folder / (table + ".json")) << text << "]";
  }
}

Shared<ConfigManagerImpl> RegistryOf(const Arena::Rows& rows, bool isGames) {
  const auto registry = isGames ? TolvekCore::ConfigManager2::Impl : Make<ConfigManagerImpl>();
  const auto assets = std::make_shared<std::map<std::string, std::string>>();
  registry->Initialize([assets](std::string_view path) { return Text(assets->at(std::string(path))); }, "map",
                       false);
  if (isGames) GameConfigRegister().Initialize(*registry, "");
  ConfigBattleConfigRegister().Initialize(*registry, "");

  const TemporaryFolder folder;
  WriteTables(folder.Path(), rows);
  *assets = PackTextSheets(*registry, folder.Path(), "map");
  return registry;
}

template <class Record>
Record& Enlist(FightRoleList& side, int sid, int place, int camp) {
  const auto record = Make<Record>();
  record->Sid = sid;
  record->Uid = std::ssize(side) + 1;
  record->Level = record->Stage = 1;
  record->PositionIndex = place;
  record->Camp = camp;
  record->SoldierType = int(EArmsType::Hero);
  record->Hp = record->MaxHp = Fixed(1000);
  record->Attack = Fixed(100);
  record->Hit = Fixed(2);
  record->Tenacity = Fixed(1);
  if (sid == Arena::kFighter) record->NormalAtk = Arena::Skill(Arena::kStrike);
  side.push_back(record);
  return *record;
}

}  // namespace

Arena::Arena(const Rows& rows, bool inGamesRegistry)
    : registry(RegistryOf(rows, inGamesRegistry)), data(Make<BattleData>()) {
  data->RandomSeed = data->BattleId = data->FightType = 1;
  data->DefenseRoles.emplace_back();
}

FightRoleData& Arena::Attacker(int sid, int place) {
  return Enlist<FightRoleData>(data->AttackRoles, sid, place, 0);
}

FightRoleData& Arena::Defender(int sid, int place, int wave) {
  if (wave >= std::ssize(data->DefenseRoles)) data->DefenseRoles.resize(wave + 1);
  return Enlist<FightRoleData>(data->DefenseRoles[wave], sid, place, 1);
}

OrdnanceData& Arena::Pet(int camp, int place) {
  auto& pet = Enlist<OrdnanceData>(camp == 0 ? data->AttackRoles : data->DefenseRoles[0], kPet, place, camp);
  pet.attackID = kStrike;
  return pet;
}

Shared<SkillInfo> Arena::Skill(std::int64_t id, int level) { return Make<SkillInfo>(id, level); }

ZRBattle& Arena::Build() {
  if (battle) return *battle;
  if (data->AttackRoles.empty()) Attacker();
  if (data->DefenseRoles[0].empty()) Defender();
  battle = BattleAPI::Create(*registry, *Make<BattleScene>(), *data);
  return *battle;
}

ZRBattle& Arena::Start() {
  if (!Build().IsStart) battle->Start();
  return *battle;
}

void Arena::Step(int frames) {
  Start();
  while (frames-- > 0) battle->Update(BattleDefine::FRAME_DELTA);
}

Effect* Arena::Give(BattleRole& target, std::int64_t effectId, BattleRole& caster, int level) {
  return target.SpawnEffect(&Row<BattleEffectConfig>(effectId), {level, 1, kEmpty}, caster);
}
