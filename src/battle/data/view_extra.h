// The view stream of a live battle. Of each logic frame it picks what the presentation needs, keeps that as
// one view frame, and raises EBattleEvent::BattleFrameData on the scene with the frame as a zlib stream. A
// frame without such events leaves nothing. Frames are kept as their bytes, in the battle's region.
#pragma once

#include <tuple>

#include "battle/data/view_records.h"
#include "battle/sim/battle.h"

namespace BattleSystem {

// Moves the first BattleFrameData to the front and returns it; null when there is none, or nothing else.
// Throws for an empty list.
const BattleFrameData* BringMarkerToFront(std::vector<LogicEvent>& datas);

class ViewExtraManager : public IExtraFunction {  // made by the battle's New
 public:
  explicit ViewExtraManager(Battle& battle) : battle(battle) {}

  void RecordRoleData(BattleRole&) override {}
  void ParseOneFrameData(std::vector<LogicEvent>& datas) override;
  Result GetResult() override { return {}; }
  std::string GetLogs() override { return ""; }

  // The frame as a zlib stream; absent: no such frame.
  platform::Text GetOneFrameData(const ViewFrameData* frame);
  platform::Text GetFrameDataByIndex(int index);  // throws below 0
  platform::Text GetLastFrameData();
  std::string_view FindFrame(std::int32_t frame) const;  // its slot, not compressed; empty: no such frame

 private:
  const ViewBaseData* Convert(const LogicEvent& event);  // null: not shown; valid until the next call
  template <class View, class Data>
  const View* Fill(EViewDataType type, const Data& data);
  std::string_view Keep(std::int32_t frame, std::uint32_t count);

  Battle& battle;
  List<std::string_view> viewFrameDatas;
  std::tuple<OpeningProcessStart, RoundStart, HeroRageChange, HeroSkillCast, CooperationSkillCast,
             CooperationSkillCharge, BossInfoChange, RoleResurrect>
      views_;  // one of each kind, filled and written over and over
  std::string slots_, bytes_, packed_;
  platform::Any told_;  // the packed frame as the listeners got it
};

}  // namespace BattleSystem
