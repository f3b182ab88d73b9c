/*
 * Carries out the bridge's commands by passing their records to VandSDK, to ToolSDK or, for
 * QNCommon, to SDKProxy by number. Answers take different routes: some calls return a value that
 * is sent back at once by name, others are answered later through the listener, and a refused or
 * failed query is answered here with ReportResult. The classes share no state of their own beyond
 * the SDK singletons. SdkAdapters ties their lifetime together: its constructor registers one of
 * each, and its destructor ends the SDK before another set may be made.
 */
#include "sdk/bridge/adapters.h"

#include <cmath>

#include "application/launcher.h"
#include "base/json.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "base/secrets.h"
#include "core/string_utils.h"
#include "core/text.h"
#include "platform/device/device.h"
#include "sdk/bridge/proxy.h"
#include "sdk/bridge/records/account.h"
#include "sdk/bridge/records/device.h"
#include "sdk/bridge/records/services.h"
#include "sdk/bridge/result_listener.h"
#include "sdk/bridge/run_time.h"
#include "sdk/client/config.h"
#include "sdk/client/sdk.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/tools/tool_sdk.h"

using namespace platform;
using namespace VandSpace;
using SDK::SDKAdapter;
using SDK::SDKProxy;

namespace SDK {
namespace {

// These commands bypass the SDK client: they call the activity, which sends its answers to SDKManager.
class QNCommon : public SDKAdapter, public IQNCommonBase {
 public:
  std::string_view GetErrorCodeKey() const override { return "Common"; }

  // Only the number goes on; the record's contents are not sent. SDKProxy works with the native
  // name that the command table keeps for that number, so such a row needs one.
  void CSQNGetPhoneInfo(int cmd, const ::CSQNGetPhoneInfo&) override { SDKProxy::Command(cmd); }
  void CSRemoveView(int cmd, const ::CSRemoveView&) override { SDKProxy::Command(cmd); }
  void CSQNGetAppInfo(int cmd, const ::CSQNGetAppInfo&) override { SDKProxy::Command(cmd); }
  void SCQNGetPhoneInfo(int, const ::SCQNGetPhoneInfo* data) override { Warn(data); }
  void SCQNGetAppInfo(int, const ::SCQNGetAppInfo* data) override { Warn(data); }

  // Not called: the command table gives the notch to QNSDKInitAdapter.
  void CSQNHaveCutout(int cmd, const ::CSQNHaveCutout&) { SDKProxy::Command(cmd); }
  void SCQNHaveCutout(int, const ::SCQNHaveCutout* data) { Warn(data); }

 private:
  // Takes a pointer to any record. Null arrives when the answer held a different record, and is
  // logged as the word null instead of being dereferenced.
  static void Warn(const auto* record) { LogWarning(record ? ToJson(*record) : "null"); }
};

}  // namespace
}  // namespace SDK

namespace {

ToolSDK& Tools() { return ToolSDK::GetInstance(); }

// Calls `query`, which the phone answers later. If the phone can't be asked, the answer is `own`.
void AskPhone(bool (ToolSDK::*query)(), int code, std::string_view own) {
  // The ticket is marked before the query starts, so an answer that arrives while the query is
  // still running comes after the marking. The same ticket serves the fallback below.
  const Ticket ticket(code);
  ticket.LeaveToChannel();
  // Stays false both when the query returns false and when it throws, so the two failures share
  // one way out.
  bool asked = false;
  try {
    // Only JavaError is turned into the fallback answer; any other exception passes on to the
    // caller.
    asked = (Tools().*query)();
  } catch (const JavaError& error) {
    LogMasked(error.what(), LogKind::Error);
  }
  // Skipped once the phone has accepted the question, or the request would be answered twice.
  if (!asked) ReportResult(ticket, code, own);
}

std::string OwnBattery() {  // an unknown level counts as full and charging
  const Battery battery = ReadBattery();
  // The level is a fraction of 1 and is told on a scale of 100: 0.456 becomes 45.6 and rounds to
  // 46. A negative level means unknown and gives 100. With a known level, isCharging is true only
  // for the Charging status.
  const SCQNGetBatteryInfo told{.level = battery.level < 0 ? 100 : int(std::lround(battery.level * 100)),
                                .scale = 100,
                                .isCharging = battery.level < 0 || battery.status == BatteryStatus::Charging};
  return ToJson(told);
}

// The name has to be one of the answer names in the command table, since that is how an answer
// finds its command number.
void Answer(std::string_view name, const Text& text) { SdkRunTime::RequestCallBack(name, text); }

// A text that tests false is handed back as it is and never reaches StringUtils; "wifi" becomes
// "WIFI".
Text UpperCase(const Text& text) { return text ? Text(TolvekCore::StringUtils::UpperCase(text)) : text; }

// Combines the answer routes: notch and battery questions go to the phone with a fallback, memory,
// network, carrier and OS version are answered on the spot, and the rest is left to VandSDK.
class QNSDKInitAdapter : public SDKAdapter, public IQNInit {
 public:
  // The member is declared further down, but its initializer still runs before this body, so the
  // listener exists when it is handed over.
  QNSDKInitAdapter() { VandSDK::SetListener(qnSDKLinstener); }

