/*
 * Masks the text of each message and hands it to up to two receivers: the delegate that writes the
 * log file and the monitor behind `impl`. The public methods differ in the name and text that they
 * build, and all end in Record, which doesn't mask anything itself.
 */
#include "sdk/bridge/net_monitor.h"

#include <fmt/core.h>

#include "base/secrets.h"

using Secrets::Mask;

namespace {

constexpr int kHttp = -1;

// Tested before any masking or formatting, so that traffic costs next to nothing while neither
// receiver is set.
bool IsWatched() { return SDKNetMonitor::impl || SDKNetMonitor::WriteSDKInFile; }

// `text` is masked already.
void Record(int cmd, std::string_view name, std::string_view text, bool sent) {
  // A sent command 12 gives true here; a sent HTTP request has cmd -1, equal to kHttp, and gives
  // false.
  if (SDKNetMonitor::WriteSDKInFile) SDKNetMonitor::WriteSDKInFile(cmd, text, sent && cmd != kHttp);
  if (ISDKNetMonitorImpl* sink = SDKNetMonitor::impl)
    sent ? sink->AddSendRecord(name, text) : sink->AddRevRecord(name, text);
}

}  // namespace

void SDKNetMonitor::AddSendRecord(int cmd, std::string_view jsonData) {
  if (IsWatched()) Record(cmd, std::to_string(cmd), Mask(jsonData), true);
}

void SDKNetMonitor::AddRevRecord(int cmd, std::string_view jsonData) {
  if (IsWatched()) Record(cmd, std::to_string(cmd), Mask(jsonData), false);
}

void SDKNetMonitor::AddHttpSendRecord(std::string_view url, std::string_view postData,
                                      std::string_view headerJson) {
  if (!IsWatched()) return;
  const std::string address = Mask(url);
  Record(kHttp, address,
         fmt::format(R"({{"Url":"{}","PostData":"{}","HeaderJson":"{}"}})", address, Mask(postData),
                     Mask(headerJson)),
         true);
}

void SDKNetMonitor::AddHttpRevRecord(std::string_view target, std::string_view errorMsg) {
  if (!IsWatched()) return;
  const std::string shown = Mask(target);
  Record(kHttp, shown, fmt::format(R"({{"Target":"{}","ErrorMsg":"{}"}})", shown, Mask(errorMsg)), false);
}

DESCRIBE(HttpSendData) { FIELDS(Url, PostData, HeaderJson); }
DESCRIBE(HttpRevData) { FIELDS(Target, ErrorMsg); }
