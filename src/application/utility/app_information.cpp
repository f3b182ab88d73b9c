/*
 * Answers the scripts' questions about device, application and clock, largely by passing them on
 * to the platform layer. The socket functions work through ConnectManager's factory, and
 * reconnecting and the state query look only at the first entry of its connectArray. The two
 * update functions download nothing and answer their callback before they return. GuidTool builds
 * its ids from the clock and a counter shared by the whole program.
 */
#include "application/utility/app_information.h"

#include <fmt/core.h>

#include <algorithm>

#include "assets/bundle/paths.h"
#include "base/base64.h"
#include "base/date_text.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "core/md5_utils.h"
#include "core/time_kit.h"
#include "net/connect_manager.h"
#include "platform/device/device.h"
#include "platform/device/version.h"
#include "platform/input/text_entry.h"

using Engine::Bundle::BundlePathUtils;
using platform::Device, platform::NetworkReach, platform::Reachability, platform::Ref;

namespace GameUtility {

bool NetAvailable() { return NetworkReach() != Reachability::NotReachable; }
bool IsWifi() { return NetworkReach() == Reachability::LocalNetwork; }
int GetInternetReachability() {
  HOTFIX();
  // Scripts know the states by number, so the order of Reachability's values must stay as it is.
  return int(NetworkReach());
}
float GetBattery() {
  HOTFIX();
  return platform::ReadBattery().level;
}

std::string GetNetWorkIp() {
  HOTFIX();
  const std::vector<std::string> addresses = platform::OwnAddresses();
  return addresses.empty() ? "" : addresses.back();
}

std::string GetLocalIP() {
  HOTFIX();
  try {
    const std::vector<std::string> addresses = platform::OwnAddresses();
    return addresses.empty() ? "" : addresses.front();
  } catch (const std::exception& error) {
    platform::LogWarning(std::string("GetLocalIP is error : ") + error.what());
    return "";
  }
}

std::string GetAppVersion() {
  HOTFIX();
  return Device().appVersion;
}

std::string GetAppBuildVersion() {
  HOTFIX();
  platform::Version builtIn, downloaded;
  BundlePathUtils::GetVersions(builtIn, downloaded);
  return builtIn.ToString();
}

bool CompareVersion(const platform::Text& CurVer, const platform::Text& TargetVer) {
  HOTFIX(CurVer, TargetVer);
  if (CurVer.empty()) return false;
  // Parts are compared as numbers: "1.10.0" against "1.9.3" gives true, though as text it would
  // sort first.
  return TargetVer.empty() || platform::Version::Parse(CurVer) >= platform::Version::Parse(TargetVer);
}

void SetFrameRate(int fps) {
  HOTFIX(fps);
  platform::Requests().frameRate = fps;
}

void SetClipboardData(std::string_view content) {
  HOTFIX(content);
  platform::SetClipboardText(content);
}

void GetClipboardData(platform::Delegate<void(std::string_view)> callBack) {
  HOTFIX(callBack);
  callBack(platform::ClipboardText());
}

platform::DateTime ToDateTime(std::int32_t time) { return SystemTime::ToDateTime(time); }

std::string GetNowTimeString() {
  HOTFIX();
  // One reading of the clock serves both halves, so date and time can't fall on different sides of
  // midnight.
  const platform::DateTime now = platform::LocalTime(platform::UnixMilliseconds());
  return platform::DateText(now, '/') + " " + platform::TimeText(now);
}

std::int64_t GetNowTimeElapsedMilliseconds() {
  HOTFIX();
  return platform::UnixMilliseconds();
}

std::int64_t GetNowTimeMS() {
  HOTFIX();
  return 0;
}

std::string Base64StringEncode(std::string_view str, std::string_view secret) {
  std::string text = platform::ToBase64(str);
  // For example ">>>" encodes to "Pj4+" and becomes "Pj4-", while "a" encodes to "YQ==" and
  // becomes "YQ". The padding can be dropped because the length tells how much there was.
  std::ranges::replace(text, '+', '-');
  std::ranges::replace(text, '/', '_');
  std::erase(text, '=');
  // The digest is taken after the replacements, over the text as it is sent: "a" gives "YQ" and
  // then characters 8 to 23 of the MD5 of "YQ" and the secret. Hashing earlier would give other
  // digits.
  return text + TolvekCore::Misc::MD5Utils::GetMD5(text + std::string(secret)).substr(8, 16);
}

std::string GetHarvelMD5String(std::string_view str, std::string_view secret) {
  HOTFIX(str, secret);
  return Base64StringEncode(str, secret);
}

// Null both without a factory and with an empty list, so callers need one test.
static Ref<Connect> FirstConnection() {
  const auto& factory = ConnectManager::manager().factory;
  return factory && !factory->connectArray.empty() ? factory->connectArray.front().Get() : nullptr;
}

void NewSocketConnect(const std::string& ip, int port, platform::Delegate<void()> action) {
  HOTFIX(ip, port, action);
  ConnectManager::manager().factory->newConnect(ip, port, std::move(action));
}

void CloseSocket() {
  HOTFIX();
  try {
    ConnectManager::manager().CloseAllConnects();
  } catch (const std::exception&) {
    // When closing fails the list is emptied all the same, so IsSocketState then gives 0.
    if (const auto& factory = ConnectManager::manager().factory) factory->connectArray.clear();
  }
}

void ReconnectsSocket() {
  HOTFIX();
  if (const Ref<Connect> first = FirstConnection())
    DataAccess::getInstance().reconnect(first.As<ErlConnect>());
}

int IsSocketState() {
  HOTFIX();
  const Ref<Connect> first = FirstConnection();
  if (!first) return 0;
  try {
    // Answered before the socket is touched.
    if (!first->Active()) return 1;
    // The wait is in microseconds and can hold the main thread for 3 ms. A socket turns readable
    // both when data arrives and when the other side closes, so -1 can't tell the two apart;
    // running out of time means an open, quiet link.
    return first->socket->PoolRead(3000) ? -1 : 2;
  } catch (const std::exception&) {
    return -1;
  }
}

void PingServer() {
  HOTFIX();
  if (const auto factory = ConnectManager::manager().factory) factory->ping();
}

void StartGrayAssetUpdateLoading(std::string_view userID, std::string_view worldId,
                                 AssetUpdateCallBack callBack) {
  HOTFIX(userID, worldId, callBack);
  if (callBack) callBack(false);
}

void StartCheckAssetUpdateLoading(AssetUpdateCallBack callBack) {
  HOTFIX(callBack);
  // Comes before the callback, so whatever the callback loads no longer meets the downloaded
  // bundles.
  BundlePathUtils::ClearExternalVersion();
  if (callBack) callBack(true);
}

bool EditorPlusIsActive() {
  HOTFIX();
  return bool(logViewer);
}

void DebugPlusLog(int level, std::string_view message, std::string_view jsonStr) {
  HOTFIX(level, message, jsonStr);
  using enum platform::LogKind;
  // Levels other than 2 and 3 count as errors, zero and negative ones included.
  if (logViewer) logViewer(level == 2 ? Warning : level == 3 ? Log : Error, "Editor", message, jsonStr);
}

DESCRIBE_NAMESPACE(GameUtility) {
  PROPERTY(NetAvailable, (NetAvailable));
  PROPERTY(IsWifi, (IsWifi));
  FUNCTIONS(GetInternetReachability, GetBattery, GetNetWorkIp, GetLocalIP, GetAppVersion, GetAppBuildVersion,
            CompareVersion, SetFrameRate, SetClipboardData, GetClipboardData, GetNowTimeString,
            GetNowTimeElapsedMilliseconds, GetNowTimeMS, GetHarvelMD5String, NewSocketConnect, CloseSocket,
            ReconnectsSocket, IsSocketState, PingServer, StartGrayAssetUpdateLoading,
            StartCheckAssetUpdateLoading, EditorPlusIsActive, DebugPlusLog);
}

}  // namespace GameUtility

std::string GuidTool::GUID_STR() {
  // Added as unsigned, because signed overflow is undefined. After 2147483647 the field turns
  // negative but prints as 2147483648, and after 4294967295 comes 0.
  baseId = std::int32_t(std::uint32_t(baseId) + 1);
  const std::int32_t now = SystemTime::Timestamp(platform::LocalTime(platform::UnixMilliseconds()));
  // The first id made at second 1700000000 is "17000000001". Within one second only the count
  // tells ids apart.
  return fmt::format("{}{}", std::uint32_t(now), std::uint32_t(baseId));
}

DESCRIBE(GuidTool) { METHODS(GUID_STR); }
