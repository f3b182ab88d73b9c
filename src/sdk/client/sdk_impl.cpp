#include "sdk/client/sdk_impl.h"

#include <fmt/core.h>

#include <algorithm>

#include "base/files.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "core/text.h"
#include "platform/device/device.h"
#include "sdk/client/android_channel.h"
#include "sdk/client/cache.h"
#include "sdk/client/config.h"
#include "sdk/client/default_channel.h"
#include "sdk/client/log.h"
#include "sdk/client/net/addresses.h"
#include "sdk/client/net/network.h"
#include "sdk/client/net/reachability.h"
#include "sdk/client/patch/game_patch.h"
#include "sdk/client/patch/game_zip.h"
#include "sdk/client/ui/dialogs.h"
#include "sdk/client/ui/localization.h"
#include "sdk/client/ui/notices.h"
#include "sdk/client/ui/text_codes.h"
#include "sdk/client/utils.h"

using namespace platform;

namespace VandSpace {

// ---- initialisation ----

void VandSDKImpl::Init(bool isDebug, std::string_view initUrl) {
  LogInfo(fmt::format("{} {} VandSDK版本:{}", Device().operatingSystem, VandLangCode::GetSystemLanguage(),
                      VandGlobal::GetVandSDKVersion()));
  VandSDKBridge::GetInstance();
  VandGlobal::Init();
  VandLocalizationManager::GetInstance();
  VandTimmer::Instance()->StartTimmer();
  Log::EnableLog(isDebug);
  Log::i("Init");
  ChooseChannel();
  dataSDK = std::make_shared<DataSDK>();
  LearnAddresses(initUrl);
  AskChannel(Ticket(VandSDKCode::Init_Suc), VandSDKCode::Init_Fail, VandTextCode::INIT_FAIL,
             [](IChannel& channel) { channel.InitSDK(); });
}

void VandSDKImpl::ChooseChannel() {
  vandSDK = std::make_shared<VandSDKAndroid>();
  if (vandSDK->CheckChannelNative() && !IsTestChannel()) return;
  constexpr std::string_view kNoNative = "未找到VandSDK的native代码，执行默认渠道逻辑！！";
  LogWarning(kNoNative);
  VandTips::Instance()->ShowTips(kNoNative);
  vandSDK = std::make_shared<VandSDKDefault>();
}

bool VandSDKImpl::IsTestChannel() {
  const Text id = GetInstance().GetChannelId();
  const std::optional<int> number = TolvekCore::ParseNumber<int>(id);
  if (!number) throw std::invalid_argument(fmt::format("the channel id \"{}\" is no number", id.View()));
  return *number < 100;
}

void VandSDKImpl::LearnAddresses(std::string_view initUrl) {
  VandSDKUrls& urls = VandSDKUrls::Get();
  if (!initUrl.empty()) {
    urls.Init_Url = initUrl;
  } else if (IsTestChannel()) {
    urls.Init_Url = vandSDK->GetInitUrl().View();
    Log::i("Init_Url = " + urls.Init_Url);
  } else {
    urls.Center_Domain = vandSDK->GetVandCenterDomain().View();
    urls.Role_Domain = vandSDK->GetVandRoleDomain().View();
    VandSDKCache::Get().channel_id = vandSDK->GetChannelId().View();
    Log::i("Center_Domain = " + urls.Center_Domain);
    Log::i("Role_Domain = " + urls.Role_Domain);
  }
}

void VandSDKImpl::FindAddresses(const Ticket& ticket) {
  if (IsTestChannel() || !VandSDKUrls::Get().Init_Url.empty()) return GetVandSDKUrl(ticket);
  VandSDKUrls::Get().GenerateUrls(GetChannelId(), VandGlobal::GetSysTemTag());
  OnResult(ticket, VandSDKCode::Init_Suc_To_Game, VandTextCode::INIT_SUC);
}

void VandSDKImpl::InitOperation() {
  VandNetwork::Instance()->DoGetLocalFileContent(
      VandUtils::PathJoin({GetFolders().packaged, "vand-operation-config.txt"}),
      [](std::string_view mark) { VandSDKCache::Get().cps = mark; });
}

// ---- results ----

void VandSDKImpl::SetListener(std::shared_ptr<VandSDKListener> listener) {
  if (calling) return Log::e("请勿在回调中再次添加监听！");
  if (listener && !std::ranges::count(callbackList, listener)) callbackList.push_back(std::move(listener));
}

void VandSDKImpl::OnResult(int code, std::string_view data) {
  const ResultCode* known = FindResultCode(code);
  const bool login = known && known->route == ResultRoute::LogIn;  // a change of account, too
  OnResult(Ticket::TakeFromChannel(login ? VandSDKCode::Login_Suc : code), code, data);
}

void VandSDKImpl::OnResult(const Ticket& ticket, int code, std::string_view data) {
  if (ticket && !ticket.IsOpen()) return;
  const std::optional<std::string> local = VandLocalizationManager::FindLocalText(data);
  innerListener.OnResult(ticket, code, local ? *local : data);
  if (code == VandSDKCode::Init_Suc_To_Game) VandUtils::StartNetMonitor();
}

void VandSDKImpl::InnerVandSDKListener::OnResult(const Ticket& ticket, int code, std::string_view data) {
  VandSDKImpl& sdk = GetInstance();
  const std::shared_ptr<IChannel> channel = sdk.vandSDK;
  try {
    if (channel) channel->NotifyNative(code, data);
  } catch (const std::exception& error) {
    Log::e(error);
  }
  const ResultCode* known = FindResultCode(code);
  switch (known ? known->route : ResultRoute::ToGame) {
    case ResultRoute::FindAddresses:
      return sdk.FindAddresses(ticket);
    case ResultRoute::Ready:
      return Tell(ticket, VandSDKCode::Init_Suc, VandTextCode::INIT_SUC);
    case ResultRoute::LogIn:
      return sdk.GetVandSDKUidAndToken(ticket, data);
    case ResultRoute::LoggedIn:
      return Tell(ticket, VandSDKCode::Login_Suc, data);
    case ResultRoute::Quit:
      return RequestQuit();
    case ResultRoute::PriceProducts:
      sdk.AskChannel(ticket, VandSDKCode::Get_Product_List_Fail, "",
                     [&](IChannel& channel) { channel.DealProductList(data); });
      return;
    case ResultRoute::ForgetUser:
      sdk.ForgetUser();
      // The end of an open login may have restarted the scripts: the new ones hear of the log-out, too.
      return Tell(ticket.IfOpen(), code, data);
    case ResultRoute::KeepServerList:
      if (ticket.Overtake()) VandSDKCache::Get().server_list.Set(data);
      break;
    case ResultRoute::ToGame:
      break;
  }
  Tell(ticket, code, data);
}

void VandSDKImpl::Tell(const Ticket& ticket, int code, std::string_view data) {
  ticket ? ticket.Answer(code, data) : GetInstance().CallbackToGame(code, data, !Ticket::IsNeededFor(code));
}

void VandSDKImpl::CallbackToGame(int code, std::string_view data, bool awaited) {
  const bool outer = std::exchange(calling, true);  // a listener may cause a result of its own
  const std::optional<std::string> local = VandLocalizationManager::FindLocalText(data);
  const std::string_view text = local ? *local : data;
  for (const std::shared_ptr<VandSDKListener>& listener : callbackList) {  // SetListener adds none meanwhile
    try {
      awaited ? listener->OnResult(code, text) : listener->OnNews(code, text);
    } catch (const std::exception& error) {
      Log::e(fmt::format("回调项目组报错。。请检查回调处理代码。code={}，data={}", code, text));
      Log::e(error);
    }
  }
  calling = outer;
}

// ---- the server ----

SerialExecute& VandSDKImpl::QueueOf(const char* name) {
  constexpr float kInterval = 3;  // seconds between two calls of one name
  return queues.try_emplace(name, kInterval).first->second;
}

void VandSDKImpl::CallServer(std::string_view name, const ServerCall& call) {
  const std::shared_ptr<IData> server = dataSDK;
  if (!server) return;
  Log::i(name);
  call(*server);
}

void VandSDKImpl::CallServerInTurn(const char* name, ServerCall call) {
  QueueOf(name).Execute([this, name, call] { CallServer(name, call); });
}

void VandSDKImpl::AskInTurn(const char* name, int success, Query query) {
  QueueOf(name).Execute([this, name, query, ticket = Ticket(success)] { Ask(name, ticket, query); });
}

void VandSDKImpl::Ask(std::string_view name, const Ticket& ticket, const Query& query) {
  if (!ticket.IsOpen()) return;  // forgotten while it waited its turn
  try {
    CallServer(name, [&](IData& server) { query(server, ticket); });
  } catch (const std::exception& error) {
    Log::e(error);
  }
}

void VandSDKImpl::GetHotUpdateInfo() {
  CallServerInTurn("GetHotUpdateInfo",
                   [](IData& server) { server.GetHotUpdateInfo(VandSDKUrls::Get().Get_Hotupdate_Info_Url); });
}

void VandSDKImpl::GetHotUpdateInfo2() {
  CallServerInTurn("GetHotUpdateInfo2", [](IData& server) {
    server.GetHotUpdateInfo2(VandSDKUrls::Get().Get_Hotupdate_Info_Url);
  });
}

void VandSDKImpl::GetGameResUpdataInfo(std::string version) {
  CallServerInTurn("GetGameResUpdataInfo", [=](IData& server) {
    server.GetGameResUpdataInfo(VandSDKUrls::Get().Get_Hotupdate_Info_Url, version);
  });
}

std::string VandSDKImpl::GetHotCacheDir() { return Updater::GetCacheDir(); }

void VandSDKImpl::ClearCache() {
  PatchUpdater::ClearCache();
  GameZipSDK::ClearCache();
}

void VandSDKImpl::LoginServer(std::string serverId) {
  AskInTurn("LoginServer", VandSDKCode::Login_Game_Server_Suc,
            [this, serverId, player = toldUid](IData& server, const Ticket& ticket) {
              if (vandSDK) server.LoginGameServer(ticket, player, serverId, vandSDK->GetSDKExtension());
            });
}

static void CheckCodes(const Text& langCode, const Text& currencyCode = {}) {
  if (!VandLangCode::IsValid(langCode, true))
    Log::w(fmt::format("传入了未预定义的语言类型({})，请确认接入是否正确！", langCode.View()));
  if (currencyCode && !VandCurrencyCode::IsValid(currencyCode, true))
    Log::w(fmt::format("传入了未预定义的币种类型({})，请确认接入是否正确！", currencyCode.View()));
}

void VandSDKImpl::GetGameNotices(Text langCode) {
  VandUtils::checkNotNullParameter(langCode, "langCode");
  AskInTurn("GetGameNotices", VandSDKCode::Get_Game_Notices_Suc, [=](IData& server, const Ticket& ticket) {
    CheckCodes(langCode);
    server.GetGameNotices(ticket, langCode);
  });
}

void VandSDKImpl::GetProductList(Text langCode, Text currencyCode) {
  VandUtils::checkNotNullParameter(langCode, "langCode");
  AskInTurn("GetProductList", VandSDKCode::Get_Product_List_Suc, [=](IData& server, const Ticket& ticket) {
    CheckCodes(langCode, currencyCode);
    server.GetProductList(ticket, langCode, currencyCode);
  });
}

// ---- the channel ----

bool VandSDKImpl::AskChannel(const Ticket& ticket, int failure, std::string_view text,
                             const ChannelCall& call) {
  const std::shared_ptr<IChannel> channel = vandSDK;
  if (!channel) return true;
  ticket.LeaveToChannel();
  try {
    call(*channel);
    return true;
  } catch (const std::exception& error) {
    Log::e(error);
    if (failure) OnResult(ticket, failure, text);
    return false;
  }
}

bool VandSDKImpl::IsLeftToChannel(std::string_view name, bool (IChannel::*operation)()) {
  Log::i(name);
  bool left = false;
  AskChannel({}, 0, "", [&](IChannel& channel) { left = (channel.*operation)(); });
  return left;
}

void VandSDKImpl::Logout() {
  Log::i("Logout");
  const Ticket ticket(VandSDKCode::Logout_Suc);
  bool left = false;
  AskChannel(ticket, VandSDKCode::Logout_Fail, VandTextCode::LOGOUT_FAIL,
             [&](IChannel& channel) { left = channel.Logout(); });
  if (!left) OnResult(ticket, VandSDKCode::Logout_Suc, VandTextCode::LOGOUT_SUC);
}

void VandSDKImpl::ShowExitDialog() {
  using namespace VandTextCode;
  const auto stay = [] { ReportResult(VandSDKCode::Exit_Fail, EXIT_CANCEL); };
  const auto leave = [] {
    ReportResult(VandSDKCode::Exit_Suc, EXIT_SUC);
    RequestQuit();
  };
  VandDialog::Ask(EXIT_GAME, EXIT_GAME_MSG, CANCEL, CONFIRM, stay, leave);
}

Text VandSDKImpl::GetVandSDKParam(std::string_view key) const {
  return vandSDK ? vandSDK->GetVandSDKParam(key) : Text();
}

Text VandSDKImpl::ExtendFuc(std::string_view funcName, const Dictionary& dictionary) {
  Log::i(fmt::format("ExtendFuc:{}", funcName));
  return CallExtension(funcName, dictionary.is_null() ? Dictionary::object() : dictionary);
}

void VandSDKImpl::RequestExtendFuc(std::string_view funcName, const Dictionary& dictionary) {
  // The channel may never answer functions that only show something. Scripts call those without a callback; a
  // ticket would take the next call's answer.
  const Ticket ticket = Ticket::Caller::Waits() ? Ticket(VandSDKCode::Extend_Fuc_Suc) : Ticket();
  Log::i(fmt::format("ExtendFuc:{}", funcName));
  const Dictionary& arguments = dictionary.is_null() ? Dictionary::object() : dictionary;
  const bool exits = funcName == "exit";
  const bool called = AskChannel(ticket, VandSDKCode::Extend_Fuc_Fail, "", [&](IChannel& channel) {
    exits ? void(channel.Exit()) : void(channel.ExtendFunc(funcName, arguments));
  });
  const bool channelAnswers = !exits && funcName != "pqnewUserEvent";
  if (called && !channelAnswers) OnResult(ticket, VandSDKCode::Extend_Fuc_Suc, "[]");
}

Text VandSDKImpl::CallExtension(std::string_view funcName, const Dictionary& dictionary) {
  Text answer;
  AskChannel({}, 0, "", [&](IChannel& channel) { answer = channel.ExtendFunc(funcName, dictionary); });
  return answer;
}

Text VandSDKImpl::ExtendFuc(std::string_view extendData) {
  Log::i(fmt::format("ExtendFuc:{}", extendData));
  std::string funcName;
  Dictionary dictionary;
  try {
    const Dictionary call = ParseObject(extendData);
    funcName = VandUtils::GetValueFromDic(call, "funcName");
    if (call.contains("data")) dictionary = ParseObject(TextOf(call["data"]));
    for (Dictionary& value : dictionary) value = TextOf(value);
  } catch (const std::exception& error) {
    Log::e("调用 ExtendFuc 解析参数出错！请检查传入参数是否正确！");
    Log::e(error);
    return {};
  }
  return CallExtension(funcName, dictionary);
}

}  // namespace VandSpace
