#include "sdk/bridge/analytics_events.h"

#include "base/hotfix.h"
#include "base/json.h"
#include "base/log.h"
#include "base/methods.h"
#include "base/secrets.h"
#include "sdk/bridge/protocol.h"
#include "sdk/bridge/records/services.h"
#include "sdk/bridge/run_time.h"

using platform::LogInfo, platform::ToJson;

namespace GameUtility {

void QNDorDorBiStep(const std::string& eventName, const std::string& propertiesJson) {
  HOTFIX(eventName, propertiesJson);
  SdkRunTime::Request(int(SDKProtocol::P_QNDorDorDataTrack),
                      ToJson(CSDorDorDataTrack{{}, eventName, propertiesJson}));
  LogInfo("发送朵尔：" + eventName + Secrets::Mask(propertiesJson));
}

void SendDmp(const std::string& eventName, const std::string& payload) {
  HOTFIX(eventName, payload);
  const std::string json = ToJson(CSQNSendDmp{{}, eventName, payload});
  SdkRunTime::Request(int(SDKProtocol::P_QNSendDmp), json);
  LogInfo("发送fenu 打点：" + eventName + "=" + Secrets::Mask(json));
}

void QNBiSdk(int id) {
  HOTFIX(id);
  const std::string type = std::to_string(id);
  LogInfo("QNBiSdk : " + type);
  SdkRunTime::Request(int(SDKProtocol::P_QNPutInGameData), ToJson(CSQNPutInGameData{{}, type}));
}

void QNPelloriBiSdk(std::string_view eventName) {
  HOTFIX(eventName);
  const std::string name(eventName);
  LogInfo("QNPelloriSdkBI : " + name);
  SdkRunTime::Request(int(SDKProtocol::P_QNLogEventPellori), ToJson(CSQNLogEventPellori{{}, name}));
}

DESCRIBE_NAMESPACE(GameUtility) {
  FUNCTIONS(QNDorDorBiStep, SendDmp, QNBiSdk, QNPelloriBiSdk, QNBiStep, KavrinDravo);
}

}  // namespace GameUtility
