/*
 * Holds the table that ties each command number to its names and typed handlers, and the slots
 * that hold the adapters. BindCommand fills a slot; SendFuncMessage then finds a row by number,
 * parses the JSON into the record that the adapter's operation takes, and calls it.
 * ReceiveFuncMessage does the same with an answer that is already decoded. The SDKDataBaseMap
 * lookups read the same table, so a new command needs just one row. Adapters must be bound before
 * their commands are sent, because an empty slot ignores the call.
 */
#include "sdk/bridge/commands.h"

#include <algorithm>
#include <array>
#include <tuple>
#include <unordered_map>

#include "base/json.h"
#include "base/type.h"
#include "sdk/bridge/protocol.h"
#include "sdk/bridge/records/account.h"
#include "sdk/bridge/records/device.h"
#include "sdk/bridge/records/services.h"
#include "sdk/client/lasting.h"

using namespace platform;

namespace {

// The place for one family's adapter. The two fields change only together: the pointer is used for
// calls, and the reference beside it keeps the object behind it alive.
template <class Interface>
struct Slot {
  // Points into the object held by `kept`; null until an adapter with this interface is bound.
  Interface* adapter = nullptr;
  Shared<SharedObject> kept;

  bool Take(const Shared<SharedObject>& instance) {
    // A cast across the class hierarchy, from the shared base to the interface. It gives null for
    // an object without the interface and for a null instance.
    auto* offered = dynamic_cast<Interface*>(instance.Get());
    // Replaces both fields at once, so a later adapter of the same family takes over from the
    // earlier one. An object that doesn't fit leaves the slot untouched.
    if (offered) *this = {offered, instance};
    return offered;
  }
};
// An adapter goes into the first slot whose interface it has.
using AdapterSlots = std::tuple<Slot<IQNCommonBase>, Slot<IQNSDKVortleBase>, Slot<IQNInit>, Slot<IQNLogin>,
                                Slot<IQNPay>, Slot<IQNExtendFunc>, Slot<IQNPush>, Slot<IQNDorDorBIBase>,
                                Slot<IJRSDKBIBase>, Slot<IQNTranslate>, Slot<IQNDmpBIBase>, Slot<IQNVortle>>;

// The interface is deduced from the operation's type and selects the slot, so an operation can't
// be called on the wrong adapter. Each interface may appear only once among the slots, or std::get
// won't compile.
template <class Interface, class Parameter, class Data>
void CallAdapter(void (Interface::*operation)(int, Parameter), int cmd, const Data& data) {
  // A copy, not a reference: it holds the adapter until the operation returns, even if that
  // operation binds another one to the slot.
  const auto slot = std::get<Slot<Interface>>(VandSpace::Lasting<AdapterSlots>());
  if (slot.adapter) (slot.adapter->*operation)(cmd, data);
}

// Declared but never defined, since only its return type is used. The pointer is removed before
// const and reference: `const SCQNTranslate*` first becomes `const SCQNTranslate`, then
// SCQNTranslate, while `const CSQNBuy&` has no pointer to lose and is stripped in the second step.
template <class Interface, class Parameter>
auto RecordIn(void (Interface::*)(int, Parameter)) -> std::remove_cvref_t<std::remove_pointer_t<Parameter>>;
template <auto operation>
using RecordOf = decltype(RecordIn(operation));

// One direction of a command. Content is JSON text for a request and a decoded Any for an answer.
// Both fields are null in a row that has no handler.
template <class Content>
struct Handler {
  // Tells callers which type to decode into, without running the handler.
  const Type* record = nullptr;
  // A plain function pointer, which a lambda without captures converts to; that lets the whole
  // table be built at compile time.
  void (*handle)(int cmd, Content content) = nullptr;
};

// Makes the request handler for one operation. Sent<&IQNPay::CSQNBuy> names CSQNBuy as its record,
// parses the JSON into one and passes it on. Parsing comes before the look at the slot, so the
// JSON must fit the record even when no adapter is bound.
template <auto operation>
constexpr Handler<std::string_view> Sent{&TypeOf<RecordOf<operation>>(), [](int cmd, std::string_view json) {
                                           CallAdapter(operation, cmd, FromJson<RecordOf<operation>>(json));
                                         }};
// Makes the answer handler. As gives a pointer to the record inside the content, or null if it
// holds another type, and the operation receives that null.
template <auto operation>
constexpr Handler<const Any&> Answered{&TypeOf<RecordOf<operation>>(), [](int cmd, const Any& content) {
                                         CallAdapter(operation, cmd, content.As<const RecordOf<operation>>());
                                       }};

struct Command {
  // The key of the table's order and of the lookup in CommandOf.
  SDKProtocol number;
  std::string_view name;  // "P_QNBuy"
  std::string_view nativeName;  // for SDKProxy::Command
  // At most two, usually one for success and one for failure; unused places stay empty.
  std::string_view answerNames[2];
  Handler<std::string_view> request;
  Handler<const Any&> answer;
};

// Turns the number's identifier into the name as well, so the two can't differ. The commas inside
// braces split the macro's arguments, but __VA_ARGS__ joins them again. Members left out at the
// end keep their defaults: COMMAND(P_QNAddPermission, "AddPermission") has no answers and no
// handlers. A row with a handler but no answer names needs {} in their place.
#define COMMAND(number, ...) {SDKProtocol::number, #number, __VA_ARGS__}
// Put a new row where its number belongs, in ascending order, not at the end. An empty native name
// marks a command without a call of that kind. Native names may repeat, as "logEvent" does, but an
// answer name should belong to one row, because it is looked up to find the number.
constexpr Command kCommands[] = {
    COMMAND(P_QNNetWork, "getNetWorkStatus"),
    COMMAND(P_QNNetWorkCallBack, "", {"getNetWorkStatus"}),
    COMMAND(P_QNCurrentBatteryCallBack, "", {"current_battery"}),
    COMMAND(P_QNGetPhoneInfo, "getAppInfo_pxo2", {"get_app_info_pxo2"},
            Sent<&IQNCommonBase::CSQNGetPhoneInfo>, Answered<&IQNCommonBase::SCQNGetPhoneInfo>),
    COMMAND(P_QNRemoveView, "removeView", {}, Sent<&IQNCommonBase::CSRemoveView>),
    COMMAND(P_QNCheckSelfPermission, "CheckSelfPermission", {"checkSelfPermission"}),
    COMMAND(P_QNAddPermission, "AddPermission"),
    COMMAND(P_QNGoToAppSettingView, "GoToAppSettingView"),
    COMMAND(P_QNCheckNotifyPermission, "CheckNotifyPermission", {"checkNotifyPermission"}),
    COMMAND(P_QNGetAppInfo, "getAppInfo", {"get_app_info"}, Sent<&IQNCommonBase::CSQNGetAppInfo>,
            Answered<&IQNCommonBase::SCQNGetAppInfo>),
    COMMAND(P_QNGetAppleAttribution, "AppleAttribution", {"AppleAttribution"}),
    COMMAND(P_QNGetAppleUserUA, "userAgent", {"UserUA"}),
    COMMAND(P_QNGetHumeChannel, "getHumeChannel", {"HumeChannelInfo"}),
    COMMAND(P_QNSDKVortleCacheLogInfo, "", {}, Sent<&IQNSDKVortleBase::CSQNSDKVortleCacheLogInfo>),
    COMMAND(P_QNSDKVortleCacheSetUserValue, "", {}, Sent<&IQNSDKVortleBase::CSQNSDKVortleCacheSetUserValue>),
    COMMAND(P_QNSDKVortleCacheSetUserId, "", {}, Sent<&IQNSDKVortleBase::CSQNSDKVortleCacheSetUserId>),
    COMMAND(P_QNSDKVortleCacheUpdateVer, "", {}, Sent<&IQNSDKVortleBase::CSQNSDKVortleCacheUpdateVer>),
    COMMAND(P_InitSDK, "Init", {"Init_Suc", "Init_Fail"}, Sent<&IQNInit::CSQNInit>),
    COMMAND(P_QNHaveCutout, "NOTCH", {"NOTCH_SUC"}, Sent<&IQNInit::CSQNHaveCutout>),
    COMMAND(P_QNGetMemory, "Memory", {"Memory_SUC"}, Sent<&IQNInit::CSQNGetMemory>),
    COMMAND(P_QNGetBatteryInfo, "BATTERY_INFO", {"BATTERY_INFO_SUC"}, Sent<&IQNInit::CSQNGetBatteryInfo>),
    COMMAND(P_QNGetNetworkType, "NETWORK", {"NETWORK_SUC"}, Sent<&IQNInit::CSQNGetNetworkType>),
    COMMAND(P_QNGetCarrierType, "CARRIER", {"CARRIER_SUC"}, Sent<&IQNInit::CSQNGetCarrierType>),
    COMMAND(P_QNGetOSVersion, "OS", {"OS_SUC"}, Sent<&IQNInit::CSQNGetOSVersion>,
            Answered<&IQNInit::SCQNGetOSVersion>),
    COMMAND(P_QNSDKGetAppInfo, "Get_App_Info", {"Get_App_Info_Suc", "Get_App_Info_Fail"},
            Sent<&IQNInit::CSQNSDKGetAppInfo>),
    COMMAND(P_QNOpenNotch, "OPEN_NOTCH", {"OPEN_NOTCH_SUC"}, Sent<&IQNInit::CSQNOpenNotch>),
    COMMAND(P_QNLoginEx, "loginEx", {"Login_Suc", "Login_Fail"}, Sent<&IQNLogin::CSQNLogin>),
    COMMAND(P_QNLoginServer, "loginServer", {"Login_Game_Server_Suc", "Login_Game_Server_Fail"},
            Sent<&IQNLogin::CSQNLoginServer>),
    COMMAND(P_QNLoginout, "loginout", {"Logout_Suc", "Logout_Fail"}, Sent<&IQNLogin::CSQNLoginOut>),
    COMMAND(P_QNGetMaintainNotice, "getMaintainNotice", {"Get_Game_Notices_Suc", "Get_Game_Notices_Fail"},
            Sent<&IQNLogin::CSQNGetMaintainNotice>),
    COMMAND(P_QNGetServerList, "getServerList", {"Get_Server_List_Suc", "Get_Server_List_Fail"},
            Sent<&IQNLogin::CSQNGetServerList>),
    COMMAND(P_QNAccountCancellation, "showAccountCancellation"),
    COMMAND(P_QNSetBaseLoginUrl, "setBaseLoginUrl"),
    COMMAND(P_QNGetChannelType, "getChannelType", {"get_channel_type"}),
    COMMAND(P_QNSDkPushNotice, "", {"vby_announcement"}),
    COMMAND(P_QNContinueProceed, "announcementProceed"),
    COMMAND(P_QNGetExtraData, "getExtraData", {"Get_Init_Extra_Data_Suc", "Get_Init_Extra_Data_Fail"},
            Sent<&IQNInit::CSGetExtraData>),
    COMMAND(P_QNRecordVedio, "startRecordVedio", {"startRecordVedio"}),
    COMMAND(P_QNStopRecordVedio, "stopRecordVedio", {"record_vedio_sucess", "record_vedio_failed"}),
    COMMAND(P_QNplayVedio, "playVedio", {"start_playvedio"}),
    COMMAND(P_QNstopPlayingVideo, "stopPlayingVideo", {"stopPlayingVideo"}),
    COMMAND(P_QNGetGoodsList, "getGoodsList", {"Get_Product_List_Suc", "Get_Product_List_Fail"},
            Sent<&IQNPay::CSQNGetGoodsList>),
    COMMAND(P_QNGetGoodsListPro, "getGoodsList_pro", {"pay_goods_list_pro"}),
    COMMAND(P_QNBuy, "buy", {"Pay_Suc", "Pay_Fail"}, Sent<&IQNPay::CSQNBuy>),
    COMMAND(P_QNGetChangeOrder, "", {"get_change_order"}),
    COMMAND(P_QNPaySuccess, "", {"pay_success"}),
    COMMAND(P_QNPayFailed, "", {"pay_failed"}),
    COMMAND(P_QNGameRoleInfo, "gameRoleInfo"),
    COMMAND(P_QNUpRoleData, "Report_Game_Role_Info",
            {"Report_Game_Role_Info_Suc", "Report_Game_Role_Info_Fail"}, Sent<&IQNLogin::CSQNUpRoleData>),
    COMMAND(P_QNCreateRole, "createRole"),
    COMMAND(P_QNLevelUp, "levelUp"),
    COMMAND(P_QNUpdateroleInfo, "updaterole", {"updaterole"}),
    COMMAND(P_QNUpdatelogintime, "updatelogintime", {"updatelogintime"}),
    COMMAND(P_QNShowExit, "showExit", {"show_exit"}),
    COMMAND(P_QNExit, "exit"),
    COMMAND(P_QNShowGame, "", {"show_game"}),
    COMMAND(P_QNExtendFuc, "Extend_Fuc", {"Extend_Fuc_Suc", "Extend_Fuc_Fail"},
            Sent<&IQNExtendFunc::CSQNExtendFuc>),
    COMMAND(P_QNSdkShareJp, "sdkShare", {"share_success", "share_failed"}),
    COMMAND(P_QNShowFloatJp, "showFloat"),
    COMMAND(P_QNLogEventJp, "logEvent"),
    COMMAND(P_QNShowServiceJp, "showService"),
    COMMAND(P_QNOpenUrl, "openUrl"),
    COMMAND(P_QNShowAgreementsl, "showAgreements"),
    COMMAND(P_QNPushNotification, "pushNotification", {}, Sent<&IQNPush::CSQNPushNotification>),
    COMMAND(P_QNCleanAllNotifi, "cleanAllNotifi", {}, Sent<&IQNPush::CSQNCleanAllNotifi>),
    COMMAND(P_QNUdpPush, "udpPush", {}, Sent<&IQNPush::CSQNUdpPush>),
    COMMAND(P_QNSetPushTime, "setPushTime"),
    COMMAND(P_QNCleanNotifiByjobId, "removeNotify", {}, Sent<&IQNPush::CSQNCleanNotifiByjobId>),
    COMMAND(P_QNGetIOSNotifiToken, "PUSH_TOKEN", {}, Sent<&IQNPush::CSQNGetIOSNotifiToken>),
    COMMAND(P_QNFeedBack, "feedback"),
    COMMAND(P_GetFacebookAvatar, "getfbAvatar", {"fbAvatar"}),
    COMMAND(P_QNSetDordorConfig, "setDordorConfig", {}, Sent<&IQNDorDorBIBase::CSQNSetDordorConfig>),
    COMMAND(P_QNDorDorDataUser, "dordorData_user", {}, Sent<&IQNDorDorBIBase::CSQNDorDorDataUser>),
    COMMAND(P_QNDorDorDataSetID, "dordorDataSetID", {}, Sent<&IQNDorDorBIBase::CSQNDorDorDataSetID>),
    COMMAND(P_QNDorDorDataGetDistinctId, "dordorDataGetDistinctId", {"dordorDataGetDistinctId_Suc"},
            Sent<&IQNDorDorBIBase::CSQNDorDorDataGetDistinctId>),
    COMMAND(P_QNDorDorDataTrack, "dordorData_track", {}, Sent<&IQNDorDorBIBase::CSDorDorDataTrack>),
    COMMAND(P_QNPutInGameData, "putInGameData", {}, Sent<&IQNDorDorBIBase::CSQNPutInGameData>),
    COMMAND(P_QNDordorDataFlush, "dordorDataFlush", {}, Sent<&IQNDorDorBIBase::CSQNDordorDataFlush>),
    COMMAND(P_QNLogEventPellori, "logEvent", {}, Sent<&IJRSDKBIBase::CSPelloriLogEvent>),
    COMMAND(P_QNSetLocalLanguage, "setLocalLanguage"),
    COMMAND(P_QNShowPage, "showPage"),
    COMMAND(P_QNLoginPage, "", {"login_page"}),
    COMMAND(P_QNTranslate, "translate", {"translateWord"}, Sent<&IQNTranslate::CSQNTranslate>,
            Answered<&IQNTranslate::SCQNTranslate>),
    COMMAND(P_QNUnlockAchievement, "unlockAchievement"),
    COMMAND(P_QNShowAchievementUI, "showAchievementUI"),
    COMMAND(P_QNPGSLogin, "pgsLogin", {"pgs_login_success", "pgs_login_failed"}),
    COMMAND(P_QNPGSIsLogin, "pgsIsLogin", {"pgs_is_login"}),
    COMMAND(P_QNSendDmp, "dmpReportEvent", {}, Sent<&IQNDmpBIBase::CSQNSendDmp>),
    COMMAND(P_GetNightFeed, "getNightFeed", {"night_feed"}),
    COMMAND(P_CloseNotch, "closeNotch", {"close_notch"}),
    COMMAND(P_GetDunviWalletBalance, "getWalletBalance", {"get_wallet_balance"}),
    COMMAND(P_GetDunviGoodsMoney, "getGoodsMoney", {"get_goods_money_success", "get_goods_money_fail"}),
    COMMAND(P_QNVortleCacheSetUserId, "", {}, Sent<&IQNVortle::CSQNVortleCacheSetUserId>),
    COMMAND(P_QNVortleCacheLogInfo, "", {}, Sent<&IQNVortle::CSQNVortleCacheLogInfo>),
    COMMAND(P_QNVortleCacheSetUserValue, "", {}, Sent<&IQNVortle::CSQNVortleCacheSetUserValue>),
    COMMAND(P_QNVortleCacheUpdateVer, "", {}, Sent<&IQNVortle::CSQNVortleCacheUpdateVer>),
};
#undef COMMAND
// CommandOf searches by halves and would miss rows in an unsorted table, so a misplaced row stops
// the build. Equal neighbours would pass this check, and the search would then find the first of
// them.
static_assert(std::ranges::is_sorted(kCommands, {}, &Command::number));

// The commands' names, for scripts and the traffic monitor.
constexpr auto kNames = [] {
  // Sized from the table and filled at compile time, so each row has its constant and none has to
  // be listed twice.
  std::array<Constant, std::size(kCommands)> names{};
  std::ranges::transform(kCommands, names.begin(), [](const Command& command) {
    return Constant{command.name, std::int64_t(command.number)};
  });
  return names;
}();
const Enumeration protocol(TypeOf<SDKProtocol>(), kNames);

// Gives a reference in either case, so callers can read a field without checking for null first.
const Command& CommandOf(int number) {
  // Stands for an unknown number: its names are empty and its handlers null, just like the blank
  // parts of a real row. It is static because a reference to it is returned.
  static constexpr Command kNone{};
  // Finds the first row whose number is not below the one asked for. In a gap that is the next
  // higher row: with rows 10 and 12, asking for 11 finds 12, which the comparison below rejects.
  // Past the last row it is the end, which must be tested before it is read.
  const Command* found = std::ranges::lower_bound(kCommands, SDKProtocol(number), {}, &Command::number);
  return found != std::end(kCommands) && int(found->number) == number ? *found : kNone;
}

}  // namespace

