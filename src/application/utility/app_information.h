// GameUtility's functions for scripts: the device, the application and the clock, and short ways to the
// server link and the downloaded bundles. Main thread only.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/clock.h"
#include "base/delegate.h"
#include "base/log.h"

namespace GameUtility {

// ---- device and application ----

bool NetAvailable();
bool IsWifi();
int GetInternetReachability();  // 0: none, 1: the carrier's network, 2: a local one
float GetBattery();  // from 0 to 1; negative when unknown
std::string GetNetWorkIp();  // the device's last IPv4 address, or ""; throws when the lookup fails
std::string GetLocalIP();  // the device's first IPv4 address, or ""; never throws
std::string GetAppVersion();
std::string GetAppBuildVersion();  // of the packaged bundles
// CurVer >= TargetVer, as dotted numbers; throws for a malformed one. False for an empty CurVer, else true
// for an empty TargetVer.
bool CompareVersion(const platform::Text& CurVer, const platform::Text& TargetVer);
void SetFrameRate(int fps);
void SetClipboardData(std::string_view content);
void GetClipboardData(platform::Delegate<void(std::string_view)> callBack);  // calls back at once

// ---- clock ----

platform::DateTime ToDateTime(std::int32_t time);  // Unix seconds to local time
std::string GetNowTimeString();  // "2024/01/31 23:59:59"
std::int64_t GetNowTimeElapsedMilliseconds();  // Unix time
std::int64_t GetNowTimeMS();  // always 0

// ---- signed requests to the membership club ----

// The text as URL-safe Base64 without padding, then 16 digits of the MD5 of that and the secret.
std::string Base64StringEncode(std::string_view str, std::string_view secret);
std::string GetHarvelMD5String(std::string_view str, std::string_view secret);

// ---- server link ----

void NewSocketConnect(const std::string& ip, int port, platform::Delegate<void()> action);
void CloseSocket();
void ReconnectsSocket();  // sends the waiting requests again, on the first connection
// The first connection's state: 0: none, 1: not active, 2: quiet for 3 ms, -1: readable, closed or failing.
int IsSocketState();
void PingServer();

// ---- updates ----

using AssetUpdateCallBack = platform::Delegate<void(bool)>;
void StartGrayAssetUpdateLoading(std::string_view userID, std::string_view worldId,
                                 AssetUpdateCallBack callBack);  // calls back with false
void StartCheckAssetUpdateLoading(AssetUpdateCallBack callBack);  // deletes the downloaded bundles

// ---- the developers' log viewer ----

// Set by the viewer's link while it is active.
inline platform::Delegate<void(platform::LogKind kind, std::string_view tag, std::string_view message,
                               std::string_view json)>
    logViewer;
bool EditorPlusIsActive();
void DebugPlusLog(int level, std::string_view message, std::string_view jsonStr);  // 2: warning, 3: plain

}  // namespace GameUtility

struct GuidTool {
  static constexpr std::uint32_t c_mark_base = 4294967295;
  static inline std::int32_t baseId = 0;
  static std::string GUID_STR();  // the seconds since 1970, then a count
};
