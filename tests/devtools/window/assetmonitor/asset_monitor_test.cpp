// The asset monitor over a real loader, used by taps and read off the screen.
#include "devtools/window/assetmonitor/asset_monitor.h"

#include <filesystem>

#include "assets/asseter.h"
#include "assets/resources_loader.h"
#include "core/text.h"
#include "devtools/window/assetmonitor/bundle_model.h"
#include "platform/gpu/camera.h"
#include "support/asset_files.h"
#include "support/bundle_set.h"
#include "support/caught_log.h"
#include "support/pictures.h"
#include "support/read_window.h"

namespace Engine::Bundle {
namespace {

using namespace Ambrel::GUIExtensions;
using Ambrel::Asseter;
using platform::SceneObject;

class AssetMonitor : public ReadWindow {
 protected:
  AssetMonitor() : ReadWindow({853, 480}) {
    const std::filesystem::path packaged = platform::GetFolders().packaged;
    create_directories(packaged);
    for (const char* needed : {"fonts", "shaders", "gui"})
      create_directory_symlink(std::filesystem::absolute("demo") / needed, packaged / needed);
    WriteBundles(
        platform::GetFolders().packaged,
        {BundleOf({.name = "icons"},
                  {{"icons.png", PngOf(4, 4)}, {"icons.picture.json", R"({"sprites": [{"name": "gold"}]})"}}),
         BundleOf({.name = "Texts"}, {{"hello.txt", "hello"}}),
         BundleOf({.name = "camp", .depends = {"icons"}}, {{"camp.template.json", R"({"name": "Tent"})"}}),
         BundleOf({.name = "town", .depends = {"Texts"}}, {{"wall.txt", "high"}}),
         BundleOf({.name = "fair", .depends = {"icons", "Texts"}},
                  {{"motto.txt", "on"}, {"song.txt", "la"}})});
    Install();
    Show([this] {
      XGUI::InitGameSkinStyles();
      XGUILayout::BeginLayout({0, 0, 853, 480}, LayoutOverflowMode::Scroll);
      panel->OnDraw();
      XGUILayout::EndLayout();
    });
  }
  ~AssetMonitor() override { Asseter::Release(); }

  void Install() { Asseter::Initialize(loader = platform::Make<AssetBundleLoader>(nullptr)); }
  platform::Ref<SceneObject> Hold(std::string_view path) {
    const auto holder = SceneObject::Create("Holder");
    Asseter::LoadAsset(path, holder);
    return holder;
  }
  void Drop(platform::Ref<SceneObject> holder) {
    platform::DestroyNow(holder);
    Tap("清理资源");
  }
  std::string Names(std::string_view lastHeader = "操作") {  // of the bundles, row by row
    std::string names;
    const std::string page = After(lastHeader);
    for (const std::string_view cell : TolvekCore::Split(page, "|"))
      if (!cell.empty() && cell.back() >= 'a' && cell.back() <= 'z') names += std::string(cell) + " ";
    return names;
  }

