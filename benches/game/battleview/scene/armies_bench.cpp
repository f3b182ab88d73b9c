// What 50 armies with 400 soldiers cost a frame of the booted demo, without the GPU's work.
#include "battleview/scene/services/role_controller_service.h"
#include "battleview/scene/units/chief_army_controller.h"
#include "benches/bench.h"
#include "game/battleview/shown_battle.h"

using namespace platform;
using namespace BattleNew::Views::Units;

namespace {

constexpr int kSoldiers = 400;

struct Armies : ShownBattle {
  Armies() : ShownBattle("bench.json") {
    Open();
    manager->BattleStart();
    Lua(R"(local Roster, requests, kinds = require "Demo.Battle.Roster", {}, {21, 22, 23, 24}
           for i, army in ipairs(Roster.Of(record)) do
             local info = Roster.ModelsOf(army)
             army.sid = kinds[i % 4 + 1]
             local troop = Roster.ModelsOf(army)
             info.SubSid, info.ExModelPath, info.ExModelScale = troop.SubSid, troop.ExModelPath, troop.ExModelScale
             info.ModelIdlePos = {{-2, -1}, {-1, -1}, {1, -1}, {2, -1}, {-2, -2}, {-1, -2}, {1, -2}, {2, -2}}
             requests[i] = info
           end
           manager.SceneManager.RoleControllerService:CreateRoleControllerByArr(requests))");
    RunUntil([&] { return !IsLoading(); });
    for (const auto& army : scene->RoleControllerService->roleControllerMap->Values())
      crowds.push_back(dynamic_cast<Armys::ChiefArmyController&>(*army).GetSoldiers());
    if (crowds.size() * crowds.at(0).size() != kSoldiers)
      throw std::runtime_error("armies are missing after\n" + log.Text());
  }
  void Record() {
    list.Reset();
    const DrawList& draws = CollectDraws();
    for (const Ref<Camera> camera : Camera::Running()) camera->Record(draws, list);
    FrameDraws().Reset();
  }

  std::vector<Soldiers> crowds;
  CommandList list;
};

}  // namespace

// All run: their nine enemies keep their distance, and circle so that the way is never the same.
FIGURE("battleview.soldier", "ns") {
  Armies armies;
  std::vector<SoldierGroupAI> groups;
  for (const Soldiers& crowd : armies.crowds) groups.emplace_back(crowd, nullptr);
  GetCloseAction order{{0, 0}, std::vector<TargetInfo>(9), 4};
  float angle = 0;
  const auto frame = [&] {
    angle += .01f;
    for (float far = 300; TargetInfo & one : order.Targets)
      one.Target = Vec3{std::sin(angle), 0, std::cos(angle)} * ++far;
    for (SoldierGroupAI& group : groups) {
      group.GetCloseAction(order);
      group.OnUpdate(1 / 60.f);
    }
  };
  return Nanoseconds(frame, kSoldiers);
}

// The median of ten seconds in the thick of it: simulation, scripts, armies, effects, HUD and the list of
// draws.
FIGURE("battleview.frame", "us") {
  Armies armies;
  armies.Step(600);
  std::vector<double> times;
  for (int i = 0; i < 600; ++i) {
    const double start = SteadySeconds();
    armies.game->Step(1 / 60.0);
    armies.Record();
    times.push_back((SteadySeconds() - start) * 1e6);
  }
  if (armies.manager->Battle->IsEnd) throw std::runtime_error("the battle was over too soon");
  std::ranges::nth_element(times, times.begin() + 300);
  return times[300];
}

// The draws that vanish with the soldiers' models, which are of four kinds in two colours, with shadows.
FIGURE("battleview.soldier_draws", "draws") {
  Armies armies;
  armies.Step(600);
  const auto count = [&] {
    armies.Record();
    return std::ranges::count(armies.list.Text(), '\n');
  };
  const auto withThem = count();
  for (const Soldiers& crowd : armies.crowds)
    for (const auto& soldier : crowd) soldier->UnitObject->ModelTrans()->SetActive(false);
  return double(withThem - count());
}
