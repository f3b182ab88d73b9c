// Asseter over the loader of built-in resources, and the components that show assets through it.
#include "assets/asseter.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "assets/asset_binding.h"
#include "assets/load_texture_to_material.h"
#include "assets/resources_loader.h"
#include "base/error_of.h"
#include "platform/assets/data_assets.h"
#include "platform/gpu/renderer.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "support/asset_files.h"
#include "support/caught_log.h"

namespace {

using namespace Engine::Ambrel;
using namespace platform;

struct Monitor : IAssetLoadMonitor {
  std::string told;
  void AssetLoadComplete(std::string_view path, std::string_view name, bool sync, Asset asset, double,
                         double) override {
    told += fmt::format("{}:{} {} {}; ", path, name, sync, bool(asset));
  }
  void SubAssetsLoadComplete(std::string_view path, bool sync, Assets assets, double, double) override {
    told += fmt::format("{} {} {}; ", path, sync, assets.size());
  }
  void BeforeInstantiate(Asset) override { told += "before "; }
  void AfterInstantiate() override { told += "after "; }
};

// Answers when the test lets it; bind ids count from 1.
struct SlowLoader : ResourcesLoader {
  using ResourcesLoader::ResourcesLoader;
  std::vector<std::function<void()>> answers;
  std::vector<BindId> released;

  void LoadAssetAsync(std::string_view path, std::string_view name, Binder, AssetCallback callback) override {
    BindId unused;
    answers.push_back([callback, asset = LoadAsset(path, name, nullptr, unused),
                       id = BindId(answers.size() + 1)] { callback(asset, id); });
  }
  bool Unbind(BindId bindId) override { return released.push_back(bindId), true; }
};

class Facade : public testing::Test {
 protected:
  Facade() {
    Asseter::Initialize(Make<ResourcesLoader>(files));
    Asseter::AssetLoadMonitor = monitor;
  }
  ~Facade() override {
    Asseter::OnInitialized = Asseter::OnReleased = nullptr;
    Asseter::AssetReplace = nullptr;
    Asseter::DebugMode = false;
    Asseter::Release();
  }
  Shared<SlowLoader> AnswerSlowly() {
    const auto loader = Make<SlowLoader>(files);
    Asseter::Release();
    Asseter::Initialize(loader);
    return loader;
  }

