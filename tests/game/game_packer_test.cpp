#include "game/game_packer.h"

#include <gtest/gtest.h>

#include "assets/asseter.h"
#include "assets/bundle/game_loader.h"
#include "assets/bundle/paths.h"
#include "base/error_of.h"
#include "base/files.h"
#include "base/temporary_folder.h"
#include "platform/gpu/sprite.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"
#include "support/asset_files.h"
#include "support/caught_log.h"
#include "update/hotupdate/configuration.h"
#include "update/hotupdate/md5_map.h"

namespace {

using namespace Engine::Bundle;
using namespace platform;
using Engine::Ambrel::Asseter;
using Names = std::vector<std::string>;

class Packer : public testing::Test {
 protected:
  Packer() {  // forgets the sprites of earlier tests
    ProvideAssets(TypeOf<Sprite>(), [](std::string_view) { return nullptr; });
  }
  ~Packer() override {
    Asseter::Release();
    GetFolders() = before;
  }

  void Write(std::string_view name, std::string_view bytes) {
    ReplaceFile(place / ("open/" + std::string(name)), bytes);
  }
  Names Pack() { return PackGame(place / "open", place / "game"); }

  void Play() {
    Asseter::Release();
    GetFolders().packaged = place / "game";
    GetFolders().persistent = place / "downloaded";
    Asseter::Initialize(Make<AssetBundleLoader>(nullptr));
  }
  Shared<BundleDatabase> Database() {
    const auto database =
        AssetAs<BundleDatabase>(ObjectArchive::Open(place / "game/database.bundle")->Load("database"));
    database->Initialize();
    return database;
  }
  static std::string TextAt(std::string_view path) {
    return std::string(Asseter::LoadAsset<TextAsset>(path, nullptr)->bytes.View());
  }

