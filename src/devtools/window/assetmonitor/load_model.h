// Statistics of loads by asset path, and of copies by template name, with a baseline to compare the counts
// with. The model is Asseter's only monitor from Initialize on, also after soft restarts. Durations of loads
// are 0 unless Asseter::DebugMode is set. Main thread only; a known key costs no allocation.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <unordered_map>
#include <vector>

#include "assets/asset_loader.h"
#include "devtools/window/assetmonitor/monitor_utils.h"

namespace Engine::Bundle {

enum class DataType : std::int32_t { Normal, UObjectInstance };  // a load; a copy of a template

struct MonitorData {  // one event; in milliseconds
  std::string_view Name;
  std::int64_t LoadCostTime = 0, waitTimeCost = 0;
  double instanceTime = 0;
  DataType dataType = DataType::Normal;
};

struct ResAnalysisData {  // all events of one key; in milliseconds
  std::string Name;
  int LoadTimes = 0, WaiteLoadCount = 0;
  std::int64_t MaxLoadTime = 0;
  std::int64_t TotalLoadTime = 0;  // with the waits
  float AverageTime = 0;

  // Of the latest event.
  std::int64_t LastLoadTime = 0;  // since 1970
  std::int64_t LastLoadCostTime = 0, WaiteLoadTime = 0;
  float WaiteLoadAvgTime = 0;  // WaiteLoadTime / LoadTimes
  double InstanceTime = 0;
  DataType dataType = DataType::Normal;

  void Refresh(const MonitorData& event);
  std::string FormatLastLoadTime() const { return ResourceMonitorUtils::DateStringFromNow(LastLoadTime); }
  std::string WaiteTimeToString() const;
};

class ResAnalysisDataModel : public Ambrel::IAssetLoadMonitor {
 public:
  platform::Delegate<void()> UpdateHandle;  // called after each event

  void Initialize();
  void Destory();

  void AssetLoadComplete(std::string_view assetPath, std::string_view subName, bool syncLoad,
                         Ambrel::Asset asset, double waitTimeCost, double loadTimeCost) override;
  // Not counted for a path without a record.
  void SubAssetsLoadComplete(std::string_view assetPath, bool syncLoad, Ambrel::Assets assets,
                             double waitTimeCost, double loadTimeCost) override;
  void BeforeInstantiate(Ambrel::Asset target) override;
  void AfterInstantiate() override;

  // In the order in which the keys first came. Records don't move until they are cleared.
  const std::deque<ResAnalysisData>& MonitorDataMap() const { return records_; }
  const ResAnalysisData* Find(std::string_view name) const;
  static std::string_view GetRealFileKey(std::string_view name) { return name; }

  void OnModeChange(bool isOn);  // takes the baseline, or drops it
  ABStatusType GetABStatus(const std::string& name) const;
  void ClearMonitorList();  // the records and the baseline
  void ClearBaseMonitorList();  // the records alone

 private:
  struct InstanceUObjInfo {
    Ambrel::Asset target;
    double instanceTime;  // when it began, in seconds
  };
  void Observe();
  void Record(const MonitorData& event);
  void Tell() const;

  std::deque<ResAnalysisData> records_;
  std::unordered_map<std::string_view, ResAnalysisData*> monitorDataMap;  // the keys point into the records
  std::unordered_map<std::string, int> baseMonitorDataMap;
  std::vector<InstanceUObjInfo> instanceTimeStack;
};

}  // namespace Engine::Bundle
