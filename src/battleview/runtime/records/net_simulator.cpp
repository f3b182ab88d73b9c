/*
 * Replays a stored battle by counting frames. The record is unpacked, read by the view schema and
 * checked once in the constructor, which takes from it the last frame's number and the
 * environment. After that a step just moves the index and the clock and announces the number.
 * Built from a ready environment instead, the simulator has no record, so GetBattleEnv can't be
 * used.
 */
#include "battleview/runtime/records/net_simulator.h"

#include <algorithm>
#include <limits>

#include "base/methods.h"
#include "battle/data/data_convert.h"
#include "battle/data/stored_records.h"
#include "battleview/runtime/records/reports.h"
#include "battleview/runtime/script_events.h"
#include "battleview/runtime/script_utilities.h"

namespace BattleNew {
namespace {

using BattleAmbrelView::BattleViewNetData;
using platform::Make, platform::Shared;

void Need(bool isThere, const char* part) {
  if (!isThere) throw std::runtime_error(std::string("the stored battle lacks ") + part);
}

// Checks here what later code reads without a test: the constructor follows the last frame and
// GetBattleEnv the ids. `room` must outlive the reader, which may read from it.
Shared<BattleViewNetData> ReadStoredBattle(std::string_view packed) {
  std::string room;
  platform::Reader reader(BattleSystem::UnpackRecord(packed, room));
  // The schema's tags have to be in place before Deserialize runs.
  BattleAmbrelView::BattleInstanceHelper::Tags().Adopt(
      *DataConvert::SchemaOf(Reports::LoadSchema(Reports::kViewSchema)));
  const auto record = Make<BattleViewNetData>();
  record->Deserialize(reader);
  const auto& frames = record->ViewFrameDatas;
  const auto& roles = record->SourceRoleDatas;
  Need(frames.size() && frames[frames.size() - 1], "its last frame");
  Need(roles && std::ranges::all_of(roles, [](const auto& role) { return bool(role); }), "a role");
  Need(record->ConfigByteDatas && record->ConfigByteDatas->Values, "the ids of its rows");
  return record;
}

}  // namespace

NetBattleSimulator::NetBattleSimulator(Shared<BattleEnv> battleEnv, int maxFrameIndex)
    : maxFrameIndex(maxFrameIndex) {
  Env = std::move(battleEnv);
}

NetBattleSimulator::NetBattleSimulator(std::string_view bytes, bool canRecord)
    : NetBattleSimulator(bytes, 0, int(bytes.size()), canRecord) {}

// The scripts get the whole buffer with offset and length, before the range is checked or anything
// is unpacked.
NetBattleSimulator::NetBattleSimulator(std::string_view bytes, int offset, int length, bool canRecord) {
  const auto& keep = BattleLuaCallAmbrel::OnReciveBattleReplayData;
  if (canRecord && keep) keep(bytes, offset, length);
  battleViewNetData = ReadStoredBattle(Reports::Slice(bytes, offset, length));
  const auto& frames = battleViewNetData->ViewFrameDatas;
  maxFrameIndex = frames[frames.size() - 1]->Frame;
  // Last, because GetBattleEnv reads the record stored above.
  Env = GetBattleEnv();
}

NetBattleSimulator::~NetBattleSimulator() = default;

Shared<BattleEnv> NetBattleSimulator::GetBattleEnv() const {
  const BattleViewNetData& record = *battleViewNetData;
  const auto env = Make<BattleEnv>();
  env->BattleId = record.BattleId;
  env->VictorCamp = record.VictorCamp;
  // Counting up comes before use, so the ids 70 and 80 get the keys 1 and 2.
  std::uint8_t key = 0;  // the 256th id has the key 0, and later ones replace the first
  for (const std::int64_t id : record.ConfigByteDatas->Values) env->ConvertDic->Set(++key, id);
  env->AttackerName = record.AttackerName;
  env->DefenderName = record.DefenderName;
  return env;
}

// With a last frame of 2 the steps announce 0, 1, 2 and 3, then nothing. IsComplete already holds
// at 2. The second test keeps the increment from overflowing when the last frame is the largest
// int.
void NetBattleSimulator::SimulateOneFrame() {
  if (frameIndex > maxFrameIndex || frameIndex == std::numeric_limits<int>::max()) return;
  isStart = true;
  // The clock moves before the announcement, so scripts that read it see the new frame.
  SetClock(++frameIndex);
  const auto& announce = BattleAmbrelCallLua::OnBattleInstructionsFrameUpdated;
  if (announce) announce(frameIndex);
}

// One more step after this still announces the number past the last.
void NetBattleSimulator::SimulateToEnd() { SetClock(frameIndex = maxFrameIndex); }

DESCRIBE(NetBattleSimulator, IBattleSimulator) {
  CONSTRUCTORS((Shared<BattleEnv>, int), (std::string_view, bool), (std::string_view, int, int, bool));
  LOCALS(isStart, frameIndex, maxFrameIndex);
  READ_ONLY(isStart, frameIndex, maxFrameIndex);
  METHODS(GetBattleEnv, UpdateTime);
}

}  // namespace BattleNew