// Null both for an unknown number and for a row without a request handler; a caller can't tell the
// two apart.
const Type* SDKDataBaseMap::GetCSTypeByProtoNum(int protoNum) { return CommandOf(protoNum).request.record; }
const Type* SDKDataBaseMap::GetSCTypeByProtoNum(int protoNum) { return CommandOf(protoNum).answer.record; }
// Empty for an unknown number and for commands that have no native call.
std::string_view SDKDataBaseMap::GetCSProtoNameByNum(int num) { return CommandOf(num).nativeName; }

// The reverse lookup, from the name in an answer to its command. "Pay_Suc" and "Pay_Fail" both
// give the number of P_QNBuy, so the outcome has to be read from the name, not from the number.
int SDKDataBaseMap::GetSCProtoNumByName(std::string_view name) {
  // Built once, at the first call. Its keys only view the literals in the table, which last as
  // long as the program.
  static const auto SCNameToNumMap = [] {
    std::unordered_map<std::string_view, int> numbers;
    for (const Command& command : kCommands)
      for (const std::string_view answer : command.answerNames) numbers.emplace(answer, int(command.number));
    // Rows with fewer than two answers have put the empty name in the map. Without this an empty
    // name would find the first such row instead of giving -1.
    numbers.erase("");
    return numbers;
  }();
  const auto found = SCNameToNumMap.find(name);
  return found == SCNameToNumMap.end() ? -1 : found->second;
}

