// Single rows: varying numbers, stored bytes, export lines, the keys of the game's own tables.
#include <gtest/gtest.h>

#include "base/json.h"
#include "config/export_line.h"
#include "config/game_rows.h"
#include "config/varying_number.h"

namespace RowsTest {

using namespace TolvekCore;
using platform::Array, platform::Reader, platform::Text, platform::TypeOf;

TEST(VaryingNumber, GrowsWithLevelAndGrade) {
  ConfigLevelVar row(7);
  row.firstItem = 100;
  row.tolerance = 10;
  row.extendArray = {1, 2, 3};
  row.gradeArray = {0.25, 0.5};
  const ConfigLevelVar inverted(true, row);
  const struct {
    int lv, grade;
    double value;
  } cases[] = {
      {1, 1, 101.25}, {2, 2, 112.5}, {9, 9, 183.5},       {1, 0, 101.25},
      {0, 1, 100},    {-5, 2, 100},  {INT32_MIN, 1, 100},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(row.GetValue(c.lv, c.grade, {}), c.value) << c.lv << " " << c.grade;
    EXPECT_EQ(inverted.GetValue(c.lv, c.grade, {}), c.lv < 1 ? 100 : -c.value)
        << "never negated below level 1";
  }
  const IVaryingNumber number = &row;
  EXPECT_EQ(number.GetValue(), 101.25);
  EXPECT_EQ(number.GetValue(&VaryingExtension::DefaultEx), 101.25);
  EXPECT_EQ(ConfigLevelVar().GetValue(9, 9, {}), 0);
  row.extendArray = {};
  EXPECT_EQ(row.GetValue(1, 1, {}), 100.25) << "a missing table adds nothing";
  EXPECT_THROW(IVaryingNumber().GetValue(), platform::NullReference);
  EXPECT_EQ((QNUtils::GetValue(Array<IVaryingNumber>{ConstantVarNumber(2), &row}, nullptr)[1]), 100.25);
}

TEST(VaryingNumber, StoredForms) {
  struct OneRow : platform::Links {
    ConfigLevelVar row{7};
    platform::Object* Find(std::int32_t group, std::int64_t id) override {
      return group == -2017188219 && id == 7 ? &row : nullptr;
    }
  } links;
  using namespace std::string_literals;
  const struct {
    IVaryingNumber number;
    std::string bytes, json;
  } cases[] = {
      {{}, "\0"s, "null"},
      {ConstantVarNumber::ZERO, "\1\0\0\0\0"s, "0"},
      {ConstantVarNumber(2.5), "\1\xFF\xFF\xFF\xFF\0\0\0\0\0\0\x04\x40"s, "2.5"},
      {&links.row, "\1\x85\x26\xC4\x87\7\0\0\0\0\0\0\0"s, "\"@level:7\""},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(platform::ToBytes(c.number), c.bytes) << c.json;
    EXPECT_EQ(platform::ToJson(c.number), c.json);
    Reader in(c.bytes);
    in.links = &links;
    IVaryingNumber back = ConstantVarNumber(9);
    Read(in, TypeOf<IVaryingNumber>(), &back);
    EXPECT_EQ(back, c.number);
    ReadJson(c.json, TypeOf<IVaryingNumber>(), &back, &links);
    EXPECT_EQ(back, c.number);
  }
  EXPECT_NE(ConstantVarNumber(0), ConstantVarNumber::ZERO);
}

struct ExportedConfig : Config {
  Text name;
  std::int32_t count = 0;
  double ratio = 0;
  bool open = false;
  std::int32_t secret = 5;
  Array<std::int32_t> numbers;
  Array<std::string> texts;
  const Config* next = nullptr;
  Array<Array<const Config*>> groups;
};
DESCRIBE(ExportedConfig, Config) {
  COLUMNS((name, "", Exported("string")), (count, "", Exported("int")), (ratio, "", Exported("double")),
          (open, "", Exported("bool")), (secret, ""), (numbers, "", Exported("int[]")),
          (texts, "", Exported("string[]")), (next, "", Exported("long")),
          (groups, "", Exported("long[][]")));
}

TEST(ExportLine, Cells) {
  ExportedConfig row;
  std::string line;
  WriteLuaLine(line, row, TypeOf<ExportedConfig>());
  EXPECT_EQ(line, " \t \t \t \tFalse\t \t \t \t ");

  const Config a(3), b(4);
  row.id = 12;
  row.name = "x";
  row.count = -7;
  row.ratio = 1e20;
  row.open = true;
  row.numbers = {0, 5};
  row.texts = {"", "a", "", "b"};
  row.next = &a;
  row.groups = {{&a, &b}, {}, {&b}};
  line.clear();
  WriteLuaLine(line, row, TypeOf<ExportedConfig>());
  EXPECT_EQ(line, "12\tx\t-7\t1E+20\tTrue\t0+5\ta++b\t3\t3+4++4");
}

// Stored links and the sheet map name tables by these keys: a renamed class loses its data.
TEST(GameRows, GroupKeys) {
  const auto registry = platform::Make<ConfigManagerImpl>();
  std::string asked;
  registry->Initialize(
      [&](std::string_view path) {
        asked = path;
        return Text();
      },
      "map", false);
  GameConfigRegister tables;
  tables.Initialize(*registry, "X");
  const std::map<std::string, std::int32_t> keys = {
      {"AudioConfig", 0x6230FA98},
      {"RoleViewConfig", std::int32_t(0xAD44E77D)},
      {"PosConfig", std::int32_t(0x9C163296)},
      {"BattlePreloadConfig", std::int32_t(0xD52C04B3)},
      {"BattleEffectViewConfig", 0x6AE7BFB0},
      {"BattleStatusEffectConfig", 0x4A17343D},
      {"DummySoldierViewConfig", std::int32_t(0xC74509C1)},
  };
  for (const auto& [table, key] : keys) EXPECT_EQ(tables.Groups[table], key) << table;
  registry->GetSheetRow<PosConfig>(1);
  EXPECT_EQ(asked, "ByteConfigX/PosConfig");
}

TEST(GameRows, Properties) {
  ItemConfig item;
  item.icon = "sword";
  item.canPileNum = 1;
  EXPECT_EQ(item.alphaIcon(), "sword_NoBack");
  EXPECT_FALSE(item.canDuiDie());
  std::string bytes;
  item.Serialize(bytes);
  EXPECT_EQ(bytes.size(), 8u) << "only the id is stored";
}

}  // namespace RowsTest
