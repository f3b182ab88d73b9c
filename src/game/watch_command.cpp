#include "game/watch_command.h"

#include <stdexcept>

#include "base/methods.h"
#include "battle/sim/skills/battle_utils.h"
#include "platform/device/packaged_files.h"

using namespace BattleSystem;

std::string WatchCommand::Packaged(std::string_view name) {
  return platform::PackagedFiles("battles").Read(name, [](std::string bytes) { return bytes; });
}

platform::Shared<FightWeb> WatchCommand::Read(std::string_view record) { return ReadBattleRecord(record); }

// Sums up each logic frame: its records are consumed at its end, however many frames one update runs.
class BattleReferee::Listener : public IExtraFunction {
 public:
  explicit Listener(ZRBattle& battle) : checksum(battle, BattleChecksum::Summary::Summed) {}

  void RecordRoleData(BattleRole&) override {}
  void ParseOneFrameData(std::vector<LogicEvent>&) override { checksum.SumFrame(); }
  Result GetResult() override { return {}; }
  std::string GetLogs() override { return {}; }

  BattleChecksum checksum;
};

BattleReferee::BattleReferee(ZRBattle& battle) : battle_(&battle) {
  if (battle.IsStart) throw std::logic_error("the battle has begun already");
  BattleUtils::ResetSummonBirthPoints();
  listener_ = battle.New<Listener>(battle);
  battle.ExtraFunctions.push_back(listener_);
}

std::string BattleReferee::Report() const { return listener_->checksum.Report(); }

DESCRIBE(WatchCommand) {
  STATICS(Show, IsLoading, IsOver);
  METHODS(Packaged, Read);
}

DESCRIBE(BattleReferee, platform::SharedObject) {
  CONSTRUCTORS((ZRBattle&));
  METHODS(Report);
}