  EmptyFolders folders;
  CaughtLog log;
  platform::Shared<AssetBundleLoader> loader;
  const platform::Shared<ResourceMonitorPanel> panel = platform::Make<ResourceMonitorPanel>();
};

TEST_F(AssetMonitor, ComparesBundlesWithABaseline) {
  const auto texts = Hold("hello");
  Hold("camp");
  Tap("已加载包(3)");
  EXPECT_EQ(After("操作"), "icons|1|0|0|0|详情|Texts|0|1|1|0|详情|camp|0|1|1|0|详情|");

  Tap("对比模式");
  Drop(texts);
  Hold("camp");
  EXPECT_EQ(Names(), "icons red:Texts yellow:camp ");
  Tap("弱引用绑定");
  EXPECT_EQ(Names(), "yellow:camp icons red:Texts ");
  Tap("弱引用绑定▾");
  EXPECT_EQ(Names(), "icons yellow:camp red:Texts ");
  Tap("被依赖");
  EXPECT_TRUE(Shows("|被依赖▾|弱引用绑定|"));
  Tap("包名");

  const auto town = Hold("wall");
  EXPECT_EQ(Names(), "icons yellow:Texts yellow:camp green:town ");
  Drop(town);
  TypeLeftOf("搜索", "tEX");
  EXPECT_EQ(Names(), "icons red:Texts yellow:camp red:town ");
  Tap("搜索");
  EXPECT_EQ(Names(), "red:Texts ");
  Tap("清除");
  EXPECT_EQ(Names(), "icons camp ");
  EXPECT_EQ(log.Text(), "");
}

TEST_F(AssetMonitor, TheModelKnowsEarlierBundlesAndAnswersForUnloadedOnes) {
  const auto texts = Hold("hello");
  ABRuntimeMonitorModel model;
  model.Initialize();
  model.OnComparisonModeChange(true);
  EXPECT_EQ(model.GetABStatus(1), ABStatusType::None);
  Drop(texts);
  EXPECT_EQ(model.GetABStatus(1), ABStatusType::Error);
  model.OnComparisonModeChange(true);
  EXPECT_TRUE(model.RuntimeBundleDataMap().empty());
}

TEST_F(AssetMonitor, TheSelectionStaysWithItsBundle) {
  const auto town = Hold("wall");
  Tap("已加载包(2)");
  Tap("详情", 1);
  EXPECT_TRUE(Shows("AB名称:town"));
  Hold("camp");  // adds two rows before town
  EXPECT_TRUE(Shows("AB名称:town"));
  Tap("Close");
  Strike(platform::Key::Up);
  EXPECT_EQ(Names(), "icons Texts camp town camp ");  // the last one is the name of the chosen row

  Tap("详情", 3);
  Drop(town);
  EXPECT_EQ(After("选中包详细信息"), "没有选择任何数据或者对象被销毁|");
  EXPECT_EQ(log.Text(), "");
}

TEST_F(AssetMonitor, ShowsWhatHoldsABundleAndWhatItHas) {
  const auto first = Hold("icons");
  Asseter::LoadAllSubAssets("icons", SceneObject::Create("Gold Counter"));
  EXPECT_TRUE(Shows("|包子资源池数量:1|子资源池数量:1|"));
  Tap("已加载包(1)"), Tap("详情");
  platform::DestroyNow(first);
  const auto shown = [&] { return After("操作"); };
  EXPECT_EQ(shown(), "red:Target miss|gold counter|打印|主资源列表|    icons (Texture)|子资源列表|    gold|");
  TypeLeftOf("刷新", "GOLD");
  EXPECT_EQ(shown(), "gold counter|打印|    gold|");
  Tap("打印");
  EXPECT_EQ(log.Text(), "gold counter\n");
}

TEST_F(AssetMonitor, ShowsAssetsDependenciesAndWhoSharesThem) {
  Hold("camp"), Hold("wall"), Hold("motto");
  Tap("已加载包(5)"), Tap("详情", 4);
  const int song = loader->database->GetAssetInfo("song")->id;
  loader->uncompleteLoadAssetsMap[song] = {};  // as while it loads
  Tap("资源列表(2)");
  EXPECT_EQ(After("反向依赖包列表(2)"), "motto|red:song|");
  loader->uncompleteLoadAssetsMap.clear();

  loader->FindOpenBundle(0)->UnloadAssetBundle();
  Tap("依赖包列表(2)");
  EXPECT_EQ(After("反向依赖包列表(2)"), "red:icons|Texts|");

  Tap("反向依赖包列表(2)");
  EXPECT_EQ(After("操作"), "camp|跳转|town|跳转|");
  Tap("跳转");
  EXPECT_TRUE(Shows("AB名称:camp"));
  EXPECT_EQ(log.Text(), "列表发生了变化！！！！\n");
}

TEST_F(AssetMonitor, AnAssetLeadsToItsBundle) {
  Hold("motto");
  const int song = loader->database->GetAssetInfo("song")->id;
  loader->uncompleteLoadAssetsMap[song] = {};
  loader->FindOpenBundle(1)->UnloadAssetBundle();
  Tap("资源列表");
  EXPECT_EQ(After("操作"), "green:icons|green:跳转|green:motto|green:跳转|green:song|green:跳转|");
  loader->uncompleteLoadAssetsMap.clear();
  TypeLeftOf("刷新", "O");
  Type("N");
  EXPECT_EQ(After("操作"), "green:icons|green:跳转|green:song|green:跳转|");
  Tap("Clear");
  Tap("跳转", 1);
  EXPECT_TRUE(Shows("AB名称:fair"));
}

TEST_F(AssetMonitor, FollowsTheLoaderThroughARestart) {
  Hold("camp");
  Tap("已加载包(2)"), Tap("对比模式"), Tap("被依赖"), Tap("详情");
  Asseter::Release();
  EXPECT_EQ(After(""), "");
  Install();
  EXPECT_TRUE(Asseter::AssetLoadMonitor) << "the load statistics count on";
  Hold("hello");
  Tap("已加载包(1)");
  EXPECT_EQ(Names(), "Texts ");

  Asseter::Release();
  Asseter::Initialize(platform::Make<Ambrel::ResourcesLoader>());
  EXPECT_EQ(After("清理资源"), "加载器:Resource加载模式|");
  EXPECT_EQ(log.Text(), "");
}

TEST_F(AssetMonitor, CountsLoadsAndCopies) {
  const auto report = [](std::string_view path, double wait, double load) {
    Asseter::AssetLoadMonitor->AssetLoadComplete(path, {}, false, nullptr, wait, load);
  };
  report("slow", .003, .02), report("often", 0, .001), report("often", .005, .002);
  Tap("资源加载统计");
  EXPECT_EQ(After("最后加载时间"),
            "slow|1|20ms|3ms(1)|23.00ms|--|1分钟前|often|2|2ms|2.5ms(2)|4.00ms|--|1分钟前|");
  Tap("加载次数");
  EXPECT_TRUE(Shows("最后加载时间|often|"));
  Tap("加载次数▾");
  EXPECT_TRUE(Shows("最后加载时间|slow|"));
  Tap("often");
  EXPECT_TRUE(After("").ends_with("1分钟前|often|"));

  Tap("对比模式");
  report("often", 0, 0);
  Asseter::Instantiate(Asseter::LoadAsset<SceneObject>("camp", nullptr));
  for (const char* cells : {"|slow|", "|yellow:often|", "|green:camp|", "|green:Tent|green:--|green:--|"})
    EXPECT_TRUE(Shows(cells)) << cells;

  Tap("基础信息"), Tap("资源加载统计"), Tap("Clear");
  EXPECT_EQ(After("最后加载时间"), "");
  Hold("hello");
  EXPECT_TRUE(Shows("|hello|1|"));  // no colour: comparing has ended
}

TEST_F(AssetMonitor, LooksLikeThis) {
  const platform::Screen screen(64, 64, false);
  platform::SetScreenSize({853, 480});
  const auto target = platform::Make<platform::Texture>(853, 480, platform::Format::Rgba8, true);
  SceneObject::Create("camera")->Add<platform::Camera>()->background = {.13f, .15f, .19f, 1};
  const auto town = Hold("wall");
  Hold("camp"), Hold("hello");
  Tap("已加载包(4)"), Tap("对比模式"), Tap("被依赖");
  Drop(town), Hold("motto");
  Read();
  platform::DrawFrame(target);
  ExpectPicture("asset_monitor", *target);
}

}  // namespace
}  // namespace Engine::Bundle