  void CSQNInit(int, const CSQNInitSDK& data) override {
    VandConfig& config = VandConfig::Get();
    // This is the shared configuration, not a copy. Domain and channel are set before
    // VandSDK::Init so that they are in place when it starts.
    config.domain = SdkSettings::Get().center;
    LogInfo("VandConfig.domain 已更改成 : " + config.domain + " ");
    config.channelId = "21";
    // Only the value 1 turns debugging on; 0, 2 or a negative number leaves it off.
    VandSDK::Init(data.IsOpenDebug == 1);
  }

  // Answered through `qnSDKLinstener`.
  void CSQNHaveCutout(int, const ::CSQNHaveCutout&) override {
    // The fallback reports no notch. Its flag is the string "false", not a JSON boolean, so a
    // reader must compare text.
    AskPhone(&ToolSDK::GetNotchScreen, ToolCode::NOTCH_SUC,
             R"({"hasNotchScreen":"false","notchWight":0,"notchLocation":""})");
  }
  void CSQNOpenNotch(int, const ::CSQNOpenNotch&) override {
    AskPhone(&ToolSDK::OpenNotchScreen, ToolCode::OPEN_NOTCH_SUC, R"({"content":""})");
  }
  void CSQNGetBatteryInfo(int, const ::CSQNGetBatteryInfo&) override {
    // OwnBattery runs on each request, even when the phone then answers itself. Its temporary
    // string lives until AskPhone returns, which keeps the string_view valid.
    AskPhone(&ToolSDK::GetBatteryInfo, ToolCode::BATTERY_INFO_SUC, OwnBattery());
  }
  void CSQNSDKGetAppInfo(int, const ::CSQNSDKGetAppInfo&) override { VandSDK::GetAppInfo(); }
  void CSGetExtraData(int, const CSQNGetExtraData&) override { VandSDK::GetInitExtraData(); }

  // Answered before SdkRunTime::Request returns.
  void CSQNGetMemory(int, const ::CSQNGetMemory&) override { Answer("Memory_SUC", Tools().GetMemory()); }
  void CSQNGetNetworkType(int, const ::CSQNGetNetworkType&) override {
    Answer("NETWORK_SUC", UpperCase(Tools().GetNetworkType()));
  }
  void CSQNGetCarrierType(int, const ::CSQNGetCarrierType&) override {
    Answer("CARRIER_SUC", UpperCase(Tools().GetCarrierType()));
  }
  void CSQNGetOSVersion(int, const ::CSQNGetOSVersion&) override { Answer("OS_SUC", Tools().GetOSVersion()); }
  void SCQNGetOSVersion(int cmd, const ::SCQNGetOSVersion*) override { CSQNGetOSVersion(cmd, {}); }

