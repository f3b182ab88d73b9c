// Records a battle, for `./run --battle FILE --record OUT`, which writes OUT/frames (each view frame after
// its length in four bytes) and OUT/report; and turns these files into text, for `records`.
#pragma once

#include "battle/data/text_battle.h"
#include "battle/data/view_extra.h"

namespace BattleSystem {

// Adds a view stream and a text report to a battle that has neither and hasn't started.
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

// These throw when `file` is damaged.
std::vector<std::string_view> SplitFrames(std::string_view file);  // their zlib streams
std::string FramesForPeople(std::string_view file);  // a line for each event
std::string ReportForPeople(std::string_view file);

// The bytes of each schema asset, from the field lists.
std::string ViewSchemaAsset();  // "ByteConfig/BattleViewTypeDefineDatas"
std::string ReportSchemaAsset();  // "ByteConfig/BattleTypeDefineDatas"

}  // namespace BattleSystem
