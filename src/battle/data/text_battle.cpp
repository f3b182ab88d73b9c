/*
 * Turns the logic events of a battle into entries and, on request, into a packed report.
 * ParseOneFrameData makes an entry for each event that has a text, lets Analysis copy what it
 * needs, and files it both for the frame and for the battle. Report then sorts the entries by
 * cause with FinishTurnTimeFrame, asks each for its net record, and serializes the whole. The
 * DataLogicId ties the steps together: it is the key of the lists, the tree and the report. Units
 * must be recorded before a report is made, or they are missing from it.
 */
#include "battle/data/text_battle.h"

#include <algorithm>

#include "battle/config/effects.h"
#include "battle/data/view_extra.h"
#include "battle/sim/units/role.h"
#include "battle/sim/zr_battle.h"
#include "core/log.h"

namespace BattleSystem::TextBattle {
namespace {

using platform::Make, platform::Shared;
using enum ELogicEventsType;

// Kinds that are known and deliberately have no entry. Without this list they would reach the
// default case of NewEntry and log an error for each event.
constexpr ELogicEventsType IgnoreTypes[] = {
    OnOpeningProcessEnd,      OnOpeningProcessStart, OnRoundStart,    BattleFrame,
    OnBattleCompleted,        OnHeroRageChange,      OnHeroSkillCast, OnCooperationSkillCast,
    OnCooperationSkillCharge, OnBossInfoChange,      OnRoleResurrect};
// Built at compile time, with one flag for each kind, so that the test made for every event is an
// index and not a search. A kind must be below Count to be looked up here.
constexpr auto ignoreStatus = [] {
  std::array<bool, std::size_t(Count)> ignored{};
  for (const ELogicEventsType kind : IgnoreTypes) ignored[std::size_t(kind)] = true;
  return ignored;
}();

}  // namespace

// ---- entries ----

void ParseData::Analysis(ELogicEventsType id, ZRBattle& battle, const BaseData& record) {
  // Overrides fill their own fields first and call this last, because it ends in the virtual
  // SetTextId, which may read them.
  this->battle = &battle;
  EventType = id;
  DataLogicId = record.DataLogicId;
  ParentDataLogicId = record.ParentDataLogicId;
  SetTextId();
}

// These two are not pure virtual, so an entry type that forgets one still compiles. A missing
// SetTextId shows when the first event is parsed, a missing GetNetData only when a report is made.
Shared<NetParseData> ParseData::GetNetData() const { throw std::logic_error("必须实现 SetNetData"); }
void ParseData::SetTextId() { throw std::logic_error("必须继承 SetTextId"); }

void ParseData::SetNetParseData(NetParseData& netRecord) const {
  netRecord.EventType = std::uint8_t(EventType);
  // The report has one byte for a UUID where the entry has 64 bits. Only values up to 255 come
  // through unchanged; 300 would arrive as 44.
  netRecord.SenderUUID = std::uint8_t(SenderUUID);
  netRecord.ReciverUUID = std::uint8_t(ReciverUUID);
  netRecord.DataLogicId = std::int32_t(DataLogicId);
  netRecord.ParentDataLogicId = std::int32_t(ParentDataLogicId);
  netRecord.StatisticsFrame = std::int32_t(StatisticsFrame);
  netRecord.TextId = std::int32_t(TextId);
  netRecord.StatisticType = std::uint8_t(StatisticType);
}

// SetNetParseData is virtual, so an effect entry also writes its effectId here. Fields that only
// Net has are left to the caller, which is why the exact type is returned.
template <class Net>
Shared<Net> ParseData::Told() const {
  const auto netRecord = Make<Net>();
  SetNetParseData(*netRecord);
  return netRecord;
}

void DeathStartInfo::Analysis(ELogicEventsType id, ZRBattle& battle, const BaseData& record) {
  SenderUUID = static_cast<const DeathStartData&>(record).UUID;
  ParseData::Analysis(id, battle, record);
}

void EffectParseData::Analysis(ELogicEventsType id, ZRBattle& battle, const BaseData& record) {
  const auto& effect = static_cast<const BaseEffectData&>(record);
  SenderUUID = effect.SenderUUID;
  ReciverUUID = effect.ReciverUUID;
  EffectId = effect.EffectId;
  StatisticType = effect.StatisticType;
  // This must come before the base Analysis: SetTextId tests config, and with a later lookup the
  // TextId would be 0 for every effect.
  config = battle.ConfigManagerImpl->GetTableRow<BattleEffectConfig>(EffectId, true);
  ParseData::Analysis(id, battle, record);
}

void EffectParseData::SetNetParseData(NetParseData& netRecord) const {
  // The cast is to a reference, so it throws std::bad_cast if an effect entry is ever paired with
  // a net record that has no effectId.
  dynamic_cast<NetEffectParseData&>(netRecord).effectId = EffectId;
  ParseData::SetNetParseData(netRecord);
}

void DamageEffectCauseDamageInfo::Analysis(ELogicEventsType id, ZRBattle& battle, const BaseData& record) {
  const auto& damage = static_cast<const DamageEffectCauseDamageData&>(record);
  TargetUUID = damage.TargetUUID;
  SourceUUID = damage.SourceUUID;
  RemoveHp = damage.RemoveHp;
  SurplusHp = damage.SurplusHp;
  EffectParseData::Analysis(id, battle, record);
}

Shared<NetParseData> DeathStartInfo::GetNetData() const { return Told<NetDeathStartData>(); }
Shared<NetParseData> EffectStartInfo::GetNetData() const { return Told<NetEffectStartData>(); }
Shared<NetParseData> EffectEndInfo::GetNetData() const { return Told<NetEffectEndData>(); }

Shared<NetParseData> DamageEffectCauseDamageInfo::GetNetData() const {
  const auto netRecord = Told<NetDamageEffectCauseDamageData>();
  netRecord->TargetUUID = TargetUUID;
  netRecord->SourceUUID = SourceUUID;
  netRecord->RemoveHp = float(RemoveHp);
  netRecord->SurplusHp = float(SurplusHp);
  return netRecord;
}

// With 5 causing 6 and 7, and 6 causing 8, a call on 5 appends 5, 6, 8, 7. The recursion goes as
// deep as the longest chain of causes.
void LogicTreeData::SelectMeaningNode(std::vector<std::int64_t>& result) const {
  if (IsMeaning) result.push_back(dataLogicId);
  for (const LogicTreeData* child : childs) child->SelectMeaningNode(result);
}

void ParseDatas::Set(ParseData& entry) {
  // Rising ids skip the search, which is linear. After 4 and 7, an entry 5 is searched for, not
  // found and appended behind 7, while highest_ stays 7. A second 7 takes the slot of the first,
  // so an id never stands twice and keeps its place.
  if (entry.DataLogicId <= highest_) {
    const auto older = std::ranges::find(entries_, entry.DataLogicId, &ParseData::DataLogicId);
    if (older != entries_.end()) return void(*older = &entry);
  }
  highest_ = std::max(highest_, entry.DataLogicId);
  entries_.push_back(&entry);
}

void ParseDatas::Clear() {
  entries_.clear();
  // Left high, this would send the lower ids of a next battle through the search each time.
  highest_ = 0;
}

// ---- the builder ----

void TextBattleManager::Init() {
  statisticsFrame = 0;
  oneEffectDatas.Clear();
  battleEffectDatas.Clear();
  // Needed before units are recorded again, since Add refuses a UUID that it already has.
  fightRoles.Clear();
}

// Only the pointer is kept. The role must live until the last report, which reads its name and
// camp at that time.
void TextBattleManager::RecordRoleData(BattleRole& role) { fightRoles.Add(role.UUID, &role); }

ParseData* TextBattleManager::NewEntry(ELogicEventsType kind) {
  switch (kind) {
    case OnDeathStart:
      return battle.New<DeathStartInfo>();
    case OnEffectStart:
      return battle.New<EffectStartInfo>();
    case OnEffectEnd:
      return battle.New<EffectEndInfo>();
    case OnDamageEffectCauseDamage:
      return battle.New<DamageEffectCauseDamageInfo>();
    default:
      // Reached by a kind that neither has a case above nor stands in IgnoreTypes. The caller
      // skips the null, so the event is missing from the report but the rest of the frame is still
      // parsed.
      TolvekCore::Log::Error("为解析战斗播放指令:  ", platform::NameOf(kind));
      return nullptr;
  }
}

void TextBattleManager::ParseOneFrameData(std::vector<LogicEvent>& datas) {
  const BattleFrameData* marker = BringMarkerToFront(datas);
  // Cleared before the test for the marker, so that GetOneFrameData does not report the previous
  // frame's entries when this one has no marker.
  oneEffectDatas.Clear();
  if (!marker) return;
  statisticsFrame = marker->Frame;
  for (const LogicEvent& event : datas) {
    const ELogicEventsType kind = event.EventType();
    ParseData* entry = ignoreStatus[std::size_t(kind)] ? nullptr : NewEntry(kind);
    if (!entry) continue;
    entry->Analysis(kind, battle, event.Base());
    entry->StatisticsFrame = statisticsFrame;
    // Both lists point to the same entry; clearing the one for the frame does not touch the other.
    battleEffectDatas.Set(*entry);
    oneEffectDatas.Set(*entry);
  }
}

TextBattleManager::Causes TextBattleManager::FinishTurnTimeFrame(const ParseDatas& entries) {
  std::unordered_map<std::int64_t, LogicTreeData> nodes(entries.Values().size());
  for (const ParseData* entry : entries.Values()) {
    // The parent is looked up before the entry's own node exists, so an entry that names itself,
    // or one that comes later, counts as a root. This rules out cycles. A parent that has no entry
    // here, such as one from an earlier frame in a one-frame report, also makes a root.
    const auto found = nodes.find(entry->ParentDataLogicId);
    LogicTreeData* cause = found == nodes.end() ? nullptr : &found->second;
    // Pointers to the nodes stay valid while the map grows, as std::unordered_map does not move
    // its elements.
    LogicTreeData& node = nodes.try_emplace(entry->DataLogicId, entry->DataLogicId).first->second;
    node.IsMeaning = true;
    node.IsRoot = !cause;
    if (cause) cause->AddChild(node);
  }
  Causes causes;
  // A second pass over the entries, because the map has no order. Entries 1, 2 (caused by 1), 3
  // (by 2) and 4 give {1, [2, 3]} and {4, []}.
  for (const ParseData* entry : entries.Values()) {
    const LogicTreeData& node = nodes.at(entry->DataLogicId);
    if (!node.IsRoot) continue;
    // The 0 is the length of the new vector, so the list of followers starts empty.
    std::vector<std::int64_t>& followers = causes.emplace_back(node.dataLogicId, 0).second;
    for (const LogicTreeData* child : node.childs) child->SelectMeaningNode(followers);
  }
  return causes;
}

platform::Array<Shared<NetFightRoleData>> TextBattleManager::Side(bool attackers) const {
  // Camp 0 attacks and any other camp defends, so each role lands on exactly one side.
  const auto belongs = [&](const BattleRole* role) { return (std::uint8_t(role->Camp) == 0) == attackers; };
  platform::Array<Shared<NetFightRoleData>> side;
  // The count uses the same test as the loop below. If the two differed, next would run past the
  // array or leave slots empty.
  Shared<NetFightRoleData>* next = side.Resize(int(std::ranges::count_if(fightRoles.Values(), belongs)));
  for (const BattleRole* role : fightRoles.Values()) {
    if (!belongs(role)) continue;
    NetFightRoleData& unit = *(*next++ = Make<NetFightRoleData>());
    unit.UID = std::uint8_t(role->UUID);
    unit.Camp = std::uint8_t(role->Camp);
    unit.Name = role->Name;
  }
  return side;
}

// Events stand in the order of time, except that each is followed at once by those that it caused.
platform::Text TextBattleManager::Report(const ParseDatas& entries) const {
  const auto battleData = Make<NetTextBattleData>();
  battleData->RunTime = std::int16_t(statisticsFrame);
  battleData->AtkFightRolesData = Side(true);
  battleData->DefFightRolesData = Side(false);

  std::unordered_map<std::int64_t, const ParseData*> byId(entries.Values().size());
  for (const ParseData* entry : entries.Values()) byId[entry->DataLogicId] = entry;
  // Ids are unique and each entry is either a root or follows from exactly one, so the loop fills
  // this array exactly.
  Shared<NetParseData>* next = battleData->ALLParseDatas.Resize(int(byId.size()));
  for (const auto& [root, followers] : FinishTurnTimeFrame(entries)) {
    *next++ = byId[root]->GetNetData();
    for (const std::int64_t id : followers) *next++ = byId[id]->GetNetData();
  }

  std::string bytes, room;
  SerializeableHelper::Serialize(bytes, battleData.Get());
  return PackRecord(bytes, room);
}

IExtraFunction::Result TextBattleManager::GetResult() { return {"TextBattle", Report(battleEffectDatas)}; }

platform::Text TextBattleManager::GetOneFrameData(std::vector<LogicEvent>& datas) {
  // This files the entries for the whole battle too. Passing a frame that was already parsed
  // replaces its entries by id and does not double them.
  ParseOneFrameData(datas);
  return Report(oneEffectDatas);
}

}  // namespace BattleSystem::TextBattle
