#include <gtest/gtest.h>

#include <cmath>

#include "base/error_of.h"
#include "base/json.h"
#include "battle/config/bullets.h"
#include "battle/config/config_utils.h"
#include "battle/config/damage_effects.h"
#include "battle/config/life_effects.h"
#include "battle/config/register.h"
#include "battle/config/status_effects.h"
#include "battle/config/tables.h"
#include "config/sheet_writer.h"
#include "support/caught_game_log.h"
#include "support/hex.h"

using namespace BattleSystem;
using platform::Any;
using TolvekCore::ConfigManager2, TolvekCore::ConfigManagerImpl;

namespace {

std::string Stored(const Config& row) {
  std::string bytes;
  row.Serialize(bytes);
  return Hex(bytes);
}

TEST(BattleRows, StoredBytes) {
  InvincibleEffectConfig effect;
  effect.id = 7;
  effect.Duration = ConstantVarNumber(5);
  effect.EffectStatus = {ERoleStatus::Stun};
  EXPECT_EQ(Stored(effect),
            "07 00 00 00 00 00 00 00 00 01 FF FF FF FF 00 00 00 00 00 00 14 40 00 "
            "00 00 00 00 00 00 00 00 00 00 00 00 01 00 00 00 00 01 01 00 00 00 00 01 00 00 01 00 00 00 00");
  RolePropRestrainConfig bounds;
  bounds.id = 5;
  bounds.Property = ERoleProperty::MaxHp;
  bounds.Min = 0;
  bounds.Max = 100;
  EXPECT_EQ(Stored(bounds),
            "05 00 00 00 00 00 00 00 02 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 59 40");
  BattleTimeConfig time;
  time.id = 3;
  time.Time = 300;
  EXPECT_EQ(Stored(time), "03 00 00 00 00 00 00 00 00 2C 01 00 00");

  EdgeColorConfig color;
  color.HexColor = "ff0000";
  EXPECT_EQ(Stored(color), Stored(ResurrectEffectConfig())) << "its own fields aren't stored";
}

// Stored links and the sheet map name groups by these keys: a renamed class loses its data.
TEST(BattleRows, Sheets) {
  const auto registry = platform::Make<ConfigManagerImpl>();
  std::string asked;
  registry->Initialize([&](std::string_view path) { return asked = path, Text(); }, "map", false);
  ConfigBattleConfigRegister sheets;
  sheets.Initialize(*registry, "X");
  const std::map<std::string, std::int32_t> keys = {
      {"BattleEffectConfig", 1712325931},
      {"BulletConfig", 284876548},
      {"BattleSkillConfig", -905515781},
      {"BattlePointsConfig", -1156685059},
      {"BattleConfig", 1899407930},
      {"BattleTimeConfig", 659398503},
      {"BattleComparerConfig", 1834084551},
      {"BattleRoleConfig", 1349790288},
      {"BattleBehaviorConfig", 1021397804},
      {"BattleConstConfig", -1332624243},
      {"TolvekCore.ConfigLevelVar", -2017188219},
      {"TargetsSelectionConfig", 2038548140},
      {"RolePropRestrainConfig", 98212931},
      {"CooperationSkillConfig", -390594664},
  };
  for (const auto& [group, key] : keys) EXPECT_EQ(sheets.Groups[group], key) << group;
  registry->GetSheetRow<DamageEffectConfig>(1);
  EXPECT_EQ(asked, "ByteConfigX/Effects/DamageEffectConfigX");
  EXPECT_THROW(sheets.Initialize(*registry, "X"), std::invalid_argument) << "each table once";
}

TEST(BattleRows, NameTheirEffect) {
  EXPECT_EQ(DamageEffectConfig().GetEffectType(), "BattleSystem::DamageEffect");
  EXPECT_EQ(FixSpeedBuffConfig().GetEffectType(), "BattleSystem::FixSpeedBuff");
  EXPECT_EQ(EdgeColorConfig().GetEffectType(), "BattleSystem::EdgeColorEffect");
  EXPECT_EQ(ShadowBulletConfig().GetEffectType(), "BattleSystem::ShadowBullet");
}

TEST(BattleRows, ALinkToAnotherClassIsAbsent) {
  struct OneRow : platform::Links {
    Config* row = nullptr;
    platform::Object* Find(std::int32_t, std::int64_t) override { return row; }
  } links;
  BattlePointsConfig points;
  BattleTimeConfig time;
  const std::string bytes = FromHex("01 00 00 00 00 00 00 00 01 FD 62 0E BB 02 00 00 00 00 00 00 00");
  for (Config* row : std::initializer_list<Config*>{&points, &time}) {
    links.row = row;
    platform::Reader in(bytes);
    in.links = &links;
    BattleConfig battle;
    battle.Deserialize(in);
    EXPECT_EQ(battle.BattlePoints, row == &points ? &points : nullptr);
  }
}

TEST(BattlePoints, PlacesAndCenters) {
  BattlePointsConfig row;
  row.AtkPoints = {{{0, 0}, {10, 0}, {10, 2}}, {}, Array<Array<float>>()};
  row.DefPoints = {Array<Array<float>>()};
  row.AtkPoints[2].Resize(30);
  for (int i = 0; i < 30; ++i) row.AtkPoints[2][i] = {float(i), 0.5f};
  row.DefPoints[0] = {{0.1f, -4}};

  EXPECT_EQ(row.GetPoint(0, 0, 2).y, 2);
  EXPECT_EQ(row.GetPoint(1, 0, 0).x, double(0.1f));
  EXPECT_EQ(row.GetPoint(-1, 0, 0).x, double(0.1f)) << "whoever isn't camp 0 defends";
  EXPECT_EQ(row.GetAtkPointCenter(0).x, 5);
  EXPECT_EQ(row.GetAtkPointCenter(0).y, 1) << "of the box, not the mean";
  EXPECT_TRUE(std::isnan(row.GetAtkPointCenter(1).x));
  EXPECT_EQ(row.GetAtkPointCenter(2).x, 12) << "of the first 25";

  constexpr const char* kNoWave = "The battle points do not exist!";
  EXPECT_EQ(ErrorOf([&] { row.GetPoint(0, 3, 0); }), kNoWave);
  EXPECT_EQ(ErrorOf([&] { row.GetDefPointCenter(1); }), kNoWave);
  EXPECT_THROW(row.GetPoint(0, 0, 3), std::out_of_range);
  EXPECT_THROW(row.GetPoint(0, -1, 0), std::out_of_range);
}

// Parses `cell` as a T and returns that as JSON.
template <class T>
std::string Parsed(std::string_view cell) {
  const Any value = ConfigUtils::ParseConfigField(cell, platform::TypeOf<T>());
  std::string json = "none";
  if (value) WriteJson(json = "", *value.GetType(), value.Address(), platform::JsonEnums::Names);
  return json;
}

TEST(ConfigUtils, Cells) {
  EXPECT_EQ(Parsed<std::int32_t>("_3"), "-3");
  EXPECT_EQ(Parsed<double>("_1.5"), "-1.5");
  EXPECT_EQ(Parsed<std::uint8_t>("_3"), "none");
  EXPECT_EQ(Parsed<bool>("TRUE") + Parsed<bool>("1") + Parsed<bool>("yes"), "truetruefalse");
  EXPECT_EQ(Parsed<Array<std::int32_t>>(""), "[]");
  EXPECT_EQ(Parsed<Array<std::int32_t>>("1+x"), "none");
  EXPECT_EQ(Parsed<Array<Array<std::int32_t>>>("1+2|3"), "[[1,2],[3]]");
  EXPECT_EQ(Parsed<Array<Array<Array<std::int32_t>>>>("1+2|3&4"), "[[[1,2],[3]],[[4]]]");
  EXPECT_EQ(Parsed<std::vector<std::int32_t>>("1+2"), "[1,2]");
  EXPECT_EQ(Parsed<platform::Text>(""), "\"\"");
  EXPECT_EQ(Parsed<EArmsType>(""), "\"None\"");
  EXPECT_EQ(Parsed<Array<EArmsType>>("Hero+Soldier_2"), "[\"Hero\",\"Soldier_2\"]");
  EXPECT_ANY_THROW(Parsed<EArmsType>("Cook"));
}

TEST(ConfigUtils, RowsByNameAndId) {
  CaughtGameLog errors;
  BattlePointsConfig points;
  points.id = 12;
  BattleConfig first;
  first.id = 1;
  const std::int32_t group = TolvekCore::kGroupKey<BattlePointsConfig>,
                     battles = TolvekCore::kGroupKey<BattleConfig>;
  const std::map<std::string, std::string, std::less<>> files{
      {"map", TolvekCore::WriteSheetMap({{group, {{12, group}}}, {battles, {{1, battles}}}})},
      {"points", TolvekCore::WriteSheet({&points})},
      {"battles", TolvekCore::WriteSheet({&first})}};
  ConfigManager2::Initialize([&](std::string_view path) { return platform::Text(files.find(path)->second); },
                             "map", false);
  ConfigManager2::RegisterSheetConfig<BattlePointsConfig>("BattlePointsConfig", false, "points");
  ConfigManager2::RegisterSheetConfig<BattleConfig>("BattleConfig", false, "battles");

  auto& battle = const_cast<BattleConfig&>(*ConfigManager2::GetConfigFromDic<BattleConfig>(1));
  const platform::Type& link = platform::TypeOf<const BattlePointsConfig*>();
  ConfigUtils::SetConfigValue(battle, "BattlePoints", ConfigUtils::ParseConfigField("12", link));
  EXPECT_EQ(battle.BattlePoints, ConfigManager2::GetConfigFromDic<BattlePointsConfig>(12));
  EXPECT_EQ(ConfigUtils::GetConfigValue(battle, "BattlePoints").As<BattlePointsConfig>(),
            battle.BattlePoints);
  EXPECT_EQ(errors.text, "");

  EXPECT_FALSE(ConfigUtils::ParseConfigField("13", link));
  EXPECT_EQ(errors.Take(), "Error:引用的Config类型BattlePointsConfig的id（13）不存在，返回空值\n");
  EXPECT_FALSE(ConfigUtils::ParseConfigField("a", link));
  EXPECT_EQ(errors.Take(), "Error:引用的Config类型BattlePointsConfig的id（a）格式有误，返回空值\n");
  ConfigUtils::SetConfigValue(battle, "Points", 1);
  EXPECT_EQ(errors.Take(), "Error:BattleSystem.BattleConfig类中不存在Points字段，修改失败！\n");
  EXPECT_FALSE(ConfigUtils::GetConfigValue(battle, "Points"));
  EXPECT_EQ(errors.Take(), "Error:BattleSystem.BattleConfig类中不存在Points字段，获取失败！\n");
  EXPECT_ANY_THROW(ConfigUtils::SetConfigValue(battle, "BattlePoints", "text"));
  ConfigManager2::Reset();
}

TEST(ConfigUtils, Operations) {
  using Code = ConfigUtils::OperatorCode;
  const ConfigUtils::Operation sub = [](const Any& a, const Any& b) {
    return Any(a.Get<double>() - b.Get<double>());
  };
  const auto result = [&](Code code) {
    return ConfigUtils::_objOperator(7, 2, code, {}, sub, {}, {}, {}).Get<double>();
  };
  EXPECT_EQ(result(Code::Sub), 5);
  EXPECT_EQ(result(Code::Set), 7);
  EXPECT_EQ(result(Code::Add), 7) << "without an operation the first one stays";
}

}  // namespace
