#include "sdk/bridge/commands.h"

#include <algorithm>
#include <tuple>
#include <unordered_map>

#include "base/json.h"
#include "sdk/bridge/adapter_interfaces.h"
#include "sdk/bridge/protocol.h"
#include "sdk/client/lasting.h"

using namespace platform;

namespace {

template <class Interface>
struct Slot {
  Interface* adapter = nullptr;
  Shared<SharedObject> kept;

  bool Take(const Shared<SharedObject>& instance) {
    auto* offered = dynamic_cast<Interface*>(instance.Get());
    if (offered) *this = {offered, instance};
    return offered;
  }
};
// In the order in which an adapter is tried.
using AdapterSlots = std::tuple<Slot<IQNCommonBase>, Slot<IQNSDKVortleBase>, Slot<IQNInit>, Slot<IQNLogin>,
                                Slot<IQNPay>, Slot<IQNExtendFunc>, Slot<IQNPush>, Slot<IQNDorDorBIBase>,
                                Slot<IJRSDKBIBase>, Slot<IQNTranslate>, Slot<IQNDmpBIBase>, Slot<IQNVortle>>;

template <class Interface, class Parameter, class Data>
void CallAdapter(void (Interface::*operation)(int, Parameter), int cmd, const Data& data) {
  const auto slot = std::get<Slot<Interface>>(VandSpace::Lasting<AdapterSlots>());
  if (slot.adapter) (slot.adapter->*operation)(cmd, data);
}

template <class Interface, class Parameter>
auto RecordIn(void (Interface::*)(int, Parameter)) -> std::remove_cvref_t<std::remove_pointer_t<Parameter>>;
template <auto operation>
using RecordOf = decltype(RecordIn(operation));

template <class Content>
struct Handler {
  const Type* record = nullptr;
  void (*handle)(int cmd, Content content) = nullptr;
};

template <auto operation>
constexpr Handler<std::string_view> Sent{&TypeOf<RecordOf<operation>>(), [](int cmd, std::string_view json) {
                                           CallAdapter(operation, cmd, FromJson<RecordOf<operation>>(json));
                                         }};
template <auto operation>
constexpr Handler<const Any&> Answered{&TypeOf<RecordOf<operation>>(), [](int cmd, const Any& content) {
                                         CallAdapter(operation, cmd, content.As<const RecordOf<operation>>());
                                       }};

struct Command {
  SDKProtocol number;
  std::string_view nativeName;  // for SDKProxy::Command
  std::string_view answerNames[2];
  Handler<std::string_view> request;
  Handler<const Any&> answer;
};

using enum SDKProtocol;
constexpr Command kCommands[] = {
    {P_QNNetWork, "getNetWorkStatus"},
    {P_QNNetWorkCallBack, "", {"getNetWorkStatus"}},
    {P_QNCurrentBatteryCallBack, "", {"current_battery"}},
    {P_QNGetPhoneInfo,
     "getAppInfo_pxo2",
     {"get_app_info_pxo2"},
     Sent<&IQNCommonBase::CSQNGetPhoneInfo>,
     Answered<&IQNCommonBase::SCQNGetPhoneInfo>},
    {P_QNRemoveView, "removeView", {}, Sent<&IQNCommonBase::CSRemoveView>},
    {P_QNCheckSelfPermission, "CheckSelfPermission", {"checkSelfPermission"}},
    {P_QNAddPermission, "AddPermission"},
    {P_QNGoToAppSettingView, "GoToAppSettingView"},
    {P_QNCheckNotifyPermission, "CheckNotifyPermission", {"checkNotifyPermission"}},
    {P_QNGetAppInfo,
     "getAppInfo",
     {"get_app_info"},
     Sent<&IQNCommonBase::CSQNGetAppInfo>,
     Answered<&IQNCommonBase::SCQNGetAppInfo>},
    {P_QNGetAppleAttribution, "AppleAttribution", {"AppleAttribution"}},
    {P_QNGetAppleUserUA, "userAgent", {"UserUA"}},
    {P_QNGetHumeChannel, "getHumeChannel", {"HumeChannelInfo"}},
    {P_QNSDKVortleCacheLogInfo, "", {}, Sent<&IQNSDKVortleBase::CSQNSDKVortleCacheLogInfo>},
    {P_QNSDKVortleCacheSetUserValue, "", {}, Sent<&IQNSDKVortleBase::CSQNSDKVortleCacheSetUserValue>},
    {P_QNSDKVortleCacheSetUserId, "", {}, Sent<&IQNSDKVortleBase::CSQNSDKVortleCacheSetUserId>},
    {P_QNSDKVortleCacheUpdateVer, "", {}, Sent<&IQNSDKVortleBase::CSQNSDKVortleCacheUpdateVer>},
    {P_InitSDK, "Init", {"Init_Suc", "Init_Fail"}, Sent<&IQNInit::CSQNInit>},
    {P_QNHaveCutout, "NOTCH", {"NOTCH_SUC"}, Sent<&IQNInit::CSQNHaveCutout>},
    {P_QNGetMemory, "Memory", {"Memory_SUC"}, Sent<&IQNInit::CSQNGetMemory>},
    {P_QNGetBatteryInfo, "BATTERY_INFO", {"BATTERY_INFO_SUC"}, Sent<&IQNInit::CSQNGetBatteryInfo>},
    {P_QNGetNetworkType, "NETWORK", {"NETWORK_SUC"}, Sent<&IQNInit::CSQNGetNetworkType>},
    {P_QNGetCarrierType, "CARRIER", {"CARRIER_SUC"}, Sent<&IQNInit::CSQNGetCarrierType>},
    {P_QNGetOSVersion,
     "OS",
     {"OS_SUC"},
     Sent<&IQNInit::CSQNGetOSVersion>,
     Answered<&IQNInit::SCQNGetOSVersion>},
    {P_QNSDKGetAppInfo,
     "Get_App_Info",
     {"Get_App_Info_Suc", "Get_App_Info_Fail"},
     Sent<&IQNInit::CSQNSDKGetAppInfo>},
    {P_QNOpenNotch, "OPEN_NOTCH", {"OPEN_NOTCH_SUC"}, Sent<&IQNInit::CSQNOpenNotch>},
    {P_QNLoginEx, "loginEx", {"Login_Suc", "Login_Fail"}, Sent<&IQNLogin::CSQNLogin>},
    {P_QNLoginServer,
     "loginServer",
     {"Login_Game_Server_Suc", "Login_Game_Server_Fail"},
     Sent<&IQNLogin::CSQNLoginServer>},
    {P_QNLoginout, "loginout", {"Logout_Suc", "Logout_Fail"}, Sent<&IQNLogin::CSQNLoginOut>},
    {P_QNGetMaintainNotice,
     "getMaintainNotice",
     {"Get_Game_Notices_Suc", "Get_Game_Notices_Fail"},
     Sent<&IQNLogin::CSQNGetMaintainNotice>},
    {P_QNGetServerList,
     "getServerList",
     {"Get_Server_List_Suc", "Get_Server_List_Fail"},
     Sent<&IQNLogin::CSQNGetServerList>},
    {P_QNAccountCancellation, "showAccountCancellation"},
    {P_QNSetBaseLoginUrl, "setBaseLoginUrl"},
    {P_QNGetChannelType, "getChannelType", {"get_channel_type"}},
    {P_QNSDkPushNotice, "", {"vby_announcement"}},
    {P_QNContinueProceed, "announcementProceed"},
    {P_QNGetExtraData,
     "getExtraData",
     {"Get_Init_Extra_Data_Suc", "Get_Init_Extra_Data_Fail"},
     Sent<&IQNInit::CSGetExtraData>},
    {P_QNRecordVedio, "startRecordVedio", {"startRecordVedio"}},
    {P_QNStopRecordVedio, "stopRecordVedio", {"record_vedio_sucess", "record_vedio_failed"}},
    {P_QNplayVedio, "playVedio", {"start_playvedio"}},
    {P_QNstopPlayingVideo, "stopPlayingVideo", {"stopPlayingVideo"}},
    {P_QNGetGoodsList,
     "getGoodsList",
     {"Get_Product_List_Suc", "Get_Product_List_Fail"},
     Sent<&IQNPay::CSQNGetGoodsList>},
    {P_QNGetGoodsListPro, "getGoodsList_pro", {"pay_goods_list_pro"}},
    {P_QNBuy, "buy", {"Pay_Suc", "Pay_Fail"}, Sent<&IQNPay::CSQNBuy>},
    {P_QNGetChangeOrder, "", {"get_change_order"}},
    {P_QNPaySuccess, "", {"pay_success"}},
    {P_QNPayFailed, "", {"pay_failed"}},
    {P_QNGameRoleInfo, "gameRoleInfo"},
    {P_QNUpRoleData,
     "Report_Game_Role_Info",
     {"Report_Game_Role_Info_Suc", "Report_Game_Role_Info_Fail"},
     Sent<&IQNLogin::CSQNUpRoleData>},
    {P_QNCreateRole, "createRole"},
    {P_QNLevelUp, "levelUp"},
    {P_QNUpdateroleInfo, "updaterole", {"updaterole"}},
    {P_QNUpdatelogintime, "updatelogintime", {"updatelogintime"}},
    {P_QNShowExit, "showExit", {"show_exit"}},
    {P_QNExit, "exit"},
    {P_QNShowGame, "", {"show_game"}},
    {P_QNExtendFuc, "Extend_Fuc", {"Extend_Fuc_Suc", "Extend_Fuc_Fail"}, Sent<&IQNExtendFunc::CSQNExtendFuc>},
    {P_QNSdkShareJp, "sdkShare", {"share_success", "share_failed"}},
    {P_QNShowFloatJp, "showFloat"},
    {P_QNLogEventJp, "logEvent"},
    {P_QNShowServiceJp, "showService"},
    {P_QNOpenUrl, "openUrl"},
    {P_QNShowAgreementsl, "showAgreements"},
    {P_QNPushNotification, "pushNotification", {}, Sent<&IQNPush::CSQNPushNotification>},
    {P_QNCleanAllNotifi, "cleanAllNotifi", {}, Sent<&IQNPush::CSQNCleanAllNotifi>},
    {P_QNUdpPush, "udpPush", {}, Sent<&IQNPush::CSQNUdpPush>},
    {P_QNSetPushTime, "setPushTime"},
    {P_QNCleanNotifiByjobId, "removeNotify", {}, Sent<&IQNPush::CSQNCleanNotifiByjobId>},
    {P_QNGetIOSNotifiToken, "PUSH_TOKEN", {}, Sent<&IQNPush::CSQNGetIOSNotifiToken>},
    {P_QNFeedBack, "feedback"},
    {P_GetFacebookAvatar, "getfbAvatar", {"fbAvatar"}},
    {P_QNSetDordorConfig, "setDordorConfig", {}, Sent<&IQNDorDorBIBase::CSQNSetDordorConfig>},
    {P_QNDorDorDataUser, "dordorData_user", {}, Sent<&IQNDorDorBIBase::CSQNDorDorDataUser>},
    {P_QNDorDorDataSetID, "dordorDataSetID", {}, Sent<&IQNDorDorBIBase::CSQNDorDorDataSetID>},
    {P_QNDorDorDataGetDistinctId,
     "dordorDataGetDistinctId",
     {"dordorDataGetDistinctId_Suc"},
     Sent<&IQNDorDorBIBase::CSQNDorDorDataGetDistinctId>},
    {P_QNDorDorDataTrack, "dordorData_track", {}, Sent<&IQNDorDorBIBase::CSDorDorDataTrack>},
    {P_QNPutInGameData, "putInGameData", {}, Sent<&IQNDorDorBIBase::CSQNPutInGameData>},
    {P_QNDordorDataFlush, "dordorDataFlush", {}, Sent<&IQNDorDorBIBase::CSQNDordorDataFlush>},
    {P_QNLogEventPellori, "logEvent", {}, Sent<&IJRSDKBIBase::CSPelloriLogEvent>},
    {P_QNSetLocalLanguage, "setLocalLanguage"},
    {P_QNShowPage, "showPage"},
    {P_QNLoginPage, "", {"login_page"}},
    {P_QNTranslate,
     "translate",
     {"translateWord"},
     Sent<&IQNTranslate::CSQNTranslate>,
     Answered<&IQNTranslate::SCQNTranslate>},
    {P_QNUnlockAchievement, "unlockAchievement"},
    {P_QNShowAchievementUI, "showAchievementUI"},
    {P_QNPGSLogin, "pgsLogin", {"pgs_login_success", "pgs_login_failed"}},
    {P_QNPGSIsLogin, "pgsIsLogin", {"pgs_is_login"}},
    {P_QNSendDmp, "dmpReportEvent", {}, Sent<&IQNDmpBIBase::CSQNSendDmp>},
    {P_GetNightFeed, "getNightFeed", {"night_feed"}},
    {P_CloseNotch, "closeNotch", {"close_notch"}},
    {P_GetDunviWalletBalance, "getWalletBalance", {"get_wallet_balance"}},
    {P_GetDunviGoodsMoney, "getGoodsMoney", {"get_goods_money_success", "get_goods_money_fail"}},
    {P_QNVortleCacheSetUserId, "", {}, Sent<&IQNVortle::CSQNVortleCacheSetUserId>},
    {P_QNVortleCacheLogInfo, "", {}, Sent<&IQNVortle::CSQNVortleCacheLogInfo>},
    {P_QNVortleCacheSetUserValue, "", {}, Sent<&IQNVortle::CSQNVortleCacheSetUserValue>},
    {P_QNVortleCacheUpdateVer, "", {}, Sent<&IQNVortle::CSQNVortleCacheUpdateVer>},
};
static_assert(std::ranges::is_sorted(kCommands, {}, &Command::number));

const Command& CommandOf(int number) {
  static constexpr Command kNone{};
  const Command* found = std::ranges::lower_bound(kCommands, SDKProtocol(number), {}, &Command::number);
  return found != std::end(kCommands) && int(found->number) == number ? *found : kNone;
}

}  // namespace

