// The second set of battle tables: what is stored, registered and exported.
#include <gtest/gtest.h>

#include "battle/altconfig/battle_define.h"
#include "battle/altconfig/bullets.h"
#include "battle/altconfig/control_effects.h"
#include "battle/altconfig/damage_effects.h"
#include "battle/altconfig/exports.h"
#include "battle/altconfig/register.h"
#include "battle/altconfig/skills.h"
#include "battle/altconfig/tables.h"
#include "battle/altconfig/traits.h"
#include "config/sheet_writer.h"
#include "support/hex.h"

using namespace BattleSystemConfig;
using platform::TypeOf;
using TolvekCore::ConfigManager2, TolvekCore::ConfigManagerImpl;

namespace {

std::string Stored(Config& row, std::int64_t id) {
  row.id = id;
  std::string bytes;
  row.Serialize(bytes);
  return Hex(bytes);
}

TEST(AlternateRows, StoredBytes) {
  BattlePointsConfig points;
  points.id = 2;
  BattleConfig battle;
  EXPECT_EQ(Stored(battle, 1), "01 00 00 00 00 00 00 00 00");
  battle.BattlePoints = &points;
  EXPECT_EQ(Stored(battle, 1), "01 00 00 00 00 00 00 00 01 FD 62 0E BB 02 00 00 00 00 00 00 00");

  DamageTypeConfig damage;
  damage.FloatingTip = EFloatingTip::HeartAttack;
  EXPECT_EQ(Stored(damage, 1), "01 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 20");

  CatapultSkillConfig skill;
  EXPECT_EQ(Stored(skill, 1),
            "01 00 00 00 00 00 00 00 01 00 "  // id, an empty text
            "00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 49 40 "  // up to 50 away
            "01 01 00 00 00 FF FF FF FF 05 00 00 00 01 01 00 00 00 FF FF FF FF "  // any enemy
            "01 01 00 00 00 3F 00 00 00 01 01 00 00 00 04 00 00 00 01 01 00 00 00 FF 2F 00 00 "
            "00 00 00 00 00 00 00 00 00 00 00 00 00 00 "
            "04 00 00 00 00 00 00 00 00");  // at random

  IgnoreDefenceEffectConfig effect;
  effect.EffectStatus = {ERoleStatus::HalfParalysis};
  EXPECT_EQ(Stored(effect, 1),
            "01 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 "
            "01 01 00 00 00 00 00 00 00 00 00 10 00 01 00 00 00 00 "  // statuses take 8 bytes
            "00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 01 00 00 00 00 "
            "00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 "
            "00 00 00 FF FF FF FF 00");
}

TEST(AlternateRows, LinksKeepEffectsOfAnyKindAndNothingElse) {
  struct Rows : platform::Links {
    ShareDamageEffectConfig share;
    IgnoreFallThroughEffectConfig steady;
    BattlePointsConfig points;
    platform::Object* Find(std::int32_t, std::int64_t id) override {
      return std::array<platform::Object*, 4>{nullptr, &share, &steady, &points}.at(std::size_t(id));
    }
  } rows;
  BattleSystemConfig::IgnoreFallThroughEffectConfig named[3];
  for (int i = 0; i < 3; ++i) named[i].id = i + 1;
  TransmitEffectConfig row, back;
  row.RelationEffectConfigs = {&named[0], &named[2], &named[1]};
  std::string bytes;
  row.Serialize(bytes);
  platform::Reader in(bytes);
  in.links = &rows;
  back.Deserialize(in);
  ASSERT_EQ(back.RelationEffectConfigs.size(), 3);
  EXPECT_EQ(back.RelationEffectConfigs[0], &rows.share);
  EXPECT_EQ(back.RelationEffectConfigs[1], nullptr);
  EXPECT_EQ(back.RelationEffectConfigs[2], &rows.steady);
}

// Stored links and the sheet map name groups by these keys: a renamed class loses its data.
TEST(AlternateRows, Sheets) {
  const auto registry = platform::Make<ConfigManagerImpl>();
  std::string asked;
  registry->Initialize([&](std::string_view path) { return asked = path, Text(); }, "map", false);
  ConfigBattleConfigRegister sheets;
  sheets.Initialize(*registry, "X");
  const std::map<std::string, std::int32_t> keys = {
      {"BattleSystemConfig.BattleEffectConfig", 1712325931},
      {"BattleSystemConfig.BulletConfig", 284876548},
      {"BattleSystemConfig.BattleSkillConfig", -905515781},
      {"BattleSystemConfig.BattleBehaviorConfig", 1021397804},
      {"BattleSystemConfig.BattleTerrainConfig", -1462626081},
      {"BattleSystemConfig.EffectViewConfig", 257897176},
      {"BattleSystemConfig.TreasureConfig", -522101007},
      {"TolvekCore.ConfigLevelVar", -2017188219},
      {"BattleSystemConfig.BattlePointsConfig", -1156685059},
      {"BattleSystemConfig.BattleConstConfig", -1332624243},
      {"BattleSystemConfig.BattleFetterConfig", 1255771078},
      {"BattleSystemConfig.BattleConfig", 1899407930},
      {"BattleSystemConfig.BattleRoleConfig", 1349790288},
      {"BattleSystemConfig.SoliderArmyConfig", -982726185},
      {"BattleSystemConfig.GolobalEffectConfig", -1928781579},
      {"BattleSystemConfig.BattleTextConfig", 1717979591},
      {"BattleSystemConfig.TalentSystemConfig", -1825242755},
      {"BattleSystemConfig.UpStarSystemConfig", -116512098},
      {"BattleSystemConfig.BattleSoloConfig", 1438379001},
      {"BattleSystemConfig.ArmySkillConfig", 1676202742},
      {"BattleSystemConfig.ArmyRestrainConfig", 2100961767},
      {"BattleSystemConfig.BattleComparerConfig", 1834084551},
      {"BattleSystemConfig.TimeBombConfig", 765740881},
      {"BattleSystemConfig.BattleSupportConfig", 588982777},
      {"BattleSystemConfig.BattleSetFirstTargetConfig", 1460369337},
      {"BattleSystemConfig.BattleGlobleConfig", 1510230155},
      {"BattleSystemConfig.BattleImpactPropertyConfig", 1923859797},
      {"BattleSystemConfig.MountSkillConfig", -807809222},
      {"BattleSystemConfig.PreconditionsConfig", 89952413},
      {"BattleSystemConfig.DamageTypeConfig", 1595512843},
      {"BattleSystemConfig.WeaponSkillConfig", -867863273},
  };
  for (const auto& [group, key] : keys) EXPECT_EQ(sheets.Groups[group], key) << group;
  registry->GetSheetRow<DamageEffectConfig>(1);
  EXPECT_EQ(asked, "ByteConfigX/Effects/DamageEffectConfigX");
  registry->GetSheetRow<TrackBulletConfig>(1);
  EXPECT_EQ(asked, "ByteConfigX/Bullets/TrackBulletConfigX");

  const auto groups = sheets.Groups;
  EXPECT_THROW(sheets.Initialize(*registry, "Y"), std::invalid_argument) << "each table once";
  EXPECT_EQ(sheets.Groups, groups);
}

TEST(AlternateRows, ExportLines) {
  const auto line = [](auto& row, std::int64_t id, auto write) {
    row.id = id;
    std::string text;
    return write(text, row) ? text : "none";
  };
  EffectViewConfig view;
  view.id = 5;
  view.SpecialEffectType = ESpecialEffectType::Fly;
  EXPECT_EQ(line(view, 5, WriteBaseLuaLine), "5\t \t2\t \t \t \t \t \t \t \t1") << "enumerations as numbers";
  EXPECT_EQ(line(view, 5, WriteLuaLine), "none");

  ChargeEffectConfig charge;
  charge.describe = "charge";
  charge.SuccessEffectPath = charge.EndEffect = &view;
  EXPECT_EQ(line(charge, 7, WriteLuaLine), "7\t \t \t5\t ");
  EXPECT_EQ(line(charge, 7, WriteBaseLuaLine), "7\tcharge\t \t \t \t5\t \t \t ");

  IgnoreFallThroughEffectConfig effects[3];
  for (int i = 0; i < 3; ++i) effects[i].id = 11 + i;
  GolobalEffectConfig all;
  all.GlobalEffects = {{&effects[0], &effects[1]}, {&effects[2]}};
  EXPECT_EQ(line(all, 0, WriteBaseLuaLine), " \t \t \t11+12+13\t \t ");

  ShareDamageEffectConfig share;
  EXPECT_EQ(line(share, 1, WriteLuaLine), "none");
  EXPECT_EQ(line(share, 1, WriteBaseLuaLine), "1\t \t \t \t \t \t \t \t ");

  std::string cells;
  LuaStringWriter::Write(cells, ERoleStatus::Stun);
  LuaStringWriter::Write(cells, Array<ESkillType>{ESkillType::Attack, ESkillType::OpenSkill});
  EXPECT_EQ(cells, "256\t0+2");
}

TEST(AlternateRows, ClassesThatToolsExport) {
  const auto told = [](const platform::Type& type) -> std::string {
    if (const auto searched = FindAutoAnalysisClass(type)) return "searched " + searched->FilePath;
    const auto exported = FindToLuaConfigClass(type);
    if (!exported) return "none";
    return exported->FilePath + (exported->BaseType ? " on " + std::string(exported->BaseType->Name()) : "") +
           (exported->Export ? " exported" : "");
  };
  const std::string root = "../BattleSystemConfig/Config/";
  const struct {
    const char* type;
    std::string told;
  } cases[] = {
      {"DamageEffectConfig", root + "Effects/DamageEffectConfig.CS on BattleEffectConfig exported"},
      {"HealEffectConfig", root + "Effects/HealEffectConfig.CS on BattleEffectConfig"},
      {"BattleSystemConfig::BattleEffectConfig",
       root + "Effects/BattleEffectConfig.CS on BattleEffectConfig exported"},
      {"AggroSkillConfig", root + "Skills/AggroSkillConfig.CS on EffectSkillConfig"},
      {"BattleSystemConfig::TreasureConfig", root + "TreasureConfig.CS exported"},
      {"BattleSystemConfig::WeaponSkillConfig", root + "WeaponSkillConfig.CS on WeaponSkillConfig exported"},
      {"StatisticsTimesRefreshEffectConfig",
       "searched " + root + "Effects/StatisticsTimesRefreshEffectConfig.cs"},
      {"ShareDamageEffectConfig", "none"},
      {"TrackBulletConfig", "none"},
      {"BattleSystemConfig::BattleConstConfig", "none"},
  };
  for (const auto& c : cases) {
    const platform::Type* type = platform::Type::Find(c.type);
    ASSERT_TRUE(type) << c.type;
    EXPECT_EQ(told(*type), c.told);
  }
}

TEST(BattleMenuDefine, NamesForNumbers) {
  EXPECT_EQ(BattleMenuDefine::GetRoleStatusName(256), "Stun");
  EXPECT_EQ(BattleMenuDefine::GetRoleStatusName(3), "3") << "several bits have no name";
  EXPECT_EQ(BattleMenuDefine::GetRoleStatusName(-1), "18446744073709551615");
  EXPECT_EQ(BattleMenuDefine::GetEffectTypeName(2048), "OpenContrl");
  EXPECT_EQ(BattleMenuDefine::GetEffectTypeName(-1), "-1");

  DamageTypeConfig fire;
  fire.id = 3;
  fire.name = "Fire";
  const std::string sheet = TolvekCore::WriteSheet({&fire});
  const std::int32_t group = TolvekCore::kGroupKey<DamageTypeConfig>;
  const std::string map = TolvekCore::WriteSheetMap({{group, {{3, group}}}});
  ConfigManager2::Initialize([&](std::string_view path) { return Text(path == "map" ? map : sheet); }, "map",
                             false);
  ConfigManager2::RegisterSheetConfig<DamageTypeConfig>("DamageTypeConfig", false, "types");
  EXPECT_EQ(BattleMenuDefine::GetDamageTypesName(3), std::vector<Text>{"Fire"});
  EXPECT_EQ(BattleMenuDefine::GetDamageTypesName(4), std::vector<Text>());
  ConfigManager2::Reset();
}

}  // namespace
