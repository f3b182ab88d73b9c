// demo/battles/bench.json: 50 units with 500 buffs and 500 interval triggers fight for three minutes, and
// nobody consumes their records.
#include <cstdlib>
#include <numeric>

#include "battle/data/recording.h"
#include "battle/sim/battle_api.h"
#include "benches/bench.h"
#include "tests/support/demo_battles.h"

static std::size_t allocations = 0, blocks = 0;  // a block is what a battle's region grows by

void* operator new(std::size_t size) {
  ++(size >= 256 << 10 ? blocks : allocations);
  return std::malloc(size);
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {

using namespace BattleSystem;
using Clock = std::chrono::steady_clock;

Held<ZRBattle> Build(const SCBattleData& record) {
  const auto data = platform::Make<BattleData>();
  data->InitData(record);
  return BattleAPI::Create(DemoBattleRows(), *platform::Make<BattleScene>(), *data, true);
}

const SCBattleData& BenchRecord() {
  static const auto record = DemoBattle("bench.json");
  return *record->fight_data;
}

// The units of arsenal.json, over and over until each side has 25, and too tough to fall soon.
const SCBattleData& ArsenalRecord() {
  static const auto record = [] {
    const auto web = DemoBattle("arsenal.json");
    for (FightRole* side : {web->fight_data->fightRole.Get(), web->fight_data->fightEnemy[0].Get()}) {
      const auto few = side->attackRoles1;
      side->attackRoles1.Resize(25);
      for (int i = 0; i < 25; ++i) {
        const auto& unit = side->attackRoles1[i] = platform::Make<SCFightRoleData>();
        unit->Deserialize(few[i % few.size()]->ToErlArray());
        unit->PositionIndex = i + 1;
        unit->attrInfo->hp = unit->attrInfo->max_hp *= 100;
      }
    }
    return web;
  }();
  return *record->fight_data;
}

// Microseconds of every frame: the median of several battles, which takes out what else the machine did.
std::vector<double> FrameTimesOf(const SCBattleData& record) {
  constexpr int kBattles = 15;
  std::vector<std::vector<double>> times;
  for (int run = 0; run < kBattles; ++run) {
    const Held<ZRBattle> battle = Build(record);
    battle->Start();
    for (std::size_t frame = 0; !battle->IsEnd; ++frame) {
      const auto start = Clock::now();
      battle->Update(BattleDefine::FRAME_DELTA);
      const std::chrono::duration<double, std::micro> time = Clock::now() - start;
      (run ? times.at(frame) : times.emplace_back()).push_back(time.count());
    }
  }
  std::vector<double> medians;
  for (std::vector<double>& frame : times) {
    std::ranges::sort(frame);
    medians.push_back(frame[kBattles / 2]);
  }
  return medians;
}

const std::vector<double>& FrameTimes() {
  static const std::vector<double> times = FrameTimesOf(BenchRecord());
  return times;
}

double Mean(const std::vector<double>& times) {
  return std::accumulate(times.begin(), times.end(), 0.0) / double(times.size());
}

// Allocations, without the region's blocks, in all frames after the first ten seconds.
double WarmAllocations(const Held<ZRBattle>& battle) {
  battle->Start();
  battle->Update(10);
  const std::size_t before = allocations;
  while (battle->Frame < battle->BattleTimeLimit * BattleDefine::FPS && !battle->IsEnd)
    battle->Update(BattleDefine::FRAME_DELTA);
  return double(allocations - before);
}

constexpr int kWarm = 30;  // frames; in the first, all 500 triggers have just fired together

}  // namespace

FIGURE("battle.frame", "µs") { return Mean(FrameTimes()); }
FIGURE("battle.frame_worst", "µs") { return std::ranges::max(FrameTimes()); }
FIGURE("battle.frame_worst_warm", "µs") {
  return *std::max_element(FrameTimes().begin() + kWarm, FrameTimes().end());
}

FIGURE("battle.whole", "ms") {
  return Nanoseconds([] {
           const Held<ZRBattle> battle = Build(BenchRecord());
           battle->Start();
           while (!battle->IsEnd) battle->Update(BattleDefine::FRAME_DELTA);
         }) /
         1e6;
}

FIGURE("battle.build", "µs") {
  return Nanoseconds([] { Keep(Build(BenchRecord())); }) / 1e3;
}

FIGURE("battle.warm_allocations", "allocations") { return WarmAllocations(Build(BenchRecord())); }

FIGURE("battle.arsenal_frame", "µs") { return Mean(FrameTimesOf(ArsenalRecord())); }
FIGURE("battle.arsenal_warm_allocations", "allocations") { return WarmAllocations(Build(ArsenalRecord())); }

// Allocations with a view stream and a text report; then also with a listener, which gets a copy of each
// frame.
FIGURE("records.warm_allocations", "allocations") {
  const Held<ZRBattle> battle = Build(BenchRecord());
  const Recording recording(*battle);
  return WarmAllocations(battle);
}
FIGURE("records.heard_allocations", "a frame") {
  const Held<ZRBattle> battle = Build(BenchRecord());
  const Recording recording(*battle);
  battle->Scene->AddEvent(EBattleEvent::BattleFrameData, [](EventArgs args) { Keep(args); });
  const double all = WarmAllocations(battle);
  return all / (battle->Frame - 10 * BattleDefine::FPS);
}