 private:
  // Shared ownership: the adapter holds its own reference to the listener for as long as it lives.
  const std::shared_ptr<VandSDKListener> qnSDKLinstener = std::make_shared<QNSDKLinstener>();
};

// Hands each request to VandSDK and returns without a result; success or failure is reported later
// under the answer names of the command's row.
class QNSDKLoginAdapter : public SDKAdapter, public IQNLogin {
 public:
  void CSQNLogin(int, const CSQNLoginEx&) override { VandSDK::LoginChannel(); }
  void CSQNLoginServer(int, const ::CSQNLoginServer& data) override { VandSDK::LoginServer(data.serverSid); }
  void CSQNLoginOut(int, const ::CSQNLoginOut&) override { VandSDK::Logout(); }
  void CSQNGetMaintainNotice(int, const ::CSQNGetMaintainNotice& data) override {
    VandSDK::GetGameNotices(data.languageCode);
  }
  void CSQNGetServerList(int, const ::CSQNGetServerList& data) override {
    VandSDK::GetServerList(data.getRoleInfo);
  }
  void CSQNUpRoleData(int, const ::CSQNUpRoleData& data) override {
    // The fields are matched by name, but C++ also wants them in the order in which the target
    // declares them. One left out compiles and silently keeps its default.
    VandSDK::ReportRoleInfo({.RoleId = data.RoleId,
                             .RoleLevel = data.RoleLevel,
                             .RoleName = data.RoleName,
                             .ServerId = data.ServerId,
                             .ServerName = data.ServerName,
                             .VipLevel = data.VipLevel,
                             .Power = data.Power,
                             .CreateRoleTime = data.CreateRoleTime,
                             .Extra = data.Extra,
                             .ReportType = data.ReportType,
                             .MoneyNum = data.MoneyNum});
  }
};

class QNSDKPayAdapter : public SDKAdapter, public IQNPay {
 public:
  void CSQNGetGoodsList(int, const ::CSQNGetGoodsList& data) override {
    // A valid code ends the method here; everything below handles a refusal, and VandSDK is then
    // not asked at all.
    if (VandLangCode::IsValid(data.vandLangCode, true)) return VandSDK::GetProductList(data.vandLangCode);
    const std::string refusal = "传入的VandLangCode没有被定义或者不存在：" + data.vandLangCode;
    LogError(refusal);
    // The ticket is made with the success code although the outcome is a failure: as in AskPhone,
    // that code stands for the request, while the second argument tells how it ended.
    ReportResult(Ticket(VandSDKCode::Get_Product_List_Suc), VandSDKCode::Get_Product_List_Fail, refusal);
  }
  void CSQNBuy(int, const ::CSQNBuy& data) override {  // throws if `data.json` lacks a key
    const Dictionary payment = ParseObject(data.json);
    // All keys are read while the argument is being built, so a missing one throws before
    // VandSDK::Pay is entered and no half-filled order is sent. The role reader refers into
    // `payment`, which outlives the call.
    VandSDK::Pay(
        {.CpOrderId = TextOf(payment.at("CpOrderId")),
         .CpExtra = TextOf(payment.at("CpExtra")),
         .BuyNum = IntegerOf(payment.at("BuyNum")),
         .CoinNum = IntegerOf(payment.at("CoinNum")),
         .Id = TextOf(payment.at("Id")),
         .RoleInfo = VandRoleInfo::Read([&role = payment.at("VandRoleInfoData")](std::string_view key) {
           return TextOf(role.at(key));
         })});
  }
};

class QNSDKExtendFuncAdapter : public SDKAdapter, public IQNExtendFunc {
 public:
  void CSQNExtendFuc(int, const ::CSQNExtendFuc& data) override {
    VandSDK::RequestExtendFunc(data.functionName, Arguments(data));
  }

 private:
  // The record has fields for several functions, and only those belonging to the named one are
  // passed on: "share" sends content, type and channel, but never title or submit.
  static Dictionary Arguments(const ::CSQNExtendFuc& data) {
    const std::string& name = data.functionName;
    if (name == "share") return {{"content", data.content}, {"type", data.type}, {"channel", data.channel}};
    if (name == "pqinviteUsersRate")
      return {{"title", data.title}, {"des", data.des}, {"submit", data.submit}};
    // "showRewarded" gets an empty object, while an unknown name gets a default-built Dictionary.
    // Keep the two apart: the first says that there are arguments but none are set.
    return name == "showRewarded" ? Dictionary::object() : Dictionary();
  }
};

class QNSDKPushAdapter : public SDKAdapter, public IQNPush {
 public:
  void CSQNPushNotification(int, const ::CSQNPushNotification& data) override {
    // The job id goes along with the notification; CSQNCleanNotifiByjobId later passes such an id
    // to remove a single one.
    Tools().AddNotify(data.content, data.delay, data.jobId);
  }
  void CSQNCleanAllNotifi(int, const ::CSQNCleanAllNotifi&) override { Tools().CleanAllNotify(); }
  void CSQNUdpPush(int, const ::CSQNUdpPush& data) override {
    Tools().UDPPush(data.serverIp, data.serverPort, data.userid);
  }
  void CSQNCleanNotifiByjobId(int, const ::CSQNCleanNotifiByjobId& data) override {
    Tools().RemoveNotify(data.jobID);
  }
  // Nothing is answered here, and the command's table row names no answer either.
  void CSQNGetIOSNotifiToken(int, const ::CSQNGetIOSNotifiToken&) override { Tools().GetPushToken(); }
};

class QNSDKBIAdapter : public SDKAdapter, public IQNDorDorBIBase {
 public:
  void CSQNSetDordorConfig(int, const ::CSQNSetDordorConfig& data) override {
    // Logging is on only for the value 1. The last argument is fixed and can't be set by the
    // command.
    Tools().SetDordorConfig(data.appId, data.serverUrl, data.enableLog == 1, false);
  }
  void CSQNDorDorDataUser(int, const ::CSQNDorDorDataUser& data) override {
    Dictionary properties = Properties(data.propertiesJson);
    Tools().DordorData_user(properties);
  }
  void CSQNDorDorDataSetID(int, const ::CSQNDorDorDataSetID& data) override {
    Tools().DordorDataSetID(data.id);
  }
  void CSQNDorDorDataGetDistinctId(int, const ::CSQNDorDorDataGetDistinctId&) override {
    Answer("dordorDataGetDistinctId_Suc", Tools().DordorDataGetDistinctId());
  }
  void CSDorDorDataTrack(int, const ::CSDorDorDataTrack& data) override {
    Dictionary properties = Properties(data.propertiesJson);
    Tools().DordorData_track(data.eventName, properties);
  }
  void CSQNPutInGameData(int, const ::CSQNPutInGameData& data) override {
    // Only the step goes on; the second argument is null for each step.
    Tools().GameStepInfo(data.type, nullptr);
  }
  void CSQNDordorDataFlush(int, const ::CSQNDordorDataFlush&) override { Tools().DordorDataFlush(); }