const Type* SDKDataBaseMap::GetCSTypeByProtoNum(int protoNum) { return CommandOf(protoNum).request.record; }
const Type* SDKDataBaseMap::GetSCTypeByProtoNum(int protoNum) { return CommandOf(protoNum).answer.record; }
std::string_view SDKDataBaseMap::GetCSProtoNameByNum(int num) { return CommandOf(num).nativeName; }

int SDKDataBaseMap::GetSCProtoNumByName(std::string_view name) {
  static const auto SCNameToNumMap = [] {
    std::unordered_map<std::string_view, int> numbers;
    for (const Command& command : kCommands)
      for (const std::string_view answer : command.answerNames) numbers.emplace(answer, int(command.number));
    numbers.erase("");
    return numbers;
  }();
  const auto found = SCNameToNumMap.find(name);
  return found == SCNameToNumMap.end() ? -1 : found->second;
}

void SDKBrige::BindCommand(const Shared<SharedObject>& instance) {
  std::apply([&](auto&... slot) { (void)(slot.Take(instance) || ...); }, VandSpace::Lasting<AdapterSlots>());
}

bool SDKBrige::SendFuncMessage(int cmd, std::string_view jsonStr) {
  const auto handle = CommandOf(cmd).request.handle;
  if (!handle) return false;
  if (jsonStr.empty() || jsonStr == "[]") jsonStr = "{}";  // an empty table, as scripts encode it
  if (JsonReader reader(jsonStr); reader.Peek() != '{') reader.Fail("an object expected");
  handle(cmd, jsonStr);
  return true;
}

bool SDKBrige::ReceiveFuncMessage(int cmd, const Any& content) {
  const auto handle = CommandOf(cmd).answer.handle;
  if (handle) handle(cmd, content);
  return handle;
}
