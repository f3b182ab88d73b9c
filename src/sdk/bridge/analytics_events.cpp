/*
 * Packs each event into the record of its command and sends it as JSON through Report, which keeps
 * failures away from the game. The functions start with HOTFIX and are described by name at the
 * end, which is how scripts reach them.
 */
#include "sdk/bridge/analytics_events.h"

#include <fmt/core.h>

#include "base/hotfix.h"
#include "base/json.h"
#include "base/log.h"
#include "base/methods.h"
#include "base/secrets.h"
#include "sdk/bridge/protocol.h"
#include "sdk/bridge/records/services.h"
#include "sdk/bridge/run_time.h"

using platform::LogInfo, platform::LogMasked, platform::ToJson;

// A failed report, for instance on a full disk, is only logged.
static void Report(SDKProtocol command, const std::string& json) {
  // Encoding happens in the caller, so only errors of the request itself are caught here.
  try {
    SdkRunTime::Request(int(command), json);
  } catch (const std::exception& error) {
    LogMasked(error.what(), platform::LogKind::Error);
  }
}

namespace GameUtility {

void QNDorDorBiStep(const std::string& eventName, const std::string& propertiesJson) {
  HOTFIX(eventName, propertiesJson);
  // The properties travel as a string inside the JSON, not as a nested object; QNSDKBIAdapter
  // parses them a second time.
  Report(SDKProtocol::P_QNDorDorDataTrack, ToJson(CSDorDorDataTrack{{}, eventName, propertiesJson}));
  LogMasked(fmt::format("发送朵尔：{}{}", eventName, propertiesJson));
}

void SendDmp(const std::string& eventName, const std::string& payload) {
  HOTFIX(eventName, payload);
  const std::string json = ToJson(CSQNSendDmp{{}, eventName, payload});
  Report(SDKProtocol::P_QNSendDmp, json);
  LogMasked(fmt::format("发送fenu 打点：{}={}", eventName, json));
}

void QNBiSdk(int id) {
  HOTFIX(id);
  // The record carries the step as text, so 12 is sent as "12".
  const std::string type = std::to_string(id);
  LogInfo("QNBiSdk : " + type);
  Report(SDKProtocol::P_QNPutInGameData, ToJson(CSQNPutInGameData{{}, type}));
}

void QNPelloriBiSdk(std::string_view eventName) {
  HOTFIX(eventName);
  const std::string name(eventName);
  LogInfo("QNPelloriSdkBI : " + name);
  Report(SDKProtocol::P_QNLogEventPellori, ToJson(CSQNLogEventPellori{{}, name}));
}

void QNBiStep(std::string_view id, std::string_view openID, std::string_view RegChannelDis,
              std::string_view loginChannel) {
  HOTFIX(id, openID, RegChannelDis, loginChannel);
}

void KavrinDravo(std::string_view biInfo) { HOTFIX(biInfo); }

DESCRIBE_NAMESPACE(GameUtility) {
  FUNCTIONS(QNDorDorBiStep, SendDmp, QNBiSdk, QNPelloriBiSdk, QNBiStep, KavrinDravo);
}

}  // namespace GameUtility
