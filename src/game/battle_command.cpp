#include "game/battle_command.h"

#include "assets/asseter.h"
#include "assets/bundle/game_loader.h"
#include "assets/bundle/recycle_strategy.h"
#include "base/files.h"
#include "battle/data/recording.h"
#include "battle/sim/headless.h"
#include "core/log.h"
#include "game/game_sheets.h"
#include "platform/assets/data_assets.h"
#include "platform/scene/app.h"

namespace {

using BattleSystem::HeadlessBattle;
using Engine::Ambrel::Asseter;
using platform::Make;

// The part of the game that reads bundles and reports faulty rows.
struct BareGame {
  platform::App app;
  TolvekCore::ConsoleLogger logger;

  BareGame() {
    TolvekCore::Log::Init(&logger);
    using namespace Engine::Bundle;
    Asseter::Initialize(
        Make<AssetBundleLoaderEx>(Make<FixedTimeCheckRecycleStrategy>(2, 60, 50), nullptr, false));
  }
  ~BareGame() {
    Asseter::Release();
    TolvekCore::Log::Init(nullptr);
  }
};

platform::Text LoadSheet(std::string_view path) {
  const auto sheet = Asseter::LoadAsset<platform::TextAsset>(path, nullptr);
  return sheet ? sheet->bytes : platform::Text();
}

}  // namespace

std::string FightRecord(const std::string& recordFile, const std::string& summaryFile,
                        const std::string& outFolder) {
  const std::optional<std::string> bytes = platform::ReadFile(recordFile);
  if (!bytes) throw std::runtime_error("there is no file " + recordFile);
  const auto record = BattleSystem::ReadBattleRecord(*bytes);

  BareGame game;
  const auto registry = GameSheets::TableSets()[0].Open(LoadSheet);
  HeadlessBattle run(*registry, *record,
                     summaryFile.empty() ? HeadlessBattle::Summary::Summed : HeadlessBattle::Summary::Kept);
  std::optional<BattleSystem::Recording> recording;
  if (!outFolder.empty()) recording.emplace(run.Battle());
  run.Finish();
  if (recording) {
    platform::ReplaceFile(outFolder + "/frames", recording->Frames());
    platform::ReplaceFile(outFolder + "/report", recording->Report());
  }
  if (!summaryFile.empty()) platform::ReplaceFile(summaryFile, run.SummaryText());
  return run.Report();
}
