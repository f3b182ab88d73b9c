// A large game's bundles: finding an asset, loading the database, and recycling.
#include <fmt/format.h>

#include <random>

#include "assets/asseter.h"
#include "assets/bundle/loader.h"
#include "base/clock.h"
#include "benches/bench.h"
#include "platform/scene/app.h"
#include "platform/scene/scene.h"
#include "tests/support/bundle_set.h"

using namespace Engine::Bundle;
using namespace platform;
using Engine::Ambrel::Asseter, Engine::Ambrel::BindId;

namespace {

// Gives the path without an extension. BundlesOfTenTexts packs the files with ".txt" added, while
// the look-ups and loads pass this bare form: bundle 7, asset 7 is packed as
// "Heroes/hero_7/portrait_7.txt" and asked for as "Heroes/hero_7/portrait_7".
std::string PathOf(int bundle, int asset) { return fmt::format("Heroes/hero_{}/portrait_{}", bundle, asset); }

std::vector<PackedBundle> BundlesOfTenTexts(int count) {
  std::vector<PackedBundle> bundles;
  for (int bundle = 0; bundle < count; ++bundle) {
    std::vector<std::pair<std::string, std::string>> files;
    for (int asset = 0; asset < 10; ++asset) files.emplace_back(PathOf(bundle, asset) + ".txt", "");
    bundles.push_back(BundleOf({.name = fmt::format("heroes/hero_{}", bundle)}, files));
  }
  return bundles;
}

struct Game {
  explicit Game(int bundles) {
    WriteBundles(GetFolders().packaged, BundlesOfTenTexts(bundles));
    // The members are built before this body runs, so the folders, the app and the strategy
    // already exist when the bundles are written and the loader takes the strategy.
    Asseter::Initialize(Make<AssetBundleLoader>(strategy));
  }
  // Runs before the members are destroyed, so the Asseter is released while the strategy, the app
  // and the folders still exist.
  ~Game() { Asseter::Release(); }

  EmptyFolders folders;
  App app;
  Shared<FixedTimeCheckRecycleStrategy> strategy = Make<FixedTimeCheckRecycleStrategy>(2, 0, 50);
};

}  // namespace

FIGURE("assets.find", "ns") {
  const Shared<BundleDatabase> database = MakeDatabase(BundlesOfTenTexts(5000));
  database->Initialize();
  // The fixed seed repeats the same draws in every run of a build. The paths are made before the
  // timing, so formatting them isn't counted.
  std::mt19937 chance(1);
  std::vector<std::string> paths(5000);
  for (std::string& path : paths) path = PathOf(int(chance() % 5000), int(chance() % 10));
  return Nanoseconds(
      [&] {
        for (const std::string& path : paths) Keep(database->GetAssetInfo(path)->id);
      },
      double(paths.size()));
}

FIGURE("assets.cached_load", "ns") {  // with a binding, which is released again
  const Game game(100);
  const std::string path = PathOf(7, 7);
  const auto holder = SceneObject::Create("Holder");
  // This load comes before the timing, so the timed calls ask for a path that was loaded once
  // already. Each of them unbinds only the id its own callback receives, and the holder stays
  // alive throughout.
  Asseter::LoadAsset(path, holder);
  return Nanoseconds(
      [&] { Asseter::LoadAssetAsync(path, holder, [](Asset, BindId id) { Asseter::Unbind(id); }); });
}

FIGURE("assets.database", "ms") {  // from the file to the first look-up, and freed again
  const EmptyFolders folders;
  const std::string path = GetFolders().packaged + "/database.bundle";
  ReplaceFile(path, PackDatabase(BundlesOfTenTexts(5000)));
  return Nanoseconds([&] {
           const auto archive = ObjectArchive::Open(path);
           // The archive is local to the timed call, so opening and closing it both count.
           archive->Load(BundleDatabase::DatabaseName).As<BundleDatabase>()->Initialize();
         }) /
         1e6;
}

FIGURE("assets.recycle_check", "ns") {  // a bundle, each with a holder of its own
  const Game game(2000);
  // Takes asset 0 of 2000 different bundles, so the time of one OnUpdate divided by 2000 is the
  // time for a bundle.
  for (int bundle = 0; bundle < 2000; ++bundle)
    Asseter::LoadAsset(PathOf(bundle, 0), SceneObject::Create("Holder"));
  game.strategy->CheckFrequencyTime = -1;
  return Nanoseconds([&] { game.strategy->OnUpdate(); }, 2000);
}

FIGURE("assets.unload_frame", "us") {  // the longer of the two frames that unload 100 bundles
  Game game(100);
  std::vector<double> longest(15);
  for (double& time : longest) {
    // Loads every asset of the 100 bundles again in each round, with no holder: number 137 is
    // asset 7 of bundle 13.
    for (int asset = 0; asset < 1000; ++asset) Asseter::LoadAsset(PathOf(asset / 10, asset % 10), nullptr);
    for (const double seconds : {2.1, 0.0}) {
      const double start = SteadySeconds();
      game.app.Step(seconds);
      // The entries start at zero, so after both steps this holds the longer one.
      time = std::max(time, SteadySeconds() - start);
    }
  }
  std::ranges::sort(longest);
  // The middle of 15 sorted rounds is the median, turned from seconds into microseconds.
  return longest[7] * 1e6;
}
