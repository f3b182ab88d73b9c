#include "devtools/window/assetmonitor/load_model.h"

#include <gtest/gtest.h>

#include "base/clock.h"
#include "platform/scene/app.h"
#include "platform/scene/scene.h"

namespace Engine::Bundle {
namespace {

class LoadStatistics : public testing::Test {
 protected:
  LoadStatistics() {
    model.UpdateHandle = [this] { ++updates; };
  }
  void Load(std::string_view path, double wait, double load) {
    model.AssetLoadComplete(path, "part", false, nullptr, wait, load);
  }

  platform::App app;
  ResAnalysisDataModel model;
  int updates = 0;
};

TEST_F(LoadStatistics, AddUpWholeMillisecondsAndDivideOnlyTheLatestWait) {
  Load("now", 0, .009), Load("now", 0, .0059);
  const ResAnalysisData& now = *model.Find("now");
  EXPECT_EQ(std::tuple(now.LoadTimes, now.MaxLoadTime, now.TotalLoadTime, now.LastLoadCostTime),
            std::tuple(2, 9, 14, 5));
  EXPECT_EQ(now.AverageTime, 7);
  EXPECT_EQ(now.WaiteTimeToString(), "0ms");

  Load("later", .01, 0), Load("later", .02, 0);
  EXPECT_EQ(model.Find("later")->TotalLoadTime, 30);
  EXPECT_EQ(model.Find("later")->WaiteTimeToString(), "10ms(2)");

  model.SubAssetsLoadComplete("never", true, {}, 0, 0);
  model.SubAssetsLoadComplete("now", true, {}, 0, 0);
  EXPECT_FALSE(model.Find("never"));
  EXPECT_EQ(now.LoadTimes, 3);
  EXPECT_EQ(updates, 6);
}

TEST_F(LoadStatistics, CopiesPairInnermostFirst) {
  model.AfterInstantiate();
  EXPECT_EQ(updates, 0);
  const auto house = platform::SceneObject::Create("House");
  model.BeforeInstantiate(platform::SceneObject::Create("Failed"));
  model.BeforeInstantiate(house), model.BeforeInstantiate(house);
  model.AfterInstantiate(), model.AfterInstantiate();
  ASSERT_EQ(model.MonitorDataMap().size(), 1u);
  const ResAnalysisData& copies = *model.Find("House");
  EXPECT_EQ(std::tuple(copies.dataType, copies.LoadTimes, copies.MaxLoadTime),
            std::tuple(DataType::UObjectInstance, 2, 0));
  EXPECT_GT(copies.InstanceTime, 0);
}

TEST(DateStringFromNow, NamesTheSpan) {
  constexpr std::int64_t kHour = 3600, kDay = 24 * kHour;
  const std::pair<std::int64_t, const char*> cases[] = {
      {30, "1分钟前"},       {90, "1分钟前"},      {59 * 60, "59分钟前"}, {3 * kHour + 3000, "3小时前"},
      {50 * kHour, "2天前"}, {10 * kDay, "1周前"}, {29 * kDay, "2周前"},  {40 * kDay, "1个月前"}};
  for (const auto& [seconds, text] : cases)
    EXPECT_EQ(ResourceMonitorUtils::DateStringFromNow(platform::UnixMilliseconds() - seconds * 1000), text);
  EXPECT_EQ(ResourceMonitorUtils::DateStringFromNow(platform::FromLocal({2001, 2, 3, 12})), "2001-02-03");
}

}  // namespace
}  // namespace Engine::Bundle
