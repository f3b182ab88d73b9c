#include "app/load_register.h"

#include <gtest/gtest.h>

#include "assets/asseter.h"
#include "assets/resources_loader.h"
#include "base/files.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "support/asset_files.h"
#include "support/caught_log.h"

namespace {

using namespace Engine::Ambrel;
using namespace platform;

struct WatchedLoader : ResourcesLoader {
  using ResourcesLoader::ResourcesLoader;
  Binder binder;
  void LoadAssetAsync(std::string_view path, std::string_view name, Binder holder,
                      AssetCallback done) override {
    ResourcesLoader::LoadAssetAsync(path, name, binder = holder, done);
  }
};

class LoaderHooks : public testing::Test {
 protected:
  LoaderHooks() {
    Asseter::Initialize(loader);
    hooks.Initialize();
  }
  ~LoaderHooks() override {
    hooks.Release();
    Asseter::Release();
  }

  App app;
  CaughtLog log;
  LoadRegister& hooks = *LoadRegister::instance;
  Shared<WatchedLoader> loader = Make<WatchedLoader>(ArchiveWith({
      {"plain.material.json", R"({"shader": "UI/Default"})"},
      {"click.ogg", *ReadFile("demo/assets/Sounds/click.ogg")},
      {"flag.template.json", "{}"},
  }));
};

TEST_F(LoaderHooks, MaterialsWithoutAHolderAreHeldByTheRegister) {
  std::string told;
  const auto tell = [&](Shared<Material> material) { told += material ? material->name + " " : "none "; };
  const Ref<SceneObject> holder = SceneObject::Create("holder");
  TolvekBridge::ShaderBridge::LoadMaterial("plain", holder, tell);
  EXPECT_EQ(loader->binder, Binder(holder));
  hooks.Release();
  TolvekBridge::ShaderBridge::LoadMaterial("click", nullptr, tell);
  EXPECT_EQ(loader->binder.Get(), &hooks);
  EXPECT_EQ(told, "plain none ");
}

TEST_F(LoaderHooks, AddedShadersCountOnlyWithBundles) {
  const auto first = Make<Shader>();
  hooks.AddShaderDic("UI/Default", first);
  hooks.AddShaderDic("UI/Default", Make<Shader>());
  Launcher::Instance()->UseBundle = false;
  EXPECT_EQ(hooks.CustomGetShaderFunc("UI/Default"), Shader::Find("UI/Default"));
  Launcher::Instance()->UseBundle = true;
  EXPECT_EQ(hooks.CustomGetShaderFunc("UI/Default"), first);
  EXPECT_FALSE(hooks.CustomGetShaderFunc("Nope"));
  EXPECT_TRUE(log.Text().ends_with("[All Shader 存在相同的Key]UI/Default\n[没找到对应的Shder]\n"))
      << log.Text();
}

TEST_F(LoaderHooks, SoundsAndObjectsFromScripts) {
  OpenScripts();
  EXPECT_NO_THROW(RunScript(R"(
    local hooks, told = CS.LoadRegister.instance, ""
    local function Tell(asset) told = told .. (asset and asset.name or "none") .. " " end
    for _, path in ipairs{"click", "gone", "plain"} do hooks:LoadAudioClip(path, nil, Tell) end
    assert(told == "click none ", told)
    told = ""
    for _, path in ipairs{"flag", "gone", "plain"} do hooks:RMLoadObject(path, Tell) end
    assert(told == "flag(Clone) none plain ", told)
    assert(select(2, pcall(hooks.LoadMaterial, hooks, "", nil, Tell)):find("assetPath"))
  )"));
  CloseScripts();
}

}  // namespace
