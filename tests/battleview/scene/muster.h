// A shown battle in miniature, without the game around it: an Arena's battle, bare models, a loader that
// answers when the test calls it, and a heads-up display that only takes notes.
//   Muster muster({{"DelayEffectConfig", R"({"id": 7, "EffectStatus": ["Stun"]})"}});
//   muster.Start(4);  // every hero has 4 soldiers
//   muster.Give(muster.A(), 7, muster.D());
//   muster.Frames(3);
// Scripts find the manager as the global `manager`, its scene manager as `scene`.
#pragma once

#include <gtest/gtest.h>

#include "base/error_of.h"
#include "battle/arena.h"
#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/battle_simulator.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/runtime/script_events.h"
#include "battleview/scene/services/role_controller_service.h"
#include "battleview/scene/services/scene_unit_service.h"
#include "battleview/scene/units/chief_army_controller.h"
#include "platform/motion/animation.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "support/caught_log.h"
#include "support/near.h"
#include "support/slow_loader.h"

// Each state lasts a second.
platform::Ref<platform::Animation> Animate(platform::Ref<platform::SceneObject> node,
                                           std::initializer_list<const char*> states);

class Muster : public Arena {
 public:
  using Node = platform::Ref<platform::SceneObject>;
  using Info = platform::Shared<BattleNew::RoleModelInfo>;
  using Controller = BattleNew::Views::Units::Armys::ArmyController;
  using Crowd = BattleNew::Views::Units::Armys::ChiefArmyController;
  static constexpr int kSoldier = 9;  // the sid of all soldiers

  // The templates are "field", "base", "box", "bullet", "hero", "soldier", and "fx1" to "fx3" for the effect
  // rows 1 to 3, which hang on their unit for 100 seconds. Row 4 shows "fx1" at a place.
  explicit Muster(const Rows& rows = {});
  ~Muster();

  void Open();  // runs the battle's preparation to its end
  void Start(int soldiers = 0);  // opens, creates all armies, and starts
  void Restart(int soldiers = 0);  // with a new battle
  void Load();  // answers all requests to the loader
  void Frames(int count);  // of 1/30 s each
  void Seconds(double seconds) { Frames(int(seconds * 30 + 0.5)); }

  // Soldiers stand in a row behind their chief, at x = 1, -2, 3, ...
  static Info Request(int camp, int place, int soldiers = 0, int wave = 0);
  Controller& Of(const BattleSystem::BattleRole& role) const;
  Crowd& CrowdOf(const BattleSystem::BattleRole& role) const { return dynamic_cast<Crowd&>(Of(role)); }
  int Out(std::string_view path = {}) const;  // live instances of this template, or of all
  // What was shown since the last call: "tip", "number" or "bar".
  std::string Shown(const char* kind) const;
  std::string Errors();  // logged since the last call, a line each

  platform::App app;
  CaughtLog log;
  const platform::Shared<SlowLoader> loader = platform::Make<SlowLoader>();
  platform::Ref<SpawnPool> pool;
  platform::Shared<BattleNew::BattleManager> manager;
  platform::Ref<BattleNew::Views::BattleSceneManager> scene;
  platform::Ref<BattleNew::Views::Services::SceneUnitService> units;

 private:
  platform::Shared<BattleNew::IBattleSimulator> NewSource();
  void RaiseArmies(int soldiers);
};