void SDKBrige::BindCommand(const Shared<SharedObject>& instance) {
  // The fold stops at the first slot that accepts, so an adapter with two families would serve
  // only the earlier one. An object that fits no slot is ignored without an error.
  std::apply([&](auto&... slot) { (void)(slot.Take(instance) || ...); }, VandSpace::Lasting<AdapterSlots>());
}

bool SDKBrige::SendFuncMessage(int cmd, std::string_view jsonStr) {
  const auto handle = CommandOf(cmd).request.handle;
  // False tells the caller that the command has no handler here, either because the number is
  // unknown or because its row has none. The JSON has not been looked at by then.
  if (!handle) return false;
  // Both spellings become an empty object, so the record is read with no fields given. Only these
  // exact texts count.
  if (jsonStr.empty() || jsonStr == "[]") jsonStr = "{}";  // an empty table, as scripts encode it
  // Refuses anything else that isn't an object, such as [1] or a bare number, before the handler
  // is reached.
  if (JsonReader reader(jsonStr); reader.Peek() != '{') reader.Fail("an object expected");
  // Exceptions from parsing or from the adapter are not caught here; the caller has to deal with
  // them, as Report does for analytics events.
  handle(cmd, jsonStr);
  // True means that the command has a handler, not that an adapter was bound or that the SDK
  // succeeded.
  return true;
}

bool SDKBrige::ReceiveFuncMessage(int cmd, const Any& content) {
  const auto handle = CommandOf(cmd).answer.handle;
  // Content of the wrong type still counts as handled: the operation is called with null, and the
  // result is true.
  if (handle) handle(cmd, content);
  return handle;
}
