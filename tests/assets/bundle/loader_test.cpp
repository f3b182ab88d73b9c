// Opening bundles, synchronous loads, and what keeps a bundle open.
#include "assets/bundle/small_game.h"
#include "base/methods.h"
#include "platform/device/device.h"
#include "platform/device/signature.h"
#include "platform/scene/templates.h"

namespace Engine::Bundle {
namespace {

using BundleLoader = SmallGame;

// A synchronous load opens the bundle before its dependencies, an asynchronous one after them.
// `Story` tells what opened and closed since it was last asked.
TEST_F(BundleLoader, EachWalkHasItsOrderAndCountsADependencyOnce) {
  Start();
  EXPECT_EQ(ErrorOf([&] { loader->Initialize(); }), "重复初始化");
  const auto town = Asseter::LoadAsset<SceneObject>("town", nullptr);
  EXPECT_EQ(town->Get<SpriteRenderer>()->sprite.Get(), Asseter::LoadAsset("icons", "gold", nullptr).Get());
  EXPECT_EQ(Story(), "+town +icons +texts ");
  Asseter::LoadAssetAsync("motto", nullptr, Note());
  Asseter::LoadAsset("camp", holder);
  EXPECT_EQ(Answers(), "motto#-1 ");
  // The numbers count dependent bundles and copies, not holders. "icons" has 2, one for "town" and
  // one for "camp", although two loads went through "town"; "camp" shows 0 while `holder` keeps it
  // open.
  EXPECT_EQ(Open(), "icons:2 texts:1 town:0 camp:0 ");

  // Nothing holds "town", so it goes together with "texts", which it alone needed. "icons" stays
  // for "camp" until the holder is destroyed.
  Asseter::ForceAssetRecyleCheck();
  EXPECT_EQ(Story(), "+camp -texts -town ");
  EXPECT_FALSE(town);
  DestroyNow(holder);
  Asseter::ForceAssetRecyleCheck();
  EXPECT_EQ(Story(), "-icons -camp ");

  Asseter::LoadAssetAsync("town", nullptr, Note());
  EXPECT_EQ(Story(), "+texts +icons +town ");
  EXPECT_EQ(Open(), "icons:1 texts:1 town:0 ");
  EXPECT_EQ(log.Text(), "");
}

TEST_F(BundleLoader, BindIds) {
  Packed("icons").basic = Packed("camp").basic = Packed("camp").preload = true;
  Start();
  EXPECT_EQ(Open(), "icons:1 camp:0 ");
  EXPECT_EQ(Asseter::Bind("hello", holder), -1);  // bundle not open

  // The upper half of an id is the bundle's id and the lower half a running number: the first
  // binding, in bundle 1, is 1 << 32 | 1 = 4294967297. "camp" is marked `preload` and gets -1
  // despite its holder, as does a path that is not found.
  const std::pair<const char*, BindId> cases[] = {
      {"hello", 1ll << 32 | 1}, {"icons", 2}, {"camp", -1}, {"town", 2ll << 32 | 3}, {"nothing", -1}};
  for (const auto& [path, expected] : cases) {
    BindId id = 0;
    Asseter::LoadAsset(path, holder, id);
    EXPECT_EQ(id, expected) << path;
    EXPECT_EQ(Asseter::Unbind(id), id != -1) << path;
    EXPECT_FALSE(Asseter::Unbind(id));
  }
  EXPECT_EQ(log.Text(), "未找到资源:nothing\n");
  // The running number is 4 because the two loads that gave -1 used none up. This binding is also
  // what keeps "texts" open through the check, with a count of 0.
  EXPECT_EQ(Asseter::Bind("hello", holder), 1ll << 32 | 4);
  Asseter::ForceAssetRecyleCheck();
  EXPECT_EQ(Open(), "icons:1 texts:0 camp:0 ");
}

// An object that lives through a restart binds a new picture, then unbinds its old one.
TEST_F(BundleLoader, ABindIdOfTheLastLoaderReleasesNothing) {
  BindId old, present;
  Start();
  Asseter::LoadAsset("hello", holder, old);
  Asseter::Release();
  Install();
  Asseter::LoadAsset("hello", holder, present);
  // Both ids bind the same asset in the same bundle. If the new loader numbered from 1 again, they
  // would be equal and this call would release the new binding.
  EXPECT_FALSE(Asseter::Unbind(old));
  EXPECT_TRUE(Asseter::Unbind(present));
}

TEST_F(BundleLoader, SubAssets) {
  // Puts the asset in the database but not in the archive, so the lookup succeeds and the load
  // itself fails.
  Packed("texts").assets.push_back({"lost", "not packed"});
  Start();
  const std::pair<const char*, const char*> cases[] = {
      {"icons", "gold wood"}, {"hello", "hello"}, {"goods", "wood(Clone) gold(Clone)"}, {"lost", ""}};
  for (const auto& [path, names] : cases) {
    BindId id;
    const Assets assets = Asseter::LoadAllSubAssets(path, holder, id);
    EXPECT_TRUE(assets);
    EXPECT_EQ(NamesOf(assets), names);
    // An empty result is still a valid list, but it binds nothing: its id is -1 and `Unbind`
    // refuses it.
    EXPECT_EQ(Asseter::Unbind(id), assets.size() > 0) << path;
  }
  EXPECT_TRUE(Asseter::LoadAsset("goods", "gold", nullptr));
  EXPECT_FALSE(Asseter::LoadAsset("icons", "stone", holder));
  EXPECT_FALSE(Asseter::LoadAsset("lost", holder));
  EXPECT_EQ(log.Text(), "加载资源失败:not packed\n资源加载失败:not packed\n");
  Asseter::ForceAssetRecyleCheck();
  // The failed loads were given a holder too, yet they leave no hold behind, so everything closes.
  EXPECT_EQ(Open(), "");
}

TEST_F(BundleLoader, AnAssetIsLoadedAgainOnlyWhenItWasDestroyed) {
  Start();
  const Asset first = Asseter::LoadAsset("hello", nullptr);
  EXPECT_EQ(Asseter::LoadAsset("HELLO", nullptr), first);
  // The bundle stays open, but its remembered object is dead; the next load has to notice this and
  // create the asset anew.
  DestroyNow(first);
  EXPECT_FALSE(first);
  EXPECT_EQ(TextOf("hello"), "shipped");
}

TEST_F(BundleLoader, OnlyItsOwnCopiesHoldABundle) {
  Start();
  Asseter::LoadAllSubAssets("camp", nullptr);  // creates the template in another way than LoadAsset
  const auto camp = Asseter::LoadAsset<SceneObject>("camp", nullptr);
  const auto hidden = SceneObject::Create("Hidden");
  hidden->SetActive(false);
  const auto first = Asseter::Instantiate(camp, holder), second = Asseter::Instantiate(camp);
  const auto uncounted = Instantiate(camp);
  Asseter::Instantiate(camp, hidden, true);
  // Counts `first`, `second` and the copy under the inactive parent, which counts without ever
  // being active. `uncounted` was made by the platform's own `Instantiate` and is left out.
  EXPECT_EQ(Open(), "icons:1 camp:3 ");

  Asseter::Destroy(first);
  EXPECT_EQ(Open(), "icons:1 camp:2 ");
  // The platform's `Destroy` takes effect in the next step, while `Asseter::Destroy` lowered the
  // count at once. The hidden copy goes with its parent and takes one off; `uncounted` takes off
  // nothing.
  Destroy(hidden);
  Destroy(uncounted);
  app.Step(0);
  EXPECT_EQ(Open(), "icons:1 camp:1 ");

  Asseter::Release();  // `second` outlives its loader
  EXPECT_FALSE(second->Get<SpriteRenderer>()->sprite);
  Install();
  EXPECT_EQ(ErrorOf([&] { Asseter::Instantiate(second, holder); }), "资源包未加载不能挂载该脚本:3");
  Asseter::LoadAsset("camp", nullptr);
  // `second` was counted by the previous loader, so destroying it must not lower the count of the
  // newly opened "camp" below 0.
  Asseter::DestroyImmediate(second);
  EXPECT_EQ(Open(), "icons:1 camp:0 ");
  EXPECT_EQ(log.Text(), "");
}

TEST_F(BundleLoader, ADownloadedBundleWins) {
  // The downloaded archive has other bytes than the one the database describes, so a recorded CRC
  // would not match it.
  Packed("texts").crc = false;
  Start();
  ReplaceFile(GetFolders().persistent + "/bundles/texts.bundle", PackArchive({{"hello.txt", "downloaded"}}));
  EXPECT_EQ(TextOf("hello"), "downloaded");
  // An open bundle keeps answering from the file it was opened with; it has to close before the
  // switch to packaged files shows.
  Asseter::ForceAssetRecyleCheck();
  loader->ForceLoadStreamingAssetsBundles = true;
  EXPECT_EQ(TextOf("hello"), "shipped");
}

TEST_F(BundleLoader, ADamagedBundleGivesNothingUntilItIsMendedAndRecycled) {
  Packed("texts").decryptor = BundleDefaultDecryptor::kTypeName;
  Start();
  const std::string path = GetFolders().packaged + "/bundles/texts.bundle", whole = Packed("texts").File();
  // A file cut short by three bytes, a missing file, and one of full length with a wrong last
  // byte.
  const std::optional<std::string> damages[] = {whole.substr(0, whole.size() - 3), std::nullopt,
                                                whole.substr(0, whole.size() - 1) + "!"};
  for (const auto& damage : damages) {
    // The first failing load is synchronous in one round and asynchronous in the other; both must
    // leave the same state.
    for (const bool later : {false, true}) {
      damage ? ReplaceFile(path, *damage) : void(std::filesystem::remove(path));
      log.entries.clear();
      if (!later) EXPECT_EQ(TextOf("hello", holder), "none");
      Asseter::LoadAssetAsync("hello", holder, Note());
      Asseter::LoadAllSubAssetsAsync("hello", holder, NoteAll());
      // No frame passes before this, so failed loads answer within the call. The single log entry
      // shows that the failure is remembered and the file not tried again for each request.
      EXPECT_EQ(std::exchange(answers, ""), "#-1 []#-1 ");
      ASSERT_EQ(log.entries.size(), 1u);
      EXPECT_TRUE(log.Text().starts_with("资源包加载失败:texts\n")) << log.Text();

      ReplaceFile(path, whole);
      // The file is whole again, but the remembered failure stands until a check discards it.
      EXPECT_EQ(TextOf("hello", holder), "none");
      Asseter::ForceAssetRecyleCheck();
      Asseter::LoadAssetAsync("hello", nullptr, Note());
      EXPECT_EQ(Answers(), "hello#-1 ");
      Asseter::ForceAssetRecyleCheck();
    }
  }
}

TEST_F(BundleLoader, OnlyALoadAtOncePreloadsAndTemplatesFindTheirDependencies) {
  Packed("town").preloadAllAssets = true;
  Start();
  Asseter::LoadAssetAsync("motto", nullptr, nullptr);
  Answers();
  EXPECT_EQ(loader->FindOpenBundle(2)->AssetsCount(), 1);
  // Closes "town", so that the synchronous load starts from a closed bundle. It then brings in
  // both assets, where the asynchronous one brought the one it was asked for.
  Asseter::ForceAssetRecyleCheck();
  TextOf("motto");
  EXPECT_EQ(loader->FindOpenBundle(2)->AssetsCount(), 2);
  EXPECT_EQ(Open(), "icons:1 texts:1 town:0 ");
  EXPECT_EQ(log.Text(), "");
}

TEST_F(BundleLoader, ListenersMayThrowRecycleAndLoad) {
  Start();
  loader->OnBundleLoaded += [](RuntimeBundleInfo&) {
    Asseter::ForceAssetRecyleCheck();
    throw std::runtime_error("a listener's");
  };
  EXPECT_TRUE(Asseter::LoadAsset("camp", nullptr));
  // One entry for "camp" and one for "icons": an exception from a listener is logged and the load
  // goes on. The check forced by the listener must also spare the bundles still being opened.
  EXPECT_EQ(log.entries.size(), 2u);

  loader->OnBundleUnloaed += [once = true](RuntimeBundleInfo&) mutable {
    // Without `once`, closing "camp" would open it again at every check and the last expectation
    // could not hold.
    if (std::exchange(once, false)) EXPECT_TRUE(Asseter::LoadAsset("camp", nullptr));
  };
  Asseter::ForceAssetRecyleCheck();
  EXPECT_EQ(Open(), "icons:1 camp:0 ");
  Asseter::ForceAssetRecyleCheck();
  EXPECT_EQ(Open(), "");
}

TEST_F(BundleLoader, MaterialsGetTheGamesOwnShader) {
  struct Packer : IBundleProcessor {  // gives a material the copy of a shader that its bundle would bring
    std::string shader;
    void ProcessBundle(ObjectArchive&) override {}
    Asset ProcessAsset(Asset asset) override {
      const auto packed = Make<Shader>();
      packed->name = shader;
      // The null entry makes sure that the search for shaders copes with empty material slots.
      asset.As<SceneObject>()->Child("Roof")->Get<Renderer>()->materials = {nullptr, Make<Material>(packed)};
      // An empty result leaves the loaded asset in use; the change was made in place.
      return {};
    }
  };
  const auto packer = Make<Packer>();
  bundles = {BundleOf({.name = "hut", .processor = "Packer"},
                      {{"hut.template.json",
                        R"({"children": [{"name": "Roof", "components": [{"class": "MeshRenderer"}]}]})"}})};
  BundleDatabase::CreateCustomProcessor = [packer](std::string_view) { return packer; };
  Start();
  BundleDatabase::CreateCustomProcessor = nullptr;

  const auto getsOwn = [&](bool native, const char* shader) {
    // Processing happens when an asset is loaded, so the bundle must close before new settings can
    // have an effect.
    Asseter::ForceAssetRecyleCheck();
    loader->UseNativeShater = native;
    packer->shader = shader;
    const auto roof = Asseter::LoadAsset<SceneObject>("hut", nullptr)->Child("Roof")->Get<Renderer>();
    return roof->materials[1]->GetShader() == Shader::Find(shader);
  };
  EXPECT_FALSE(getsOwn(false, "Sprites/Default"));
  EXPECT_TRUE(getsOwn(true, "Sprites/Default"));
  EXPECT_FALSE(getsOwn(true, "Unheard/Of"));
  EXPECT_EQ(log.Text(), "未找到shader\n");
}

TEST_F(BundleLoader, OnlySignedModulesRun) {
  using Processor = BundleAssembliesProcessor;
  const std::string key(64, '7');
  bundles = {BundleOf({.name = "code", .processor = std::string(Processor::kTypeName)},
                      {{"a.lua", Sign("good", key)},
                       {"b.lua", Sign("forged", std::string(64, '8'))},
                       {"c.lua", ""},
                       {"d.lua", Sign("bad", key)},
                       {"e.lua", Sign("nothing", key)},
                       {"f.png", PngOf(1, 1)}})};
  Start();
  std::string ran;
  bool fatal = false;
  Processor::LoadModule = [&](std::string_view, std::string_view code) {
    // Noted before anything is thrown, so `ran` lists the modules that were tried, not those that
    // succeeded. "b" has another key's signature and "c" is empty, so neither gets this far.
    ran += std::string(code) + " ";
    if (fatal) throw std::runtime_error("fatal");
    if (code == "bad") throw Processor::BadModule("no module");
    return code == "good";
  };
  const auto open = [&] {
    Asseter::ForceAssetRecyleCheck();
    log.entries.clear();
    ran = Asseter::LoadAsset("f", nullptr) ? ran : "failed";
    return std::exchange(ran, "");
  };
  EXPECT_EQ(open(), "");  // no key yet
  // With the key set, a `BadModule` or a false return is logged and the next module still runs.
  // Any other exception, as with `fatal` below, fails the whole bundle.
  Processor::CodeSigningKey = PublicKeyOf(key);
  EXPECT_EQ(open(), "good bad nothing ");
  EXPECT_EQ(log.Text(),
            "<color=#7FFFD4>[Bundle]</color> Load Assembly: a\n"
            "A code module is not signed with this build's key: b\nno module\n"
            "Failed to parse assemblies file: e\n"
            "<color=#7FFFD4>[Bundle]</color> Assemblies processing completed.\n");
  fatal = true;
  EXPECT_EQ(open(), "failed");

  // `fatal` is still set, so a load that does not fail proves that no module is run on iOS.
  const std::string system = std::exchange(Device().operatingSystem, "iOS 17");
  EXPECT_EQ(open() + log.Text(), "");
  Device().operatingSystem = system;
  // These are static and would carry over into later tests.
  Processor::LoadModule = nullptr;
  Processor::CodeSigningKey.clear();
}

// Forces a check in the middle of copying, before the new copy is complete.
struct Recycler : Component {
  void OnCreate() override { Asseter::ForceAssetRecyleCheck(); }
};
DESCRIBE(Recycler, Component) {}

// Forces a check while the asset is still being loaded.
struct RecyclingProcessor : IBundleProcessor {
  void ProcessBundle(ObjectArchive&) override {}
  Asset ProcessAsset(Asset asset) override { return Asseter::ForceAssetRecyleCheck(), asset; }
};

TEST_F(SmallGame, AForcedCheckSparesTheBundleThatIsBeingLoadedOrCopiedFrom) {
  bundles.push_back(BundleOf({.name = "mill", .processor = "recycling"},
                             {{"mill.template.json", R"({"components": [{"class": "Recycler"}]})"}}));
  BundleDatabase::CreateCustomProcessor = [](std::string_view) -> Shared<IBundleProcessor> {
    return Make<RecyclingProcessor>();
  };
  Start();
  BundleDatabase::CreateCustomProcessor = nullptr;
  // The asset is loaded without a holder, so nothing but the load and the copying in progress can
  // keep "mill" open during the two forced checks.
  const auto copy = Asseter::Instantiate(Asseter::LoadAsset<SceneObject>("mill", nullptr), holder);
  EXPECT_EQ(Open(), "mill:1 ");
  DestroyNow(copy);
  EXPECT_EQ(Open() + log.Text(), "mill:0 ");
}

}  // namespace
}  // namespace Engine::Bundle
