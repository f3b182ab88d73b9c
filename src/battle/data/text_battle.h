// Builds the text report of a live battle. Each frame's deaths, effects and damage become entries, which stay
// in the battle's region; the report itself (report_records.h) is made only when asked for.
#pragma once

#include "battle/data/report_records.h"
#include "battle/sim/battle.h"

namespace BattleSystem {
struct BattleEffectConfig;
}

namespace BattleSystem::TextBattle {

// Base of the report's entries. Analysis takes only records of the entry's kind.
struct ParseData {
  ELogicEventsType EventType{};
  EStatisticType StatisticType = EStatisticType::None;
  std::int64_t DataLogicId = 0, ParentDataLogicId = 0;
  std::uint64_t SenderUUID = 0, ReciverUUID = 0;
  std::int64_t TextId = 0, StatisticsFrame = 0;
  ZRBattle* battle = nullptr;

  virtual void Analysis(ELogicEventsType id, ZRBattle& battle, const BaseData& record);
  virtual platform::Shared<NetParseData> GetNetData() const;
  virtual void SetTextId();
  virtual void SetNetParseData(NetParseData& netRecord) const;

 protected:
  template <class Net>
  platform::Shared<Net> Told() const;
};

struct DeathStartInfo final : ParseData {
  void Analysis(ELogicEventsType id, ZRBattle& battle, const BaseData& record) override;
  platform::Shared<NetParseData> GetNetData() const override;
  void SetTextId() override { TextId = 0; }
};

struct EffectParseData : ParseData {
  std::int64_t EffectId = 0;
  const BattleEffectConfig* config = nullptr;  // without a row, the TextId stays 0

  void Analysis(ELogicEventsType id, ZRBattle& battle, const BaseData& record) override;
  void SetTextId() override {}
  void SetNetParseData(NetParseData& netRecord) const override;
};
struct EffectStartInfo final : EffectParseData {
  platform::Shared<NetParseData> GetNetData() const override;
  void SetTextId() override { TextId = config ? 1 : 0; }
};
struct EffectEndInfo final : EffectParseData {
  platform::Shared<NetParseData> GetNetData() const override;
  void SetTextId() override { TextId = config ? 2 : 0; }
};
struct DamageEffectCauseDamageInfo final : EffectParseData {
  std::uint8_t TargetUUID = 0, SourceUUID = 0;
  double RemoveHp = 0, SurplusHp = 0;

  void Analysis(ELogicEventsType id, ZRBattle& battle, const BaseData& record) override;
  platform::Shared<NetParseData> GetNetData() const override;
  void SetTextId() override { TextId = config ? 3 : 0; }
};

// A node of the tree of causes.
struct LogicTreeData {
  bool IsRoot = false, IsMeaning = false;
  std::int64_t dataLogicId;
  std::vector<const LogicTreeData*> childs;

  explicit LogicTreeData(std::int64_t dataLogicId) : dataLogicId(dataLogicId) {}
  void AddChild(const LogicTreeData& node) { childs.push_back(&node); }
  void SelectMeaningNode(std::vector<std::int64_t>& result) const;  // depth first, a cause before its effects
};

// Entries by their logic id, in the order in which the ids first came.
class ParseDatas {
 public:
  void Set(ParseData& entry);
  void Clear();
  const List<ParseData*>& Values() const { return entries_; }

 private:
  List<ParseData*> entries_;
  std::int64_t highest_ = 0;  // a battle's ids rise: an entry above this one is new
};

class TextBattleManager : public IExtraFunction {  // made by the battle's New
 public:
  using Causes = std::vector<std::pair<std::int64_t, std::vector<std::int64_t>>>;

  explicit TextBattleManager(ZRBattle& battle) : battle(battle) {}
  void Init();  // forgets entries and units

  void RecordRoleData(BattleRole& role) override;  // throws if it already has the UUID
  void ParseOneFrameData(std::vector<LogicEvent>& datas) override;
  Result GetResult() override;  // "TextBattle", and the report as a zlib stream
  std::string GetLogs() override { return ""; }
  platform::Text GetOneFrameData(std::vector<LogicEvent>& datas);  // parses; a report of this frame alone

  // Entries that no earlier entry caused, each with all that follows from it.
  static Causes FinishTurnTimeFrame(const ParseDatas& entries);

 private:
  ParseData* NewEntry(ELogicEventsType kind);
  platform::Text Report(const ParseDatas& entries) const;
  platform::Array<platform::Shared<NetFightRoleData>> Side(bool attackers) const;

  ParseDatas oneEffectDatas, battleEffectDatas;  // of this frame, and of all
  FastIterationDictionary<std::uint64_t, BattleRole*> fightRoles;
  std::int32_t statisticsFrame = 0;
  ZRBattle& battle;
};

}  // namespace BattleSystem::TextBattle
