#include "presentation/views/resources.h"

#include "application/launcher.h"
#include "application/ovo_switch.h"
#include "base/files.h"
#include "presentation/views/resource_paths.h"

using namespace platform;
using namespace TolvekAmbrel::Resource;

struct ToldOfParking : TolvekAmbrel::App::OvoSwitch {
  std::function<void()> told;
  void OnRemoved() override { told(); }
};
DESCRIBE(ToldOfParking, TolvekAmbrel::App::OvoSwitch) {}

namespace {

TEST_F(Resources, ParkedObjectsComeBackInTheirOrder) {
  const Instance first = Take("Things$a"), second = Take("Things$a"), third = Take("Things$a");
  int told = 0;
  first->Add<ToldOfParking>()->told = [&] { ++told; };
  for (const Instance one : {first, first, third, second}) pools->PutInPool(one, "defaultPool");
  EXPECT_EQ(told, 1);
  EXPECT_EQ(first->Path(), "Boot/ResourcesManager/defaultPool/A(Clone)");
  EXPECT_EQ(first->Position(), (Vec3{0, 99999, 0}));

  DestroyNow(third);
  EXPECT_EQ(Take("Things$a"), first);
  EXPECT_FALSE(first->ActiveSelf() || first->Parent());
  EXPECT_TRUE(Take("Things$a")->IsActive()) << "a new one for the one that is gone";
  EXPECT_EQ(Take("Things$a"), second);
  EXPECT_EQ(loads, 4);
  pools->LoadObjectFromPool("none", [](Instance) { ADD_FAILURE(); }, "defaultPool");
}

TEST_F(Resources, OnlyNamesKnownSinceTheLastCleaningAreParked) {
  const Instance stranger = SceneObject::Create("A(Clone)");
  pools->PutInPool(stranger, "none");
  EXPECT_TRUE(stranger->IsActive() && Logged("没有对应的缓冲池"));
  pools->PutInPool(stranger, "defaultPool");
  EXPECT_TRUE(!stranger && Logged("[销毁]"));

  Instance cached;
  const Instance out = Take("Things/b", "other");
  pools->CacheObjToPool("Things/a", [&](Instance parked) { cached = parked; }, true, "defaultPool");
  EXPECT_FALSE(cached->IsActive());
  Manager::Instance()->CleanPoolManager();
  pools->PutInPool(out, "other");
  EXPECT_FALSE(cached || out);

  pools->CacheObjToPool("Things/a", [&](Instance parked) { cached = parked; }, true, "other");
  pools->CleanALLPool();
  EXPECT_FALSE(cached);
  cached = Take("Things/a");
  pools->PutInPool(cached, "other");
  EXPECT_EQ(cached->Parent()->name, "other");
  pools->DestroyPool("other");
  app->Run(1);
  EXPECT_FALSE(cached || pools->hasPool("other"));
  EXPECT_THROW(pools->DestroyPool("other"), std::out_of_range);

  cached = Take("Things/a", "brief");
  cached->Add<ToldOfParking>()->told = [&] { pools->DestroyPool("brief"); };
  pools->PutInPool(cached, "brief");
  EXPECT_FALSE(cached);
}

TEST_F(Resources, ScriptsLoadInEveryFormThroughTheHook) {
  Lua(R"(
    local Manager = CS.TolvekAmbrel.Resource.ResourcesManager
    local m, got = Manager.Instance, ''
    local function take(it) got = got .. it.name:sub(1, 1) end
    m:LoadObject('Things$a', take) m:LoadObject('Things/b', take, true) m:LoadObject('Things/a', 'any', take)
    m:LoadObject('Things/b', nil, take, true, true) m:LoadObject(nil, nil, take, true, true)
    m:CacheObject('Things/a', nil, take, true) m:UnloadUnusedAssets(error)
    Manager.LoadObj = nil m:LoadObjectHighPriority('Things/a', nil, take)
    assert(got == 'ABABA', got))");
  EXPECT_TRUE(Logged("**ResourcesManager** 路径为空"));
  Manager::Instance()->DestroySelf();
  EXPECT_THROW(Take("Things/a"), NullReference);
}

TEST_F(Resources, PathsAreTakenApart) {
  const auto processed = [](std::string path, bool bundles) {
    Manager::UsedAssetBundle = bundles;
    std::string name;
    const bool split = Manager::processPath(path, name);
    return path + (split ? " $ " : " ") + name;
  };
  const auto url = [](Launcher::eTargetPlatform platform) {
    Launcher::Instance()->TargetPlatform = int(platform);
    return ResourceCommon::GetURLPath("n", "<", ">") + ResourceCommon::GetStreamingAssetsPath("n");
  };
  GetFolders().data = "D";
  GetFolders().packaged = "P";
  Manager::RESROOT = "R/";
  AssetInfo info;
  info.Path = "UI\\v1.2/town.PREFAB";
  info.Guid = "G";
  using C = ResourceCommon;
  using enum Launcher::eTargetPlatform;
  const std::pair<std::string, const char*> cases[] = {
      {processed("a$b$c", true), "a $ c"},
      {processed("a$$b$c", false), "a//b $ c"},
      {processed("a/b.c", false), "a/b.c b.c"},
      {C::GetResourceName("a.b.c"), "a"},
      {C::GetFileName("a\\b.c.d", true), "b.c"},
      {C::GetFileName("a.b/c", true) + C::GetFileName("c.d", false) + C::GetFolder("c"), ""},
      {url(Android), "<R/n>D!assets/n.bytes"},
      {url(Windows), "<D/StreamingAssets/n>P/n.bytes"},
      {url(WebGl), "<>P/n.bytes"},
      {info.SavePath(), "Assets/StreamingAssets/StreamingResources/UI/v1.2/G"},
      {info.PathWithOutSuffix() + " " + info.NameWithOutSuffix(), "UI\\v1.2/town town"}};
  for (const auto& [got, expected] : cases) EXPECT_EQ(got, expected);
  EXPECT_TRUE(info.isPrefab() && !info.isShader());
  Manager::Instance()->Dispose();
}

}  // namespace