 private:
  static Dictionary Properties(std::string_view json) {  // empty if unreadable: the event still goes out
    try {
      // Text that starts with neither bracket, such as an empty string, skips the parser and gives
      // an empty object without a log entry. Text that starts like JSON but fails to parse is
      // logged first, then gives the same empty object.
      if (json.starts_with('{') || json.starts_with('[')) return ParseObject(json);
    } catch (const std::exception& error) {
      LogError(error.what());
    }
    return Dictionary::object();
  }
};

class JRSDKBIAdapter : public SDKAdapter, public IJRSDKBIBase {
 public:
  std::string_view GetErrorCodeKey() const override { return "JRSDKBI"; }
  void CSPelloriLogEvent(int, const CSQNLogEventPellori& data) override {
    // Sends the event's name as the only argument, under the key "event".
    VandSDK::ExtendFunc("logEvent", {{"event", data.eventName}});
  }
};

class QNVortleAdapter : public SDKAdapter, public IQNVortle {
 public:
  void CSQNVortleCacheSetUserId(int, const ::CSQNVortleCacheSetUserId& data) override {
    Tools().Vortle_SetUid(data.userId);
  }
  // Accepted and dropped. The body must exist because the interface declares the operation pure
  // virtual.
  void CSQNVortleCacheLogInfo(int, const ::CSQNVortleCacheLogInfo&) override {}
  void CSQNVortleCacheSetUserValue(int, const ::CSQNVortleCacheSetUserValue& data) override {
    // Wraps the pair into an object with one member, so each command sets a single value: the key
    // "level" gives an object holding just "level".
    Tools().Vortle_SetUserData(JsonOf({{data.key, data.value}}));
  }
  void CSQNVortleCacheUpdateVer(int, const ::CSQNVortleCacheUpdateVer&) override {
    // The record is ignored: the version comes from the launcher, whose instance and appInfo must
    // exist before this command is sent.
    Tools().Vortle_SetUserSceneTag(Launcher::Instance()->appInfo->ResVersoin);
  }
};

// The fold over the comma runs from left to right, so the adapters are made and registered in the
// order in which they are listed.
template <class... Adapter>
void Register() {
  (SDKProxy::Register(Make<Adapter>()), ...);
}

// True while a SdkAdapters object is alive; it keeps a second set from replacing the first one's
// adapters.
bool registered = false;

}  // namespace

SdkAdapters::SdkAdapters() {
  // Tests and sets the flag in one step. When this throws, the destructor of the refused object
  // doesn't run, so the flag and the SDK of the first object are left alone.
  if (std::exchange(registered, true)) throw std::logic_error("the SDK's adapters are registered already");
  Register<SDK::QNCommon, QNSDKInitAdapter, QNSDKLoginAdapter, QNSDKPayAdapter, QNSDKExtendFuncAdapter,
           QNSDKPushAdapter, QNSDKBIAdapter, JRSDKBIAdapter, QNVortleAdapter>();
}

SdkAdapters::~SdkAdapters() {
  // The SDK ends before the flag is cleared, so that no new set can be registered while the old
  // one is still shutting down.
  EndSdk();
  registered = false;
}
