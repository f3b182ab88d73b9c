// A battle fought from its record with nobody watching, and the checksum by which two runs, builds or
// machines are compared. The checksum covers the synchronisation summary and, each frame, the bits of every
// chief's position and hit points and of the random seed.
//   HeadlessBattle run(registry, *ReadBattleRecord(bytes));
//   run.Finish();
//   std::cout << run.Report();
#pragma once

#include <optional>
#include <string>

#include "battle/sim/records/input_records.h"
#include "battle/sim/zr_battle.h"

namespace BattleSystem {

// Reads an SCBattleData, or a FightWeb, which adds the player's inputs, from JSON or the server's term. What
// can't be read throws std::invalid_argument: "damaged battle record: ...".
platform::Shared<FightWeb> ReadBattleRecord(std::string_view bytes);

// The checksum of one battle, made before its start; SumFrame adds each frame.
class BattleChecksum {
 public:
  enum class Summary {
    Off,  // hundreds of times faster; the checksum leaves out the summary
    Summed,  // the summary enters the checksum and is dropped
    Kept  // the summary enters the checksum, and the battle keeps it: megabytes
  };

  BattleChecksum(ZRBattle& battle, Summary summary);  // borrows the battle

  void SumFrame();  // at the end of each frame
  std::uint64_t Value() const { return checksum_; }
  std::string Report() const;  // for people: winner, duration, every unit's result, checksum

 private:
  void Sum(std::string_view bytes);

  ZRBattle* battle_;
  Summary summary_;
  std::size_t summed_ = 0;  // entries of the summary already summed
  std::uint64_t checksum_ = 0xCBF29CE484222325;
};

class HeadlessBattle {
 public:
  using Summary = BattleChecksum::Summary;

  // Throws for a damaged record and missing rows. Resets the cycle of BattleUtils::SummonBirthPoint.
  HeadlessBattle(TolvekCore::ConfigManagerImpl& registry, const FightWeb& record,
                 Summary summary = Summary::Summed);

  ZRBattle& Battle() const { return *battle_; }  // to add consumers, listeners and inputs
  bool Step();  // runs a frame, after Start if need be; false once the battle is over
  void Finish();

  std::uint64_t Checksum() const { return checksum_.Value(); }
  // The kept entries in the order of time, so the first difference is the cause.
  std::string SummaryText() const;
  std::string Report() const { return checksum_.Report(); }

 private:
  Held<ZRBattle> battle_;
  BattleChecksum checksum_;
};

// Says at which line and in which frame two summaries part, with both lines; nothing when they are equal.
std::optional<std::string> FirstDifference(std::string_view one, std::string_view other);

}  // namespace BattleSystem
