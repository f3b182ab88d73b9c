/*
 * Turns the asset loader's callbacks into running statistics by name. Each load or finished copy
 * becomes one MonitorData, which Record folds into the record of its name, and Tell then notifies
 * the listener. The records live in a deque, while the map holds views of their names and pointers
 * to them, so the two must be cleared together. The baseline is a separate copy of the counts,
 * against which GetABStatus compares.
 */
#include "devtools/window/assetmonitor/load_model.h"

#include <fmt/format.h>

#include <algorithm>

#include "assets/asseter.h"
#include "base/clock.h"
#include "core/text.h"
#include "platform/scene/component.h"
#include "platform/scene/scene.h"

namespace Engine::Bundle {

using Ambrel::Asseter;

namespace {

// Cuts off the fraction, but 0.009 s, which no double holds exactly, must not become 8 ms.
std::int64_t WholeMilliseconds(double seconds) {
  // The cap keeps the product at 1e12 or less, well within 64 bits. Negative values and NaN fail
  // the test and give 0.
  return seconds > 0 ? std::int64_t(std::min(seconds, 1e9) * 1000 + 1e-6) : 0;
}

MonitorData LoadOf(std::string_view assetPath, double waitTimeCost, double loadTimeCost) {
  return {.Name = assetPath,
          .LoadCostTime = WholeMilliseconds(loadTimeCost),
          .waitTimeCost = WholeMilliseconds(waitTimeCost)};
}

}  // namespace

void ResAnalysisData::Refresh(const MonitorData& event) {
  ++LoadTimes;
  ++WaiteLoadCount;
  dataType = event.dataType;
  LastLoadTime = platform::UnixMilliseconds();
  LastLoadCostTime = event.LoadCostTime;
  MaxLoadTime = std::max(MaxLoadTime, event.LoadCostTime);
  InstanceTime = event.instanceTime;
  WaiteLoadTime = event.waitTimeCost;
  WaiteLoadAvgTime = float(event.waitTimeCost) / float(LoadTimes);
  // Waits count towards the total: 30 ms after a wait of 10 ms, then 20 ms without one, give 60 ms
  // and an average of 30.
  TotalLoadTime += event.waitTimeCost + event.LoadCostTime;
  AverageTime = float(TotalLoadTime) / float(LoadTimes);
}

std::string ResAnalysisData::WaiteTimeToString() const {
  if (WaiteLoadCount <= 0 || WaiteLoadAvgTime <= 0) return "0ms";
  return fmt::format("{}ms({})", TolvekCore::ToText(WaiteLoadAvgTime), LoadTimes);
}

// ---- watching ----

void ResAnalysisDataModel::Initialize() {
  Observe();
  // Removed first, so that a repeated Initialize does not subscribe twice.
  Asseter::OnInitialized -= {this, &ResAnalysisDataModel::Observe};
  Asseter::OnInitialized += {this, &ResAnalysisDataModel::Observe};
}

void ResAnalysisDataModel::Observe() { Asseter::AssetLoadMonitor = platform::Shared(this); }

void ResAnalysisDataModel::Destory() {
  ClearBaseMonitorList();
  Asseter::OnInitialized -= {this, &ResAnalysisDataModel::Observe};
  // Comes last because this reference shares ownership of the model: if it were the last one, no
  // member could be touched afterwards.
  Asseter::AssetLoadMonitor = nullptr;
}

void ResAnalysisDataModel::AssetLoadComplete(std::string_view assetPath, std::string_view, bool,
                                             Ambrel::Asset, double waitTimeCost, double loadTimeCost) {
  Record(LoadOf(assetPath, waitTimeCost, loadTimeCost));
  Tell();
}

void ResAnalysisDataModel::SubAssetsLoadComplete(std::string_view assetPath, bool, Ambrel::Assets,
                                                 double waitTimeCost, double loadTimeCost) {
  if (Find(assetPath)) Record(LoadOf(assetPath, waitTimeCost, loadTimeCost));
  Tell();
}

void ResAnalysisDataModel::BeforeInstantiate(Ambrel::Asset target) {
  const auto component = target.As<platform::Component>();  // recorded under its object's name
  // A stack, because copying one object may start another copy before it ends. The inner copy's
  // time is then also part of the outer one's.
  instanceTimeStack.push_back({component ? component->object : target, platform::SteadySeconds()});
}

void ResAnalysisDataModel::AfterInstantiate() {
  if (instanceTimeStack.empty()) return;
  // Taken by value, since pop_back destroys the entry.
  const auto [target, begun] = instanceTimeStack.back();
  instanceTimeStack.pop_back();
  const double milliseconds = (platform::SteadySeconds() - begun) * 1000;
  const auto object = target.As<platform::SceneObject>();
  // The name is only viewed, so it must be used within this statement; Record copies it if the key
  // is new.
  Record({.Name = object ? std::string_view(object->name) : std::string_view(platform::NameOfAsset(target)),
          .instanceTime = milliseconds,
          .dataType = DataType::UObjectInstance});
  Tell();
}

void ResAnalysisDataModel::Record(const MonitorData& event) {
  auto found = monitorDataMap.find(event.Name);
  if (found == monitorDataMap.end()) {
    ResAnalysisData& record = records_.emplace_back();
    record.Name = event.Name;
    // The key must view the record's own name, because the event's text may end with the call. A
    // deque does not move its elements when it grows at the end, so the view and the pointer stay
    // valid.
    found = monitorDataMap.emplace(record.Name, &record).first;
  }
  found->second->Refresh(event);
}

void ResAnalysisDataModel::Tell() const {
  if (UpdateHandle) UpdateHandle();
}

// ---- the records ----

const ResAnalysisData* ResAnalysisDataModel::Find(std::string_view name) const {
  const auto found = monitorDataMap.find(name);
  return found == monitorDataMap.end() ? nullptr : found->second;
}

void ResAnalysisDataModel::OnModeChange(bool isOn) {
  baseMonitorDataMap.clear();
  if (!isOn) return;
  for (const ResAnalysisData& record : records_) baseMonitorDataMap[record.Name] = record.LoadTimes;
}

// With a baseline count of 3, a count of 5 gives Change and 3 gives None. A record that the
// baseline lacks gives Add.
ABStatusType ResAnalysisDataModel::GetABStatus(const std::string& name) const {
  const ResAnalysisData* record = Find(name);
  if (!record) return ABStatusType::None;
  const auto base = baseMonitorDataMap.find(name);
  if (base == baseMonitorDataMap.end()) return ABStatusType::Add;
  return base->second == record->LoadTimes ? ABStatusType::None : ABStatusType::Change;
}

void ResAnalysisDataModel::ClearMonitorList() {
  baseMonitorDataMap.clear();
  ClearBaseMonitorList();
}

void ResAnalysisDataModel::ClearBaseMonitorList() {
  // The map goes first, as its keys point into the records.
  monitorDataMap.clear();
  records_.clear();
}

}  // namespace Engine::Bundle
