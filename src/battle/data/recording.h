// What `./run --battle FILE --record OUT` leaves and `records` prints: OUT/frames, each view frame behind its
// length in four bytes, and OUT/report. Also the demo's schema assets.
#pragma once

#include "battle/data/text_battle.h"
#include "battle/data/view_extra.h"

namespace BattleSystem {

// Gives a battle without consumers, before its start, a view stream and a text report.
class Recording {
 public:
  explicit Recording(ZRBattle& battle);
  std::string Frames() const;  // so far
  std::string Report() const;

 private:
  Held<Battle> battle_;
  ViewExtraManager* view_;
  TextBattle::TextBattleManager* text_;
};

// All throw for what is damaged.
std::vector<std::string_view> SplitFrames(std::string_view file);  // their zlib streams
std::string FramesForPeople(std::string_view file);  // a line for each event
std::string ReportForPeople(std::string_view file);

// The bytes of each schema asset, from the field lists.
std::string ViewSchemaAsset();  // "ByteConfig/BattleViewTypeDefineDatas"
std::string ReportSchemaAsset();  // "ByteConfig/BattleTypeDefineDatas"

}  // namespace BattleSystem
