// Tab-separated tables and the older store that reads them.
#include <gtest/gtest.h>

#include "base/hash.h"
#include "config/dormant/config_manager.h"
#include "config/dormant/config_tools.h"
#include "config/dormant/tab_file.h"
#include "config/varying_number.h"
#include "support/caught_game_log.h"

namespace TextTablesTest {

using namespace TolvekCore;
using platform::Array, platform::Text, platform::TypeOf;

enum class EArm : std::int32_t { Sword, Bow = 5 };
DESCRIBE_ENUM(EArm, Sword, Bow)

TEST(TabFile, CellsByColumn) {
  TabFile file("heroes",
               "x\r\n\r\ny\r\nid\tname\tarm\tpos\tgrid\r\n7\t张\tBow\t1+2+3\t1+2|3\r\n\r\nx\t\tSword\t\r\n");
  ASSERT_TRUE(file.Next());
  EXPECT_EQ(file.Get<std::int32_t>("id"), 7);
  EXPECT_EQ(file.Get<VarString>(1).Value, "张");
  EXPECT_EQ(file.Get<EArm>("arm"), EArm::Bow);
  EXPECT_EQ(file.Get<Array<float>>("pos")[2], 3);
  EXPECT_EQ(file.Get<Array<Array<std::int32_t>>>("grid")[1].size(), 1);
  ASSERT_TRUE(file.Next());
  CaughtGameLog log;
  EXPECT_FALSE(file.Get<Array<float>>("pos"));
  EXPECT_EQ(file.Get<std::int32_t>("name"), 0);
  EXPECT_EQ(log.text, "") << "an empty cell is the default";
  EXPECT_EQ(file.Get<std::int32_t>("id"), 0);
  EXPECT_EQ(file.Get<double>("grid"), 0);
  EXPECT_EQ(file.Get<double>("none"), 0);
  EXPECT_EQ(log.text,
            "Fatal:TabFile: heroes Wrong Format: 0:1\n"
            "Fatal:TabFile:heroes Wrong ColIndex: 4 At Line: 1\n"
            "Fatal:TabFile: read data error, file:heroes, colName:none\n");
  EXPECT_FALSE(file.Next());
  file.Begin();
  EXPECT_TRUE(file.Next());

  EXPECT_THROW(TabFile("bare", "a\nb\nc\nd"), std::invalid_argument);
  for (const char* bad : {"1+x", "1++2", "1+_2"})
    EXPECT_THROW(TabFile::ParseArray<std::int32_t>(bad, '+'), std::invalid_argument) << bad;
  EXPECT_EQ(TabFile::SourceValue2BaseObject("ushort", "65535").Get<int>(), 65535);
  EXPECT_FALSE(TabFile::SourceValue2BaseObject("bool", "FALSE").Get<bool>());
  EXPECT_EQ(TabFile::SourceValue2BaseObject("lang", "x").Get<std::string>(), "x");
}

TEST(ConfigTools, RecordValues) {
  ByteBuffer buffer;
  const Array<Text> texts{"a", "bc"};
  ConfigTools::WriteSimpleBuffer(TypeOf<Array<Text>>(), &texts, buffer);
  EXPECT_EQ(buffer.Unread(), std::string_view("\0\2\x82\x61\x83\x62\x63", 7));
  const std::int64_t number = -2;
  ConfigTools::WriteSimpleBuffer(TypeOf<std::int64_t>(), &number, buffer);
  const EArm arm = EArm::Bow;
  ConfigTools::WriteSimpleBuffer(TypeOf<EArm>(), &arm, buffer);

  Array<Text> textsBack;
  std::int64_t numberBack = 0;
  EArm armBack{};
  ConfigTools::ReadSimpleBuffer(TypeOf<Array<Text>>(), &textsBack, buffer);
  ConfigTools::ReadSimpleBuffer(TypeOf<std::int64_t>(), &numberBack, buffer);
  ConfigTools::ReadSimpleBuffer(TypeOf<EArm>(), &armBack, buffer);
  EXPECT_TRUE(textsBack[1] == "bc" && numberBack == -2 && armBack == EArm::Bow);

  EXPECT_EQ(ConfigTools::getDicAr("a:1+2|b:3")->at("a"), (std::vector<std::string>{"1", "2"}));
  EXPECT_THROW(ConfigTools::getDic("a"), std::invalid_argument);
}

struct EnemyConfig : Config {
  Text name = "nobody";
  Array<std::int32_t> power;
  IVaryingNumber speed;
  const EnemyConfig* fears = nullptr;
  EArm arm{};
  double weight = 0;  // no description: text tables leave it out
};
struct BossConfig : EnemyConfig {
  bool flies = false;
};
namespace Other {
struct EnemyConfig : Config {
  bool calm = false;
};
DESCRIBE(EnemyConfig, Config) { COLUMNS((calm, "whether it stays")); }
}  // namespace Other
DESCRIBE(EnemyConfig, Config) {
  COLUMNS((name, "name", ReadOnly), (power, "strengths", ReadOnly), (speed, "m/s"), (fears, "whom", ReadOnly),
          (arm, "weapon"), (weight, ""));
}
DESCRIBE(BossConfig, EnemyConfig) { COLUMNS((flies, "whether it flies")); }

constexpr std::string_view kHeader =
    "long\tstring\tint[]@;\tIVaryingNumber\tEnemyConfig\tenum\r\n\t\t\t\t\t\r\n"
    "id\tname\tpower\tspeed\tfears\tarm\r\n";

struct TypedManager : testing::Test {
  CaughtGameLog log;
  ConfigManager& manager = ConfigManager::Instance();
  const platform::Type& enemy = TypeOf<EnemyConfig>();
  ~TypedManager() override { ConfigManager::Reset(); }
  void Import(const std::string& lines) { manager.ImportStrInfo<EnemyConfig>(std::string(kHeader) + lines); }
};

TEST_F(TypedManager, RowsFromText) {
  manager.ImportStrInfo<ConfigLevelVar>("long\tdouble\r\n\t\r\nid\tfirstItem\r\n3\t1_5\r\n4\t2.5\r\n");
  Import("1@\twolf\t3;_4\t@level:4\t2\tBow\r\n#2\tno\r\n2\t\t  \t@-level:4\t\t\r\nx\tbad\r\n1\ttwice\r\n");
  const auto* wolf = manager.GetConfigFromDic<EnemyConfig>(1);
  ASSERT_TRUE(wolf);
  EXPECT_EQ(wolf->power[1], -4);
  EXPECT_EQ(wolf->speed.Row(), manager.GetConfigFromDic<ConfigLevelVar>(4));
  EXPECT_EQ(wolf->fears, manager.GetConfigFromDic<EnemyConfig>(2));
  EXPECT_EQ(wolf->arm, EArm::Bow);
  EXPECT_EQ(wolf->fears->name, "nobody");
  EXPECT_TRUE(wolf->fears->power && !wolf->fears->power.size());
  EXPECT_EQ(wolf->fears->speed.GetValue(), -2.5);
  EXPECT_EQ(ConfigManager::ConfigFieldValueChangeToStr(TypeOf<IVaryingNumber>(), &wolf->fears->speed),
            "@-level:4");
  EXPECT_EQ(manager.GetCount(enemy), 2);
  EXPECT_NE(log.text.find("第7行 , 第1列） ： 数据id号（x）的格式不符合要求"), std::string::npos) << log.text;
  EXPECT_NE(log.text.find("数据id（1）已导入"), std::string::npos);
  EXPECT_EQ(manager.ExportStrInfo(enemy),
            "string\tint[]\tEnemyConfig\r\nname\tstrengths\twhom\r\nname\tpower\tfears\r\nwolf\t3+-"
            "4\t2\r\nnobody\t\t\r\n");
}

TEST_F(TypedManager, RefusedTablesAndCells) {
  EXPECT_THROW(manager.ImportStrInfo<EnemyConfig>("one line"), std::invalid_argument);
  manager.ImportStrInfo<EnemyConfig>("long\tint\r\nx\tx\r\nid\tage\r\n");
  manager.ImportStrInfo<EnemyConfig>("long\tint\tdouble\r\nx\tx\tx\r\nid\tname\tweight\r\n");
  EXPECT_TRUE(manager.IsExistDic(enemy) && !manager.Contains(enemy));
  Import("1\ta\t1;x\r\n2\tb\t\t\t3\r\n3\tc\t\t\t2\r\n4\td\t\t\t\tAxe\r\n");
  for (const int id : {1, 2, 3, 4, 5}) EXPECT_FALSE(manager.GetConfigFromDic(enemy, id)) << id;
  manager.ImportStrInfo<Other::EnemyConfig>("long\tbool\r\nx\tx\r\nid\tcalm\r\n1\ttrue\r\n");
  EXPECT_FALSE(manager.GetConfigFromDic<Other::EnemyConfig>(1)) << "its namesake's header came first";
  for (const char* message : {
           "字段名\"age\"在类\"EnemyConfig\"中不存在，导入失败！",
           "导入字段name ： 类型\"int\"与类型\"string\"不匹配，导入失败！",
           "字段名\"weight\"该字段缺少ConfigCommentAttribute，导入失败！",
           "ParseError: field: 'power' value: 1;x",
           "EnemyConfig id: 2 parse Error! Because it needs itself",
           "ParseError: field: 'arm' value: Axe",
       }) {
    EXPECT_NE(log.text.find(message), std::string::npos) << message << "\n" << log.text;
  }
}

TEST_F(TypedManager, RefreshKeepsObjects) {
  Import("1\twolf\r\n2\tbear\r\n");
  const auto* wolf = manager.GetConfigFromDic<EnemyConfig>(1);
  manager.RefreshStrInfo(enemy, "int\r\nx\r\nid\r\n");
  EXPECT_EQ(manager.GetCount(enemy), 2) << "a refused table changes nothing";
  manager.RefreshStrInfo(enemy, std::string(kHeader) + "1\told wolf\r\n3\tfox\r\n");
  EXPECT_EQ(wolf->name, "old wolf");
  EXPECT_FALSE(manager.IsExistConfigFromDic(enemy, 3)) << "made when asked for";

  manager.ImportStrInfo<EnemyConfig, BossConfig>("long\tbool\r\nx\tx\r\nid\tflies\r\n9\ttrue\r\n3\t1\r\n");
  const auto* boss = manager.GetConfigFromDic<BossConfig>(9);
  EXPECT_EQ(boss, nullptr);
  boss = dynamic_cast<const BossConfig*>(manager.GetConfigFromDic(enemy, 9));
  ASSERT_TRUE(boss && boss->flies);
  manager.RefreshStrInfo(enemy, TypeOf<BossConfig>(), "long\tbool\r\nx\tx\r\nid\tflies\r\n9\tno\r\n");
  EXPECT_FALSE(boss->flies);
  EXPECT_EQ(manager.GetConfigFromDic<EnemyConfig>(3)->name, "fox");

  const char* const bosses = "long\tbool\r\nx\tx\r\nid\tflies\r\n9\tno\r\n8\ttrue\r\n";
  manager.RefreshStrInfo(enemy, TypeOf<BossConfig>(), bosses);
  auto small = std::make_unique<EnemyConfig>();
  small->id = 8;
  manager.addConfigToDic(std::move(small));
  EXPECT_THROW(manager.RefreshStrInfo(enemy, TypeOf<BossConfig>(), bosses), std::runtime_error)
      << "8 is no boss";
}

TEST_F(TypedManager, RowsFromRecords) {
  ByteBuffer record, blob;
  const Text name = "wolf";
  const Array<std::int32_t> power{3};
  ConfigTools::WriteSimpleBuffer(TypeOf<Text>(), &name, record);
  ConfigTools::WriteSimpleBuffer(TypeOf<Array<std::int32_t>>(), &power, record);
  blob.writeInt(2);
  for (const int id : {5, 6}) {
    blob.writeInt(blob.top());
    blob.writeInt(record.length());
    blob.writeLong(id);
    blob.writeBytes(record.Unread());
  }
  manager.ImportBinaryInfo(enemy, blob.Unread().substr(0, 50));
  EXPECT_FALSE(manager.Contains(enemy));
  manager.ImportBinaryInfo(enemy, blob.Unread());
  const auto* wolf = manager.GetConfigFromDic<EnemyConfig>(6);
  ASSERT_TRUE(wolf);
  EXPECT_TRUE(wolf->name == "wolf" && wolf->power[0] == 3 && wolf->id == 0);
  EXPECT_FALSE(manager.GetConfigFromDic(enemy, 7));
  EXPECT_NE(log.text.find("导入字节配置表出错类型EnemyConfig"), std::string::npos);
}

struct VillageConfig : Config {
  Array<Array<const EnemyConfig*>> guards;
  const VillageConfig* next = nullptr;
};
DESCRIBE(VillageConfig, Config) { COLUMNS((guards, ""), (next, "")); }

TEST_F(TypedManager, ReferredClassesComeFirst) {
  const auto order = ConfigManager::GetConfigTypePriorityArray(TypeOf<VillageConfig>());
  EXPECT_EQ(*order, (std::vector<const platform::Type*>{&enemy, &TypeOf<VillageConfig>(), &enemy}));
  EXPECT_FALSE(ConfigManager::GetConfigTypePriorityArray(TypeOf<int>()));
}

}  // namespace TextTablesTest
