// The driver of one battle: it turns elapsed time into whole frames of 1/30 s and runs each in one order:
// the player's inputs, the scene, the rules, and last those who consume the frame's records. The same record,
// rows and inputs give the same battle everywhere. What a listener or consumer throws leaves Update.
// The rules are a subclass's: zr_battle.h. Battles are made by battle_api.h.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "battle/config/tables.h"
#include "battle/sim/creater.h"
#include "battle/sim/records/logic_events.h"
#include "battle/sim/scene.h"
#include "config/registry.h"
#include "core/random.h"

struct ActionInfo;

namespace BattleSystem {

// A row that the battle can't do without.
[[noreturn]] void ThrowMissingRow(const platform::Type& table, std::int64_t id);
template <class T>
const T& Required(TolvekCore::ConfigManagerImpl& registry, std::int64_t id) {
  const T* row = registry.GetConfigFromDic<T>(id);
  if (!row) ThrowMissingRow(platform::TypeOf<T>(), id);
  return *row;
}

// Receives the records (logic_events.h) of every frame.
class IExtraFunction {
 public:
  struct Result {
    platform::Text name, bytes;  // both null when there is no result
  };
  virtual ~IExtraFunction() = default;
  virtual void RecordRoleData(BattleRole& role) = 0;
  // `datas` is the battle's own list, emptied afterwards. Later consumers see it in the order that this one
  // leaves.
  virtual void ParseOneFrameData(std::vector<LogicEvent>& datas) = 0;
  virtual Result GetResult() = 0;
  virtual std::string GetLogs() = 0;
};

// An empty list of units, borrowed for a scope by `Battle::Borrow`. A warm battle allocates none.
class Scratch {
 public:
  Scratch(const Scratch&) = delete;
  ~Scratch() { --borrowed_; }
  Roles& operator*() const { return list_; }
  Roles* operator->() const { return &list_; }

 private:
  friend Battle;
  Scratch(Roles& list, std::size_t& borrowed) : list_(list), borrowed_(++borrowed) { list.clear(); }
  Roles& list_;
  std::size_t& borrowed_;
};

class Battle : public BattleObject {
 public:
  BattleScene* const Scene;
  TolvekCore::QNRandom Random;  // every chance of the rules; the order of draws is part of the result
  TolvekCore::QNRandom TroopRandom;  // seeded from the clock: never for what decides a battle
  std::int32_t Frame = 0;  // set by the battle only; 1 in the first frame
  bool IsStart = false, IsEnd = false;  // set by the battle; IsEnd also when building it failed
  bool Pause = false;  // no time passes while it is set
  bool m_isWebBattle = false;
  double FrameDelta = 0;  // time not yet run, in frames

  const platform::Shared<TolvekCore::ConfigManagerImpl> ConfigManagerImpl;
  const BattleSystem::BattleConstConfig* const BattleConstConfig;
  BattleSystem::BattleCreater BattleCreater;

  std::vector<LogicEvent> logicEventList;  // records since the last frame's end
  List<IExtraFunction*> ExtraFunctions;  // borrowed, or made by New
  std::vector<std::string> summaryList;

  template <class T, class... Arguments>
  T* New(Arguments&&... arguments) {
    return Scene->region.New<T>(std::forward<Arguments>(arguments)...);
  }
  Scratch Borrow();

  // Both throw when a listener of this battle calls them.
  void Start();
  void Update(double delta);  // seconds; does nothing before the start and after the end
  void End(std::int32_t victorCamp, bool isTimeOver);  // the running frame is still finished

  bool IsUnheard() const { return running_ && ExtraFunctions.empty(); }  // nobody will consume its records

  std::int64_t GetLogicUniqueID() { return ++logicUniqueID; }  // of the next effect
  std::int64_t GetDataLogicId() { return ++logicDataId; }  // of the next record
  virtual std::string GetSummary() const;

  // Queues a player's input for the start of the next frame, or of `frame`. One that is too late is dropped.
  void DoExternalAction(platform::Shared<BattleExternalAction> action);
  void DoExternalAction(platform::Shared<BattleExternalAction> action, std::int32_t frame);
  // The inputs that have acted so far. GetExternalAction repeats them in an equal battle that hasn't started.
  std::vector<platform::Shared<ActionInfo>> GetActionInfos() const;
  void GetExternalAction(std::span<const platform::Shared<ActionInfo>> cmds);

 protected:
  Battle(TolvekCore::ConfigManagerImpl& configManagerImpl, BattleScene& scene);
  ~Battle() override;

  virtual void ActiveRolePassiveEffect() {}
  virtual void OnFrameChanged() = 0;  // before Frame moves on
  virtual void OnBattleRoundStart() = 0;
  virtual void OnBattleStart() = 0;
  virtual void OnBattleUpdate() = 0;  // after the scene's update
  virtual void OnBattleEnd() = 0;

 private:
  class Running;
  void RunFrame();
  void RunExternalActions();
  void HandOver();

  const platform::Shared<platform::SharedObject> rows_;  // keeps the rows when the registry is reset
  FastIterationDictionary<std::int32_t, std::vector<platform::Shared<BattleExternalAction>>> _externalActions;
  std::int64_t logicUniqueID = 0, logicDataId = 0;
  bool running_ = false;
  List<Roles*> scratches_;
  std::size_t borrowed_ = 0;
};

}  // namespace BattleSystem
