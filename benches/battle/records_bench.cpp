// A view frame of 45 rage changes and 5 skill casts, and a stored battle of a minute with 20 events a frame.
#include <random>

#include "battle/data/view_extra.h"
#include "benches/bench.h"
#include "tests/support/demo_battles.h"
#include "tests/support/stored_battle.h"

namespace {

using namespace BattleSystem;
using BattleNew::DataConvert;

// Builds 200 frames of 51 events: a record with the frame's number, then one event for each of 50
// units. The generator has its default seed, so the data is the same each time.
std::vector<std::vector<LogicEvent>> Frames() {
  std::mt19937 random;
  std::vector<std::vector<LogicEvent>> frames(200);
  for (int number = 0; std::vector<LogicEvent> & events : frames) {
    const auto add = [&]<class T>(T data) { events.emplace_back(std::in_place_type<T>).record = data; };
    add(BattleFrameData{{}, number++});
    for (int unit = 0; unit < 50; ++unit) {
      // Units 9, 19, 29, 39 and 49 cast a skill, with ids from 10,000,000 to 10,004,999. The
      // others get a rage from 0 to 999.9, out of 1000.
      unit % 10 == 9 ? add(HeroSkillCastData{{}, unit, int(10'000'000 + random() % 5000)})
                     : add(HeroRageChangeData{{}, unit, float(random() % 10'000) * 0.1f, 1000});
    }
  }
  return frames;
}

// Turns logic events into view records for `listener`.
void Stream(std::vector<std::vector<LogicEvent>>& frames, const FightWeb& record,
            TolvekCore::EventCallBack listener) {
  const HeadlessBattle run(DemoBattleRows(), record);
  ViewExtraManager& view = *run.Battle().New<ViewExtraManager>(run.Battle());
  // Added before the first frame is parsed, so the listener misses none.
  run.Battle().Scene->AddEvent(EBattleEvent::BattleFrameData, listener);
  for (std::vector<LogicEvent>& events : frames) view.ParseOneFrameData(events);
}

}  // namespace

FIGURE("records.pack", "µs") {
  auto frames = Frames();
  const auto record = DemoBattle("skirmish.json");
  // A timed call also builds the headless battle and its view manager. That cost is spread over
  // the 200 frames.
  return Nanoseconds([&] { Stream(frames, *record, [](EventArgs args) { Keep(args); }); },
                     double(frames.size())) /
         1000;
}

FIGURE("records.frame_text", "µs") {
  auto frames = Frames();
  std::vector<std::string> streams;
  // Runs once, outside the timing, only to collect the packed frames that convert then turns into
  // text.
  Stream(frames, *DemoBattle("skirmish.json"),
         [&](EventArgs args) { streams.push_back(args[0].Get<std::string>()); });
  const std::string schema =
      platform::ReadFile("demo/assets/ByteConfig/BattleViewTypeDefineDatas.bytes").value();
  std::string room;
  const auto convert = [&] {
    for (const std::string& stream : streams) {
      // Set inside the loop, so the call of SchemaOf counts for each frame.
      DataConvert::ConvertData = DataConvert::SchemaOf(schema);
      Keep(DataConvert::ToLua("ViewFrameData", UnpackRecord(stream, room)));
    }
  };
  return Nanoseconds(convert, double(streams.size())) / 1000;
}

FIGURE("records.battle_text", "MB/s") {  // of text, from the zlib stream
  std::string room;
  // The stream is a string of its own, so room can serve again for unpacking without touching the
  // input.
  const std::string stream(PackRecord(StoredBattle(1800, 20), room));
  DataConvert::ConvertData = DemoSchema();
  const auto convert = [&] { return DataConvert::ToLua("BattleViewNetData", UnpackRecord(stream, room)); };
  // Bytes per nanosecond times 1000 are megabytes per second: 5,000,000 bytes of text in
  // 10,000,000 ns are 0.5 bytes per ns, or 500 MB/s.
  return 1000 * double(convert().size()) / Nanoseconds([&] { Keep(convert()); });
}
