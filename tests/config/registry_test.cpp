#include "config/registry.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>

#include "config/sheet_writer.h"
#include "config/varying_number.h"

namespace RegistryTest {

using namespace TolvekCore;
using platform::Array, platform::Shared, platform::Text;

struct EffectConfig : Config {  // a group with two tables
  Text describe;
  IVaryingNumber Duration = ConstantVarNumber(1);
  Array<const EffectConfig*> next;
};
struct HurtEffectConfig : EffectConfig {
  const EffectConfig* onDeath = nullptr;
  std::int32_t power = 0;
};
struct HealEffectConfig : EffectConfig {
  Array<float> offset{0, 0, 0};
};
struct PointConfig : Config {
  bool open = false;
};
DESCRIBE(EffectConfig, Config) {
  COLUMNS((describe, "for designers"), (Duration, "seconds"), (next, "effects that follow"));
}
DESCRIBE(HurtEffectConfig, EffectConfig) {
  COLUMNS((onDeath, "effect when it kills"), (power, "hit points"));
}
DESCRIBE(HealEffectConfig, EffectConfig) { COLUMNS((offset, "where the light shows")); }
DESCRIBE(PointConfig, Config) { COLUMNS((open, "whether armies may start here")); }

// Sheets and their map in memory; `fetched` and `failures` tell what the registry loaded and reported.
struct Registry : testing::Test {
  Shared<ConfigManagerImpl> registry = platform::Make<ConfigManagerImpl>();
  std::map<std::string, std::string, std::less<>> assets;
  SheetMap map;
  std::vector<std::string> fetched, failures;