  const Folders before = GetFolders();
  TemporaryFolder place;
  App app;
};

std::string Showing(std::string_view sprite) {
  return R"({"components": [{"class": "SpriteRenderer", "sprite": ")" + std::string(sprite) + R"("}]})";
}

TEST_F(Packer, EveryAssetOfTheDemoLoadsFromItsBundle) {
  PackGame("demo", place / "game");
  Play();
  const CaughtLog log;
  const Shared<BundleDatabase> database = Database();
  int assets = 0;
  for (const BundleInfo& bundle : database->BundleInfos())
    for (const AssetInfo& asset : bundle.assetInfos) assets += bool(Asseter::LoadAsset(asset.name, nullptr));
  for (const std::string& path : BuiltInResources().Paths())
    EXPECT_TRUE(BuiltInResources().Load(path)) << path;
  BuiltInResources().Unload(true);
  EXPECT_EQ(log.Text(), "");
  EXPECT_EQ(assets, database->assetHashMapCount + database->assetNameMapCount);
  EXPECT_GT(assets, 200);
  EXPECT_GE(database->assetNameMapCount, 2) << "the paths that share their hash";
  EXPECT_EQ(TextAt("LuaScripts/GameMain"), ReadFile("demo/scripts/GameMain.lua"));
}

TEST_F(Packer, BundlesAreFoldersAndNeedWhatTheirAssetsName) {
  Write("assets/Art/Near/face.png", PngOf(1, 1));
  Write("assets/Art/Far/hill.png", PngOf(1, 1));
  Write("assets/Icons/gold.png", PngOf(1, 1));
  Write("assets/Icons/unused.png", PngOf(1, 1));
  Write("assets/UI/hero.template.json", Showing("Art/Near/face"));
  Write("assets/UI/coin.template.json", Showing("Icons/gold"));
  Write("assets/mention.template.json", R"({"name": "Icons/gold"})");
  Write("bundles.json", R"([{"name": "Art", "persistent": true}, {"name": "Icons/gold"}])");
  Pack();

  const Shared<BundleDatabase> database = Database();
  std::string told;
  for (const BundleInfo& bundle : database->BundleInfos()) {
    told += std::string(bundle.Name()) + (bundle.Persistent() ? "!" : "") + "(";
    for (const int id : bundle.depends) told += " " + std::string(database->bundleInfos[id].Name());
    told += ") ";
  }
  EXPECT_EQ(told, "art!() icons() icons/gold() root() ui( icons/gold art) ");
}

TEST_F(Packer, TouchesOnlyWhatHasChanged) {
  Write("assets/A/a.txt", "a");
  Write("assets/B/b.txt", "b");
  Write("assets/C/c.txt", "c");
  Write("shaders/x.glsl", "");
  Write("bundles.json", R"([{"name": "A", "decryptor": "Engine.Bundle.BundleDefaultDecryptor"}])");
  EXPECT_EQ(Pack().size(), 5u);
  EXPECT_EQ(Pack(), Names());

  Write("assets/A/a.txt", "new");
  std::filesystem::remove_all(place / "open/assets/C");
  ReplaceFile(place / "game/shaders.bundle", "damaged");
  EXPECT_EQ(Pack(), (Names{"bundles/a.bundle", "database.bundle", "shaders.bundle", "bundles/c.bundle"}));
  Play();
  EXPECT_EQ(TextAt("A/a"), "new");
}

TEST_F(Packer, PublishesTheNextVersionAndTheShippedOneByTheMd5OfTheirBundles) {
  Write("assets/A/a.txt", "shipped");
  Write("assets/B/b.txt", "shipped");
  Write("assets/C/c.txt", "dropped");
  Write("resources/version.txt", "1.0");
  Write("update/assets/B/b.txt", "changed");
  Write("update/assets/0/new.txt", "added");
  Write("update/removed.txt", "assets/C\n\n");
  Write("update/resources/version.txt", "1.1");
  Pack();
  PackUpdate(place / "open", place / "open/update", place / "game", place / "server", "key");

  const auto config =
      Engine::Bundle::Update::UpdateConfig::Parse(ReadFile(place / "server/versions.txt").value());
  EXPECT_EQ(config.FindPlatform("key")->Version, "1.1");
  EXPECT_EQ(ReadFile(place / "server/1.1/version.txt"), "1.1");
  for (const auto& [version, bundles] :
       std::map<std::string, std::string>{{"1.0", "a:same b:same c:same "}, {"1.1", "0:new a:same b:new "}}) {
    const std::string database = place / ("server/" + version + "/database.bundle");
    const Engine::Bundle::Update::Md5Map offered(ObjectArchive::Open(database));
    std::string seen;
    for (int i = 0; i < offered.Count(); ++i) {
      const std::string name(offered.Bundle(i).Name());
      const std::string file = ReadFile(place / ("server/bundles/" + offered.Md5(i) + ".bundle")).value();
      seen += name + (file == ReadFile(place / ("game/bundles/" + name + ".bundle")) ? ":same " : ":new ");
    }
    EXPECT_EQ(seen, bundles);
  }
}

TEST_F(Packer, LaysNoSourceIntoTheServersFolder) {
  Write("update/scripts/Town.lua", "retrun");  // ends the packing while the source is in use
  Pack();
  EXPECT_ANY_THROW(
      PackUpdate(place / "open", place / "open/update", place / "game", place / "server", "key"));
  EXPECT_FALSE(std::filesystem::exists(place / "server"));
}

TEST_F(Packer, KeepsPublishedBundlesWhileAVersionListsThem) {
  Write("assets/A/a.txt", "shipped");
  Write("resources/version.txt", "1.0");
  Pack();
  const auto publish = [&](const std::string& number) {  // the bundles that were deleted for it
    Write("update/resources/version.txt", number);
    Write("update/assets/A/a.txt", number);
    int deleted = 0;
    for (const std::string& name :
         PackUpdate(place / "open", place / "open/update", place / "game", place / "server", "key"))
      deleted += name.starts_with("bundles/") && !ReadFile(place / ("server/" + name));
    return deleted;
  };
  const std::string damaged = place / "server/other/database.bundle";
  EXPECT_EQ(publish("1.1"), 0);
  EXPECT_EQ(publish("1.2"), 0);
  ReplaceFile(damaged, "foreign");
  std::filesystem::remove_all(place / "server/1.1");
  {
    const CaughtLog log;
    EXPECT_EQ(publish("1.3"), 0) << "what the damaged database lists is unknown";
    EXPECT_NE(log.Text().find(damaged), std::string::npos);
  }
  std::filesystem::remove(damaged);
  EXPECT_EQ(publish("1.3"), 1);
  const std::filesystem::directory_iterator left(place / "server/bundles");
  EXPECT_EQ(std::distance(left, {}), 3) << "those of 1.0, 1.2 and 1.3";
}

TEST_F(Packer, NamesWhatAnUpdateDoesNotBring) {
  Write("assets/A/a.txt", "");
  Write("shaders/x.glsl", "");
  Write("resources/version.txt", "1.0");
  Write("update/resources/version.txt", "1.1");
  Write("update/resources/logo.png", PngOf(1, 1));
  Write("update/script/Town.lua", "");
  Write("update/scripts/Town.lua", "");
  Write("update/removed.txt", "assets/A/a.txt\r\nassets/B\nshaders/x.glsl\n../game\n");
  Pack();
  const CaughtLog log;
  PackUpdate(place / "open", place / "open/update", place / "game", place / "server", "key");
  for (const std::string name : {"resources/logo.png", "script", "removed.txt, assets/B",
                                 "removed.txt, shaders/x.glsl", "removed.txt, ../game"})
    EXPECT_NE(log.Text().find("/update/" + name + ": "), std::string::npos) << name;
  EXPECT_EQ(log.entries.size(), 5u) << log.Text();
}

TEST_F(Packer, TakesFilesAsEditorsLeaveThem) {
  const std::string mark = "\xEF\xBB\xBF";
  Write("assets/A/a.template.json", mark + R"({"name": "A"})");
  Write("assets/A/a.template.json~", "");
  Write("scripts/Home.lua", mark + "return 1");
  Write("scripts/Home.lua~", "retrun");
  Write("sheets/AudioConfig.json", mark + R"([{"id": 1}])");  // and no sheets/alternate
  Write("settings/sdk.json", mark + "{}");
  Write("bundles.json", mark + "[]");
  Pack();
  Play();
  EXPECT_TRUE(Asseter::LoadAsset("A/a", nullptr));
  EXPECT_EQ(TextAt("LuaScripts/Home"), "return 1");
  EXPECT_EQ(Archive::Open(place / "game/settings.bundle")->Load("sdk.json"), "{}");
}

TEST_F(Packer, AnUpdateThatChangesBundlesNeedsAHigherNumber) {
  Write("assets/A/a.txt", "shipped");
  Write("resources/version.txt", "1.1");
  Write("update/resources/version.txt", "1.1");
  Pack();
  const CaughtLog log;
  const auto publish = [&] {
    return ErrorOf([&] {
             PackUpdate(place / "open", place / "open/update", place / "game", place / "server", "key");
           })
        .value_or("published");
  };
  EXPECT_EQ(publish(), "published");  // nothing has changed
  Write("update/assets/A/a.txt", "changed");
  for (const auto& [number, isRefused] : {std::pair("1.0.9", true), {"1.1", true}, {"1.1.0", false}}) {
    Write("update/resources/version.txt", number);
    EXPECT_EQ(publish().find("update/resources/version.txt: ") != std::string::npos, isRefused) << number;
  }
  EXPECT_EQ(log.Text(), "");
  Write("update/assets/A/a.txt", "changed again");  // what was only published may be replaced
  EXPECT_EQ(publish(), "published");
  EXPECT_NE(log.Text().find("1.1.0 was published before"), std::string::npos) << log.Text();
}

TEST_F(Packer, RefusesAGameThatWouldNotLoad) {
  const std::tuple<const char*, std::string, const char*> cases[] = {
      {"assets/A/x.docx", "", "A/x.docx: no kind of asset ends like that"},
      {"assets/A/face.txt", "", "A/face"},
      {"assets/A/x.template.json", Showing("gone"), "there is no Sprite \"gone\""},
      {"resources/x.template.json", Showing("A/face"), "there is no Sprite \"A/face\""},
      {"assets/A/x.template.json", Showing("B/face"), "bundles need each other: a -> b -> a"},
      {"assets/A/x.template.json", R"({"components": [{"class": "TextMesh", "fontSize": "22"}]})",
       "a number expected"},
      {"assets/A/horn.ogg", "no sound at all", "A/horn.ogg: "},
      {"assets/A/fade.clip.json", R"({"track": []})", "AnimationClip has no field track"},
      {"settings/sdk.json", "{\"center\" 5}", "settings/sdk.json: bad JSON, line 1"},
      {"scripts/Town.lua", "local Town = {}\nretrun Town", "Town.lua:2: syntax error"},
      {"bundles.json", R"([{"name": "A", "persistant": true}])", "persistant"},
  };
  Write("assets/A/face.png", PngOf(1, 1));
  Write("assets/B/face.png", PngOf(1, 1));
  Write("assets/B/y.template.json", Showing("A/face"));
  for (const auto& [file, bytes, why] : cases) {
    Write(file, bytes);
    const std::string error = ErrorOf([&] { Pack(); }).value_or("no error");
    EXPECT_NE(error.find(why), std::string::npos) << error;
    std::filesystem::remove(place / ("open/" + std::string(file)));
  }
  EXPECT_FALSE(std::filesystem::exists(place / "game"));
}

}  // namespace