  App app;
  CaughtLog log;
  Shared<Monitor> monitor = Make<Monitor>();
  Shared<ObjectArchive> files = ArchiveWith({
      {"hello.txt", "hi"},
      {"En/hello.txt", "hello"},
      {"face.png", PngOf(2, 2)},
      {"icons.png", PngOf(4, 4)},
      {"icons.picture.json",
       R"({"sprites": [{"name": "wood"}, {"name": "gold", "pixelsPerUnit": 1}, {"name": "gold"}]})"},
      {"all.atlas.json", R"({"sprites": ["icons:gold"]})"},
      {"plain.material.json", R"({"shader": "UI/Default"})"},
      {"flag.template.json",
       R"({"position": [1, 2, 3], "components": [{"class": "SpriteRenderer", "sprite": "face"}]})"},
  });
};

TEST_F(Facade, HasOneLoaderAtATime) {
  const Shared<IAssetLoader> first = Asseter::Loader();
  std::string told;
  Asseter::OnInitialized = [&] { told += "on "; };
  Asseter::OnReleased = [&] { told += "off "; };
  EXPECT_EQ(ErrorOf([&] { Asseter::Initialize(Make<ResourcesLoader>(files)); }), "重复初始化");
  EXPECT_EQ(ErrorOf([] { Asseter::Initialize(nullptr); }), "loader");
  EXPECT_EQ(Asseter::Loader(), first);

  Asseter::Release();
  Asseter::AssetLoadMonitor = monitor;
  Asseter::Release();
  EXPECT_FALSE(Asseter::AssetLoadMonitor);
  EXPECT_THROW(Asseter::LoadAsset("hello", nullptr), std::logic_error);
  const Ref<SceneObject> object = SceneObject::Create("doomed");
  Asseter::DestroyImmediate(object);
  EXPECT_FALSE(object);
  Asseter::Destroy(object);
  app.Run(1);
  EXPECT_FALSE(SceneObject::Find("ResourcesLoaderBehaviourBrige"));

  Asseter::Initialize(first);
  EXPECT_EQ(told, "off off on ");
  EXPECT_TRUE(SceneObject::Find("ResourcesLoaderBehaviourBrige"));
}

TEST_F(Facade, ChecksPathsBeforeItRewritesThem) {
  Asseter::AssetReplace = [](std::string_view path) { return "En/" + std::string(path); };
  const std::pair<std::function<void()>, const char*> refused[] = {
      {[] { Asseter::LoadAsset("", nullptr); }, "assetPath"},
      {[] { Asseter::LoadAllSubAssets("", nullptr); }, "assetPath"},
      {[] { Asseter::LoadAssetAsync("", nullptr, nullptr); }, "assetPath"},
      {[] { Asseter::LoadAllSubAssetsAsync("", nullptr, nullptr); }, "assetPath"},
      {[] { Asseter::Bind("", nullptr); }, "assetPath"},
      {[] { Asseter::Bind("hello", nullptr); }, "referenceBinder"},
      {[] { Asseter::Instantiate(nullptr, nullptr); }, "template"},
  };
  for (const auto& [call, error] : refused) EXPECT_EQ(ErrorOf(call), error);

  EXPECT_EQ(Asseter::LoadAsset<TextAsset>("hello", nullptr)->bytes, "hello");
  Asseter::LoadAssetAsync("hello", nullptr, nullptr);
  Asseter::LoadAllSubAssets("hello", nullptr);
  EXPECT_EQ(monitor->told, "En/hello: true true; En/hello: true true; En/hello true 0; ");
}

TEST_F(Facade, TypedLoadsOfAnotherClass) {
  EXPECT_THROW(Asseter::LoadAsset<Texture>("hello", nullptr), InvalidCast);
  EXPECT_FALSE(Asseter::LoadAsset<Texture>("gone", nullptr));
  std::string told;
  for (const char* path : {"hello", "face"}) {
    Asseter::LoadAssetAsync<Texture>(path, nullptr, [&](Shared<Texture> texture, BindId bindId) {
      told += fmt::format("{} {}; ", bool(texture), bindId);
    });
  }
  EXPECT_EQ(told, "false -1; true -1; ");
}

TEST_F(Facade, CopiesInEveryForm) {
  const Ref<SceneObject> flag = Asseter::LoadAsset<SceneObject>("flag", nullptr),
                         hill = SceneObject::Create("hill");
  hill->SetLocalPosition({10, 0, 0});
  monitor->told.clear();
  EXPECT_EQ(Asseter::Instantiate(flag, {0, 5, 0}, {}, hill)->Position(), (Vec3{10, 5, 0}));
  EXPECT_EQ(monitor->told, "before before after after ");
  EXPECT_EQ(Asseter::Instantiate(flag, hill)->Position(), (Vec3{11, 2, 3}));
  EXPECT_EQ(Asseter::Instantiate(flag, hill, true)->Position(), (Vec3{1, 2, 3}));
  EXPECT_EQ(hill->ChildCount(), 3);

  const Ref<SpriteRenderer> renderer = Asseter::Instantiate(flag->Get<SpriteRenderer>());
  EXPECT_TRUE(renderer->IsRunning());
  EXPECT_EQ(renderer->object->name, "flag(Clone)");
  EXPECT_EQ(Asseter::Instantiate(renderer->sprite)->name, "face(Clone)");
  const Shared<Material> plain = Asseter::LoadAsset<Material>("plain", nullptr),
                         copy = Asseter::Instantiate(plain);
  EXPECT_TRUE(copy && copy != plain);
  EXPECT_THROW(Asseter::Instantiate(renderer->sprite->texture), std::invalid_argument);
}

TEST_F(Facade, ResourcesKeepTheirSubAssetTables) {
  EXPECT_EQ(NamesOf(Asseter::LoadAllSubAssets("icons", nullptr)), "wood gold");
  EXPECT_EQ(Asseter::LoadAsset<Sprite>("icons", "gold", nullptr)->pixelsPerUnit, 1)
      << "the first of a name stays";
  EXPECT_EQ(Asseter::LoadAsset<Sprite>("all", "gold", nullptr)->name, "gold(Clone)");
  EXPECT_TRUE(Asseter::LoadAllSubAssets("hello", nullptr)) << "empty, but there";
  EXPECT_FALSE(Asseter::LoadAllSubAssets("gone", nullptr));
  EXPECT_EQ(log.Text(), "");

  Asseter::Release();
  Asseter::Initialize(Make<ResourcesLoader>(files));
  EXPECT_EQ(Asseter::LoadAllSubAssets("all", nullptr).size(), 0);
  EXPECT_FALSE(Asseter::LoadAsset("all", "gold", nullptr)) << "the empty table has stayed";
  EXPECT_FALSE(Asseter::LoadAsset("gone", nullptr));
  EXPECT_FALSE(Asseter::LoadAsset("gone", nullptr));
  EXPECT_EQ(log.Text(), "资源加载失败:all->gold\n资源加载失败:gone\n资源加载失败:gone\n");
}

TEST_F(Facade, ResourcesAnswerLateOnlyWhenTheyReadATable) {
  std::string told;
  const AssetCallback one = [&](Asset asset, BindId) { told += NameOfAsset(asset) + "; "; };
  const AssetsCallback all = [&](Assets assets, BindId) { told += "[" + NamesOf(assets) + "] "; };
  Asseter::LoadAssetAsync("icons", "gold", nullptr, one);
  Asseter::LoadAssetAsync("icons", "wood", nullptr, one);
  Asseter::LoadAssetAsync("hello", nullptr, one);
  Asseter::LoadAllSubAssetsAsync("face", nullptr, all);
  Asseter::LoadAllSubAssetsAsync("icons", nullptr, all);
  EXPECT_EQ(told, "wood; hello; [wood gold] ");
  told.clear();
  app.Run(1);
  EXPECT_EQ(told, "gold; [face] ");
}

TEST_F(Facade, ABindingShowsOnlyTheNewestAnswer) {
  const Shared<SlowLoader> loader = AnswerSlowly();
  const Ref<SceneObject> holder = SceneObject::Create("holder");
  AssetBinding binding;
  std::string shown;
  const auto ask = [&](const char* name) {
    binding.Load<Sprite>(holder, "icons", name, [&](Shared<Sprite> sprite) { shown += sprite->name; });
  };
  ask("wood");
  ask("gold");
  loader->answers[1]();
  loader->answers[0]();
  EXPECT_EQ(binding.bindId, 2);
  ask("wood");
  EXPECT_EQ(loader->released, (std::vector<BindId>{1, 2}));
  DestroyNow(holder);
  loader->answers[2]();
  EXPECT_EQ(shown, "gold");
}

TEST_F(Facade, AMaterialKeepsItsTextureUntilTheNextIsThere) {
  const Shared<SlowLoader> loader = AnswerSlowly();
  const auto component = SceneObject::Create("wall")->Add<LoadTextureToMaterial>();
  const Shared<Material> material = component->material = Make<Material>("UI/Default");
  component->LoadTexture("face");
  component->LoadTexture("face");
  loader->answers.at(0)();
  component->LoadTexture("gone");
  component->LoadTexture("icons");
  ASSERT_EQ(loader->answers.size(), 3u);
  loader->answers[1]();
  EXPECT_EQ(material->Picture("_MainTex")->name, "face");
  EXPECT_EQ(loader->released, std::vector<BindId>{2}) << "the late answer's own";
  loader->answers[2]();
  EXPECT_EQ(material->Picture("_MainTex")->name, "icons");
  EXPECT_EQ(loader->released, (std::vector<BindId>{2, 1}));
}

TEST_F(Facade, FromScripts) {
  OpenScripts();
  EXPECT_NO_THROW(RunScript(R"lua(
    local Asseter, hill = CS.Engine.Ambrel.Asseter, CS.platform.SceneObject.Create("hill")
    local text, bindId = Asseter.LoadAsset("hello", hill)
    assert(text.text == "hi" and text.name == "hello" and bindId == -1)
    assert(Asseter.LoadAsset("icons", "gold", hill).name == "gold" and Asseter.LoadAsset("icons", nil, hill):Width() == 4)
    assert(#Asseter.LoadAllSubAssets("icons", nil) == 2 and Asseter.LoadAllSubAssets("gone", nil) == nil)
    assert(select(2, pcall(Asseter.LoadAsset, nil, hill)):find("assetPath$"))
    local told = ""
    Asseter.LoadAssetAsync("icons", "wood", nil, function(asset, id) told = told .. asset.name .. id end)
    Asseter.LoadAllSubAssetsAsync("icons", nil, function(assets) told = told .. #assets end)
    assert(told == "wood-12", told)
    assert(Asseter.LoadAsset("all", nil):GetSprite("gold").name == "gold(Clone)")

    local flag = Asseter.LoadAsset("flag", nil)
    local material = Asseter.Instantiate((Asseter.LoadAsset("plain", nil)))
    Asseter.DestroyImmediate(Asseter.Instantiate(flag, hill))
    Asseter.Instantiate(flag, hill, true)
    assert(hill:ChildCount() == 1 and Asseter.Bind("flag", hill) == -1 and Asseter.Unbind(7))
    local wall = hill:AddComponent("LoadTextureToMaterial")
    wall.material = material
    wall:LoadTexture("face")
    assert(material:GetTexture("_MainTex").name == "face")

    Asseter.AssetReplace = function(path) return "En/" .. path end
    assert(Asseter.LoadAsset("hello", nil).text == "hello")
    assert(Asseter.Now == 0)
    Asseter.DebugMode = true
    assert(Asseter.Now > 1e9 and Asseter.Loader:Unbind(1))
    assert(not pcall(function() Asseter.Loader = nil end))
    Asseter.Release()
    assert(Asseter.Loader == nil)
  )lua"));
  CloseScripts();
}

}  // namespace