  void Put(const std::string& table, std::string_view group, std::vector<const Config*> rows) {
    for (const Config* row : rows) map[platform::Hash31(group)][row->id] = platform::Hash31(table);
    assets[table] = WriteSheet(std::move(rows));
    assets["map"] = WriteSheetMap(map);
  }
  void Open() {
    registry->Initialize(
        [this](std::string_view path) {
          fetched.emplace_back(path);
          const auto asset = assets.find(path);
          return asset == assets.end() ? Text() : Text(asset->second);
        },
        "map", false);
    registry->loadRowFailure = [this](std::string_view message) { failures.emplace_back(message); };
    registry->RegisterSheetConfig<EffectConfig, HurtEffectConfig>("HurtEffectConfig", false,
                                                                  "HurtEffectConfig");
    registry->RegisterSheetConfig<EffectConfig, HealEffectConfig>("HealEffectConfig", true,
                                                                  "HealEffectConfig");
    registry->RegisterSheetConfig<PointConfig>("PointConfig", false, "PointConfig");
    registry->RegisterSheetConfig<ConfigLevelVar>("ConfigLevelVar", false, "ConfigLevelVar");
  }
};

struct FilledRegistry : Registry {
  HurtEffectConfig one, two;
  HealEffectConfig five;
  PointConfig point;
  ConfigLevelVar level;
  FilledRegistry() {
    one.id = 1, two.id = 2, five.id = 5, point.id = 1, level.id = 7;
    level.firstItem = 3;
    one.describe = "";
    one.Duration = &level;
    one.next = {&five, nullptr, &one};
    one.power = 77;
    five.next = {&one, &two};
    five.offset = {};
    five.Duration = ConstantVarNumber::ZERO;
    two.onDeath = &two;
    two.Duration = {};
    Put("HurtEffectConfig", "EffectConfig", {&two, &one});
    Put("HealEffectConfig", "EffectConfig", {&five});
    Put("PointConfig", "PointConfig", {&point});
    Put("ConfigLevelVar", "ConfigLevelVar", {&level});
    Open();
  }
};

TEST_F(FilledRegistry, RowsWithTheirLinks) {
  EXPECT_TRUE(fetched.empty());
  const auto* row = registry->GetSheetRow<HurtEffectConfig>(1);
  ASSERT_TRUE(row);
  EXPECT_EQ(row, registry->GetConfigFromDic<EffectConfig>(1)) << "by group the same object";
  EXPECT_TRUE(row->describe && row->describe.empty()) << "absent differs from empty";
  EXPECT_EQ(row->power, 77) << "what follows the links is read from the right place";
  EXPECT_EQ(row->next[2], row);
  EXPECT_FALSE(row->next[1]);
  EXPECT_EQ(row->Duration.Row(), registry->GetConfigFromDic<ConfigLevelVar>(7));
  const auto* heal = dynamic_cast<const HealEffectConfig*>(row->next[0]);
  EXPECT_EQ(heal->next[0], row);
  EXPECT_EQ(heal->Duration, ConstantVarNumber::ZERO);
  EXPECT_FALSE(heal->offset) << "absent in the sheet wins over the default";
  EXPECT_EQ(registry->GetTableRows("HurtEffectConfig")->size(), 2u);
  EXPECT_EQ(fetched,
            (std::vector<std::string>{"map", "HurtEffectConfig", "ConfigLevelVar", "HealEffectConfig"}));
  EXPECT_TRUE(failures.empty());
}

TEST_F(FilledRegistry, WhatIsNotThereIsReported) {
  const struct {
    const char* failure;
    std::function<const void*()> look;
  } cases[] = {
      {"配置表错误：在表HurtEffectConfig.txt 中找不到 ID:9 的配置",
       [&] { return registry->GetSheetRow("HurtEffectConfig", 9, true); }},
      {"配置表错误：在表Gone.txt 中找不到 ID:9 的配置",
       [&] { return registry->GetSheetRow("Gone", 9, true); }},
      {"", [&] { return registry->GetSheetRow("HurtEffectConfig", 9, false); }},
      {"", [&] { return registry->GetSheetRow("HurtEffectConfig", 0, true); }},
      {"", [&] { return registry->GetSheetRow("HurtEffectConfig", -1, true); }},
      {"配置表错误：在分组EffectConfig中 找不到 ID:9 的配置",
       [&] { return registry->GetConfigFromDic<EffectConfig>(9); }},
      {"配置表错误：在分组-682668973中 找不到 ID:-9 的配置",
       [&] { return registry->GetTableRow(platform::Hash31("EffectConfig"), -9); }},
      {"", [&] { return registry->GetTableRow<EffectConfig>(0, true); }},
      {"配置表错误：找不到分组:HurtEffectConfig",
       [&] { return registry->GetConfigFromDic<HurtEffectConfig>(0); }},
      {"配置表错误：找不到分组:4", [&] { return registry->GetTableRow(4, 1); }},
      {"", [&] { return registry->GetTableRow<HurtEffectConfig>(1, false); }},
      {"", [&] { return registry->GetTableRows("Gone"); }},
  };
  for (const auto& c : cases) {
    failures.clear();
    EXPECT_FALSE(c.look()) << c.failure;
    EXPECT_EQ(failures.empty() ? "" : failures[0], c.failure);
  }
  EXPECT_THROW(registry->GetTableRow("", 1, true), std::invalid_argument);
  EXPECT_THROW(registry->RegisterSheetConfig<PointConfig>("HurtEffectConfig", false, "x"),
               std::invalid_argument);
}

TEST_F(FilledRegistry, RowsOfAnotherClass) {
  struct OtherSchema {  // a class of the same short name
    struct EffectConfig : Config {};
  };
  EXPECT_THROW(registry->GetConfigFromDic<OtherSchema::EffectConfig>(1), std::runtime_error);
  EXPECT_FALSE(registry->GetTableRow<OtherSchema::EffectConfig>(1, true));
  EXPECT_TRUE(failures.empty());
}

TEST_F(FilledRegistry, Unloading) {
  const auto* row = registry->GetConfigFromDic<EffectConfig>(1);
  const auto* five = registry->GetConfigFromDic<EffectConfig>(5);
  fetched.clear();
  registry->UnloadTable("HurtEffectConfig");
  EXPECT_EQ(row->next[0], five) << "whoever holds a row may go on using it";
  EXPECT_EQ(registry->GetConfigFromDic<EffectConfig>(1)->Duration, row->Duration);
  EXPECT_EQ(fetched, std::vector<std::string>{"HurtEffectConfig"});

  registry->UnloadAll(false);
  EXPECT_FALSE(registry->GetSheetRow("HealEffectConfig", 5, true));
  EXPECT_EQ(registry->GetConfigFromDic<EffectConfig>(5), five) << "of a persistent table";
  EXPECT_FALSE(registry->GetConfigFromDic<EffectConfig>(1));

  const Shared<platform::SharedObject> kept = five->Hold();
  registry->Reset();
  EXPECT_FALSE(registry->GetConfigFromDic<EffectConfig>(5)) << "somebody looks between two starts";
  Open();
  const auto* fresh = registry->GetConfigFromDic<EffectConfig>(5);
  EXPECT_TRUE(fresh && fresh != five);
  EXPECT_EQ(five->next[0], row);
}

TEST_F(Registry, LinkToARowOfAnotherClassIsAbsent) {
  HurtEffectConfig hurt, meant;
  PointConfig point;
  hurt.id = 1;
  meant.id = point.id = 8;
  hurt.onDeath = &meant;
  hurt.power = 5;
  Put("HurtEffectConfig", "EffectConfig", {&hurt});
  Put("Points", "EffectConfig", {&point});
  Open();
  registry->RegisterSheetConfig<EffectConfig, PointConfig>("Points", false, "Points");
  const auto* row = registry->GetSheetRow<HurtEffectConfig>(1);
  EXPECT_TRUE(row && !row->onDeath && row->power == 5);
  EXPECT_TRUE(failures.empty());
}

TEST_F(Registry, LongChainsOfLinks) {
  std::vector<HurtEffectConfig> rows(5000);
  std::vector<const Config*> all;
  for (std::size_t i = 0; i < rows.size(); ++i) {
    rows[i].id = std::int64_t(i) + 1;
    if (i) rows[i].onDeath = &rows[i - 1];
    all.push_back(&rows[i]);
  }
  Put("HurtEffectConfig", "EffectConfig", all);
  Open();
  EXPECT_TRUE(registry->GetConfigFromDic<EffectConfig>(900));
  EXPECT_THROW(registry->GetConfigFromDic<EffectConfig>(5000), DamagedSheet) << "before the stack ends";
  EXPECT_TRUE(registry->GetConfigFromDic<EffectConfig>(1800)) << "the rest of this chain is known";
}

// A cut or altered sheet is refused, or read as what it now says; a refused row is never found afterwards.
TEST_F(FilledRegistry, DamagedSheets) {
  int refused = 0, read = 0;
  const auto look = [&] {
    registry->Reset();
    Open();
    bool damaged = false;
    for (int round = 0; round < 2; ++round) {
      for (const std::int64_t id : {1, 2, 5}) {
        try {
          const auto* row = registry->GetTableRow<EffectConfig>(id, false);
          if (row) EXPECT_EQ(row->id, id);
          ++read;
        } catch (const DamagedSheet&) {
          damaged = true;
          ++refused;
        }
      }
    }
    return damaged;
  };
  for (const char* name : {"HurtEffectConfig", "map"}) {
    const std::string good = assets[name];
    for (std::size_t size = 0; size < good.size(); ++size) {
      assets[name] = good.substr(0, size);
      EXPECT_TRUE(look()) << name << " cut at " << size;
    }
    for (std::size_t i = 0; i < good.size(); ++i) {
      for (const int change : {1, 2, 0x80, 0xFF}) {
        assets[name] = good;
        assets[name][i] = char(assets[name][i] ^ change);
        look();
      }
    }
    assets[name] = good;
  }
  EXPECT_FALSE(look());
  assets["map"].pop_back();
  registry->Reset();
  Open();
  for (int time = 0; time < 2; ++time)
    EXPECT_THROW(registry->GetTableRow<EffectConfig>(1, false), DamagedSheet) << "also when asked again";
  EXPECT_GT(refused, 100);
  EXPECT_GT(read, 100);
}

}  // namespace RegistryTest
