#include "devtools/window/traffic/traffic_views.h"

#include <fmt/format.h>

#include <exception>

#include "base/any.h"
#include "base/log.h"
#include "base/type.h"
#include "core/string_utils.h"
#include "core/text_order.h"
#include "platform/script/scripts.h"

using Engine::Ambrel::DebugGUI::DebuggerPanel;
using platform::Any;
using TolvekCore::StringUtils::IContains;

// ---- the game server ----

namespace RuntimeNet {

bool RuntimeNetMonitorView::Matches(const NetMessageRecord& record) const {
  return IContains(record.Cmd, searchText);
}

std::strong_ordering RuntimeNetMonitorView::Compare(int column, const NetMessageRecord& a,
                                                    const NetMessageRecord& b) const {
  if (column == kTime) return a.Time <=> b.Time;
  if (column == kCommand) return TolvekCore::CompareTexts(a.Cmd, b.Cmd) <=> 0;
  return column == kNumber ? a.ReceiveDelay <=> b.ReceiveDelay : std::strong_ordering::equal;
}

RuntimeNetMonitorView::Cells RuntimeNetMonitorView::CellsOf(const NetMessageRecord& record) const {
  return {record.IsUpMessage, record.Time, record.Cmd,
          fmt::format("{}ms", record.ReceiveDelay / RemoteNetDebug::kTicksPerMillisecond)};
}

std::string RuntimeNetMonitorView::DetailOf(const NetMessageRecord& record) const {
  if (record.IsUpMessage) return record.KVMessage ? record.KVMessage->toJsonString() : "";
  const auto format =
      platform::FindScript<Any(std::string, std::string, std::string)>("Net.GetContentFormat");
  if (record.State != "r_ok" || !format) return record.ExtraData;
  const Any text = format(record.Cmd, record.EntityKey, "return " + record.ExtraData);
  return text ? text.ToString() : "解析错误!!!!    " + record.ExtraData;
}

DESCRIBE(RuntimeNetMonitorView, DebuggerPanel) {}

}  // namespace RuntimeNet

// ---- the SDK ----

bool SDKNetMonitorView::Matches(const SDKNetMonitorData& record) const {
  return IContains(record.CMD, searchText) || TolvekCore::ParseNumber<int>(searchText) == record.cmd;
}

std::strong_ordering SDKNetMonitorView::Compare(int column, const SDKNetMonitorData& a,
                                                const SDKNetMonitorData& b) const {
  if (column == kTime) return a.Time <=> b.Time;
  if (column == kCommand) return TolvekCore::CompareTexts(a.CMD, b.CMD) <=> 0;
  return column == kNumber ? a.cmd <=> b.cmd : std::strong_ordering::equal;
}

SDKNetMonitorView::Cells SDKNetMonitorView::CellsOf(const SDKNetMonitorData& record) const {
  const std::string& head = record.GetHead();
  return {record.IsUpMessage, record.Time,
          head.empty() ? record.CMD : fmt::format("{}[{}]", record.CMD, head), std::to_string(record.cmd)};
}

std::string SDKNetMonitorView::DetailOf(const SDKNetMonitorData& record) const {
  constexpr std::size_t kLongestCommand = 40;
  const auto dump = platform::FindScript<Any(std::string)>("Sdk.DumpJson");
  std::string content = record.JsonData;
  if (!dump) return content;
  try {
    content = record.GetContent();
    const Any text = dump(content);
    if (!text) return record.JsonData;
    return fmt::format("{}   时间：{}  协议：{}  协议号：{}\n{}\n{}", record.IsUpMessage ? "发送" : "接收",
                       RemoteNetDebug::RemoteNetHelper::FormatDateTime(record.Time, false),
                       platform::ToUtf8(platform::ToUtf16(record.CMD).substr(0, kLongestCommand)), record.cmd,
                       record.GetHead(), text.ToString());
  } catch (const std::exception& error) {
    platform::LogError(error.what());
    return content + "\r\n 出现异常\r\n" + error.what();
  }
}

DESCRIBE(SDKNetMonitorView, DebuggerPanel) {}
