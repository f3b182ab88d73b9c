// Watches a battle as a server does, and writes down what it takes to show it again without fighting it:
// marches, blows, wounds, effects, missiles and deaths. Where the format leaves a choice, it is ours:
//   - a unit's Uid is 100 * wave + place, its Stage its level;
//   - a march is stored as a replay steps it: a direction, and a position whenever the replay would stray;
//   - a missile is a SpawnEffect with its view effect, then a MoveEffect to where it ends, with its last one;
//   - hit points are a PropertyChanged after each frame that changed them.
#pragma once

#include "battle/data/stored_records.h"
#include "battle/sim/zr_battle.h"

class Chronicler : public BattleSystem::BattleObject, public BattleSystem::IExtraFunction {
 public:
  static Chronicler& Follow(BattleSystem::ZRBattle& battle);  // before its start; it ends with the battle
  explicit Chronicler(BattleSystem::ZRBattle& battle) : battle_(battle) {}

  platform::Shared<BattleAmbrelView::BattleViewNetData> Chronicle() const;  // the record so far

  // Keys are bytes: a battle with more than 255 units or rows throws.
  void RecordRoleData(BattleSystem::BattleRole& role) override;
  void ParseOneFrameData(std::vector<BattleSystem::LogicEvent>& datas) override;
  Result GetResult() override { return {}; }
  std::string GetLogs() override { return {}; }

 private:
  using Args = TolvekCore::EventArgs;
  // A unit as the replay knows it.
  struct Unit {
    BattleSystem::BattleRole* role;
    platform::Shared<BattleAmbrelView::SourceRoleData> source;
    TolvekCore::QNVector2d place, heading;
    std::int32_t hp;
    std::uint8_t target = 0;
    bool isWalking = false;
  };

  template <class Event>
  Event& Note();
  template <class Event>
  Event& NoteOf(const BattleSystem::BattleRole& sender);
  std::uint8_t KeyOf(std::int64_t rowId);
  void NoteRules(const BattleSystem::LogicEvent& event);
  void NoteMarch(Unit& unit);
  void NoteStand(Unit& unit);
  platform::Shared<BattleAmbrelView::RecordDatas> Statistics() const;

  void OnBehaviorStart(Args args);
  void OnDamaged(Args args);
  void OnDodge(Args args);
  void OnHealed(Args args);
  void OnEffectStart(Args args);
  void OnEffectEnd(Args args);
  void OnSkillChooseTarget(Args args);
  void OnBulletAdd(Args args);
  void OnBulletEnd(Args args);

  BattleSystem::ZRBattle& battle_;
  std::vector<Unit> units_;
  std::vector<std::int64_t> rowIds_;
  std::vector<platform::Shared<BattleAmbrelView::ViewBaseData>> events_;  // of the running frame
  std::vector<platform::Shared<BattleAmbrelView::ViewFrameData>> frames_;
};
