#include "config/text_sheets.h"

#include <gtest/gtest.h>

#include "base/error_of.h"
#include "base/files.h"
#include "base/temporary_folder.h"
#include "config/varying_number.h"

namespace TextSheetsTest {

using namespace TolvekCore;
using platform::Array;

enum class EMood : std::int32_t { Down = -1, Even, Up };
struct SkillConfig : Config {
  IVaryingNumber TimeOut;
  EMood mood = EMood::Even;
};
struct RaySkillConfig : SkillConfig {
  IVaryingNumber TimeOut;  // a second field of this name, beside the base's
  Array<const SkillConfig*> next;
  Array<EMood> moods;
  Array<IVaryingNumber> times;
};
DESCRIBE_ENUM(EMood, Down, Even, Up)
DESCRIBE(SkillConfig, Config) { COLUMNS((TimeOut, "seconds"), (mood, "mood")); }
DESCRIBE(RaySkillConfig, SkillConfig) {
  COLUMNS((TimeOut, "seconds of the ray"), (next, "next"), (moods, "moods"), (times, "times"));
}

struct TextSheets : testing::Test {
  const TemporaryFolder folder;
  platform::Shared<ConfigManagerImpl> registry = platform::Make<ConfigManagerImpl>();
  std::map<std::string, std::string> assets;

  TextSheets() {
    registry->Initialize(
        [this](std::string_view path) { return platform::Text(assets.at(std::string(path))); }, "map", false);
    registry->RegisterSheetConfig<SkillConfig, RaySkillConfig>("Ray", false, "x/Ray");
    registry->RegisterSheetConfig<ConfigLevelVar>("ConfigLevelVar", false, "x/Levels");
  }
  void Pack(const std::string& ray) {
    platform::ReplaceFile(folder / "Ray.json", ray);
    platform::ReplaceFile(folder / "ConfigLevelVar.json", R"([{"id": 3, "firstItem": 2}])");
    assets = PackTextSheets(*registry, folder.Path(), "map");
  }
};

TEST_F(TextSheets, PackedRowsReadBack) {
  const std::string one =
      R"({"id": 1, "SkillConfig.TimeOut": "@level:3", "mood": "Down", "TimeOut": 0.5, "next": [2,1]})";
  const std::string two = R"({"id": 2, "moods": ["Up","Down"]})";
  Pack("[" + two + ",\n" + one + "]");
  const auto* row = registry->GetSheetRow("Ray", 1, true);
  ASSERT_TRUE(row);
  EXPECT_EQ(RowText(*row), one);
  EXPECT_EQ(RowText(*registry->GetConfigFromDic<SkillConfig>(2)), two);
}

TEST_F(TextSheets, AMissingNumberTellsItsPlace) {
  Pack(R"([{"id": 1, "TimeOut": 1, "times": [1, null]}])");
  const auto* row = dynamic_cast<const RaySkillConfig*>(registry->GetSheetRow("Ray", 1, true));
  ASSERT_TRUE(row);
  const std::pair<const IVaryingNumber*, const char*> cases[] = {
      {&row->SkillConfig::TimeOut, ": Ray, row 1, column SkillConfig.TimeOut"},
      {&row->times[1], ": Ray, row 1, column times"},
  };
  for (const auto& [number, place] : cases) {
    const std::string error = ErrorOf([&] { number->GetValue(); }).value_or("no error");
    EXPECT_TRUE(error.ends_with(place)) << error;
  }
}

TEST_F(TextSheets, FaultsTellTheirPlace) {
  const struct {
    const char *text, *fault;
  } cases[] = {
      {"[{\"id\": 1,\n  \"next\": [1, 9]}]",
       "Ray.json: bad JSON, line 2, column 15: no SkillConfig with id 9"},
      {"[{\"id\": 1, \"TimeOut\": \"@level:4\"}]", "column 23: no ConfigLevelVar with id 4"},
      {"[{\"id\": 1, \"Timeout\": 4}]", "Ray has no column Timeout"},
      {"[{\"id\": 1, \"mood\": \"Sad\"}]", "Sad"},
      {"[{\"id\": 1},\n {\"id\": 1}]", "line 2, column 2: id twice: 1"},
      {"[{\"mood\": 1}]", "line 1, column 2: a row without id"},
      {"[{\"id\": 1}", "line 1, column 11"},
  };
  for (const auto& c : cases) {
    try {
      Pack(c.text);
      ADD_FAILURE() << c.text;
    } catch (const std::runtime_error& error) {
      EXPECT_NE(std::string(error.what()).find(c.fault), std::string::npos) << error.what();
    }
  }
  platform::ReplaceFile(folder / "Rey.json", "[]");
  EXPECT_THROW(Pack("[]"), std::runtime_error) << "a file that no table reads";
}

}  // namespace TextSheetsTest
