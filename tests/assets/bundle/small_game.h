// A small set of bundles behind Asseter, and functions that report what is open, loaded and answered.
#pragma once

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <thread>

#include "assets/asseter.h"
#include "assets/bundle/game_loader.h"
#include "base/clock.h"
#include "base/error_of.h"
#include "platform/gpu/renderer.h"
#include "platform/scene/app.h"
#include "support/asset_files.h"
#include "support/bundle_set.h"
#include "support/caught_log.h"

namespace Engine::Bundle {

using namespace platform;
using Ambrel::Asseter, Ambrel::BindId;

class SmallGame : public testing::Test {
 protected:
  SmallGame() { AssetBundleLoader::bindIdCache = 1; }
  ~SmallGame() override {
    Asseter::Release();
    AssetBundleLoaderEx::LoadImp = nullptr;
  }

  std::vector<PackedBundle> bundles{
      BundleOf({.name = "icons"},
               {{"icons.png", PngOf(4, 4)},
                {"icons.picture.json", R"({"sprites": [{"name": "gold"}, {"name": "wood"}]})"}}),
      BundleOf({.name = "texts"}, {{"hello.txt", "shipped"}, {"Aa.txt", "first"}, {"BB.txt", "second"}}),
      BundleOf({.name = "town", .depends = {"icons", "texts"}},
               {{"town.template.json", Showing("icons:gold")}, {"motto.txt", "ever onward"}}),
      BundleOf({.name = "camp", .depends = {"icons"}},
               {{"camp.template.json", Showing("icons:wood")},
                {"goods.atlas.json", R"({"sprites": ["icons:wood", "icons:gold"]})"}})};

  static std::string Showing(std::string_view sprite) {
    return fmt::format(
        R"({{"name": "House", "components": [{{"class": "SpriteRenderer", "sprite": "{}"}}]}})", sprite);
  }
  PackedBundle& Packed(std::string_view name) {
    return *std::ranges::find(bundles, name, &PackedBundle::name);
  }
  void AddTexts(int count) {  // the bundles "0", "1" and so on, each with a text of the same name
    for (int i = 0; i < count; ++i)
      bundles.push_back(BundleOf({.name = std::to_string(i)}, {{std::to_string(i) + ".txt", "text"}}));
  }

  void Start() {
    WriteBundles(GetFolders().packaged, bundles);
    Install();
  }
  void Install(RuntimeBundleInfo::Archive database = {}) {
    loader = Make<AssetBundleLoaderEx>(strategy, nullptr, false, database);
    loader->OnBundleLoaded +=
        [this](RuntimeBundleInfo& bundle) { story += fmt::format("+{} ", bundle.Name()); };
    loader->OnBundleUnloaed +=
        [this](RuntimeBundleInfo& bundle) { story += fmt::format("-{} ", bundle.Name()); };
    Asseter::Initialize(loader);
  }

  std::string Story() { return std::exchange(story, ""); }  // since the last call
  std::string Open() const {  // the open bundles, each with its number of references
    std::string text;
    for (const auto& bundle : loader->OpenBundles()) text += bundle->ToString() + " ";
    return text;
  }
  static std::string TextOf(std::string_view path, Binder holder = {}) {
    const auto text = Asseter::LoadAsset<TextAsset>(path, holder);
    return text ? std::string(text->bytes) : "none";
  }

  // Callbacks that append their result to `answers`.
  Ambrel::AssetCallback Note() {
    return [this](Asset asset, BindId id) { answers += fmt::format("{}#{} ", NameOfAsset(asset), int(id)); };
  }
  Ambrel::AssetsCallback NoteAll() {
    return [this](Assets assets, BindId id) {
      answers += fmt::format("{}#{} ", assets ? "[" + NamesOf(assets) + "]" : "absent", int(id));
    };
  }
  std::string Answers() {  // waits for all loads; no game time passes
    for (const double end = SteadySeconds() + 60;
         !loader->uncompleteLoadAssetsMap.empty() && SteadySeconds() < end;) {
      app.Step(0);
      std::this_thread::yield();
    }
    return std::exchange(answers, "");
  }

  EmptyFolders folders;
  App app;
  CaughtLog log;
  const Ref<SceneObject> holder = SceneObject::Create("Holder");
  const Shared<FixedTimeCheckRecycleStrategy> strategy = Make<FixedTimeCheckRecycleStrategy>();
  Shared<AssetBundleLoaderEx> loader;
  std::string story, answers;
};

}  // namespace Engine::Bundle
