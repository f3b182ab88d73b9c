// The window's panels "NetMonitor", of the game server's messages, and "SDK", of the SDK's requests and
// answers. The scripts lay out the details, where they have a function for that.
#pragma once

#include "devtools/remote/capture/developer_records.h"
#include "devtools/window/traffic/traffic_panel.h"

namespace RuntimeNet {

class RuntimeNetMonitorView : public Engine::Ambrel::DebugGUI::TrafficPanelOf<NetMessageRecord> {
 public:
  RuntimeNetMonitorView() : TrafficPanelOf({"协议号"}, {"延迟", 120}) {}
  std::string Name() const override { return "NetMonitor"; }
  std::string DetailOf(const NetMessageRecord& record) const override;

 private:
  bool Matches(const NetMessageRecord& record) const override;
  std::strong_ordering Compare(int column, const NetMessageRecord& a,
                               const NetMessageRecord& b) const override;
  Cells CellsOf(const NetMessageRecord& record) const override;
};

}  // namespace RuntimeNet

class SDKNetMonitorView : public Engine::Ambrel::DebugGUI::TrafficPanelOf<SDKNetMonitorData> {
 public:
  SDKNetMonitorView() : TrafficPanelOf({"协议"}, {"协议号", 80}) {}
  std::string Name() const override { return "SDK"; }
  std::string DetailOf(const SDKNetMonitorData& record) const override;  // a failure is logged, and shown

 private:
  bool Matches(const SDKNetMonitorData& record) const override;
  std::strong_ordering Compare(int column, const SDKNetMonitorData& a,
                               const SDKNetMonitorData& b) const override;
  Cells CellsOf(const SDKNetMonitorData& record) const override;
};
