// VandSDKImpl's login: channel, SDK server, real name, play time.
#include <fmt/core.h>

#include "base/secrets.h"
#include "sdk/client/cache.h"
#include "sdk/client/log.h"
#include "sdk/client/net/addresses.h"
#include "sdk/client/net/envelope.h"
#include "sdk/client/net/network.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/ui/real_name.h"
#include "sdk/client/ui/text_codes.h"

namespace VandSpace {
namespace {

void LogChannelData(const Dictionary& data) {
  for (const auto& [key, value] : data.items()) {
    const bool secret = key.find("token") != key.npos || Secrets::IsSecret(key);
    Log::i(fmt::format("GetVandSDKUidAndToken param:key:{}   value:{}", key, secret ? "" : TextOf(value)));
  }
}

void KeepAccount(Dictionary& data) {
  VandSDKCache& cache = VandSDKCache::Get();
  cache.gid = TextOf(data.at("game_id"));
  cache.vand_uid = TextOf(data.at("vand_uid"));
  cache.channel_uid = TextOf(data.at("channel_uid"));
  cache.vand_token = TextOf(data.at("vand_token"));
  data.erase("vand_token");  // the rest goes to the game
}

const Dictionary& InfoOf(const Dictionary& data) {
  const Dictionary& info = data.at("info");
  if (!info.is_object()) throw std::invalid_argument("the login's info is no object");
  return info;
}

}  // namespace

void VandSDKImpl::LoginChannel() {
  const auto ask = [this, ticket = Ticket(VandSDKCode::Login_Suc)] {
    if (!ticket.IsOpen()) return;  // a restart came first
    Log::i("Login");
    AskChannel(ticket, VandSDKCode::Login_Fail, VandTextCode::LOGIN_FAIL,
               [](IChannel& channel) { channel.Login(); });
  };
  loginDebounce.Execute(ask, 0);
}

std::weak_ptr<const Account> VandSDKImpl::CurrentAccount() const {
  const std::shared_ptr<Login> open = login.lock();
  return open ? open->account : account;
}

bool VandSDKImpl::IsAccountTold() const { return VandSDKCache::Get().vand_uid == toldUid; }

void VandSDKImpl::ForgetUser() {
  VandSDKCache::Get().ClearUserInfoCache();
  account = nullptr;
  toldUid.clear();
  if (const std::shared_ptr<Login> open = login.lock())
    EndLogin(open, VandSDKCode::Login_Fail, VandTextCode::LOGIN_FAIL);
}

void VandSDKImpl::GetVandSDKUidAndToken(const Ticket& ticket, std::string_view data) {
  const std::shared_ptr<Login> former = login.lock();
  if (former && !ticket && former->data == data) return;  // some channels repeat themselves
  const auto next = std::make_shared<Login>(Login{std::string(data)});
  next->account = std::move(former ? former->account : account);
  if (former) {
    next->tickets = std::move(former->tickets);
    Stop(*former);
  }
  if (ticket) next->tickets.push_back(ticket);
  login = next;
  AskServerWhoItIs(next);
}

void VandSDKImpl::Stop(Login& stopped) {
  stopped.isOver = true;
  if (stopped.realNameForm) platform::DestroyNow(stopped.realNameForm);
}

void VandSDKImpl::EndLogin(const std::shared_ptr<Login>& ended, int code, std::string_view text) {
  if (ended->isOver) return;
  if (login.lock() == ended) login.reset();
  const bool succeeds = code == VandSDKCode::Login_Suc_To_Game;
  if (succeeds) {
    account = std::move(ended->account);
    toldUid = account->vand_uid;
  }
  ended->account = nullptr;
  Stop(*ended);
  std::vector<Ticket> tickets = std::move(ended->tickets);
  std::erase_if(tickets, [](const Ticket& ticket) { return !ticket.IsOpen(); });  // a restart came first
  if (tickets.empty()) return OnResult(Ticket(), code, text);
  const std::weak_ptr<const Account> named = account;
  for (const Ticket& ticket : tickets) {
    const bool loggedOut = succeeds && named.expired();  // by the game, when it heard the answer before
    loggedOut ? OnResult(ticket, VandSDKCode::Login_Fail, VandTextCode::LOGIN_FAIL)
              : OnResult(ticket, code, text);
  }
}

void VandSDKImpl::FailLogin(const std::shared_ptr<Login>& failed, const std::exception& error) {
  Log::e(error);
  EndLogin(failed, VandSDKCode::Login_Fail, VandTextCode::LOGIN_FAIL);
}

void VandSDKImpl::AskServerWhoItIs(const std::shared_ptr<Login>& asked) {
  Dictionary fields;
  try {
    fields = ParseLoosely(asked->data);
  } catch (const std::exception& error) {
    return FailLogin(asked, error);
  }
  LogChannelData(fields);
  const auto onSuc = [asked](std::string_view result) { GetInstance().OnChannelLoginSuc(asked, result); };
  const auto onError = [asked](std::string_view msg) {
    GetInstance().EndLogin(asked, VandSDKCode::Login_Fail, msg);
    Log::i(fmt::format("OnLoginError in ChannelSDK,errorMsg={}", msg));
  };
  asked->awaitsServer = true;
  VandNetwork::Instance()->DoPost(VandSDKUrls::Get().Login_Channel_Url, std::move(fields), onSuc, onError,
                                  true, true);
}

void VandSDKImpl::OnChannelLoginSuc(const std::shared_ptr<Login>& asked, std::string_view result) {
  if (asked->isOver) return;
  VandNetworkBean reply = VandNetworkBean::Parse(result);
  if (!reply.IsSuccess()) return EndLogin(asked, VandSDKCode::Login_Fail, reply.Msg);
  try {
    Dictionary& data = reply.Data;
    KeepAccount(data);
    const std::string& uid = VandSDKCache::Get().vand_uid;
    if (!asked->account || asked->account->vand_uid != uid)
      asked->account = std::make_shared<const Account>(Account{uid});
    asked->awaitsServer = false;
    if (const std::shared_ptr<IChannel> channel = vandSDK; channel && data.contains("extension"))
      channel->SetLoginExtension(TextOf(data["extension"]));
    if (asked->isOver) return;  // the channel may have reported a log-out meanwhile
    if (CheckRealName(asked, data)) DealFCM(asked, data);
  } catch (const std::exception& error) {
    FailLogin(asked, error);
  }
}

bool VandSDKImpl::CheckRealName(const std::shared_ptr<Login>& asked, const Dictionary& data) {
  const Dictionary& info = InfoOf(data);
  VandSDKCache& cache = VandSDKCache::Get();
  const bool told = info.contains("realname_switch");
  if (told) {
    Log::i("处理实名认证逻辑");
    cache.realname_switch = IntegerOf(info["realname_switch"]);
    cache.crc = TextOf(info.at("crc"));
  }
  if (!told || cache.realname_switch == 0) {
    Log::i("实名认证系统关闭");
    return true;
  }
  Log::i("实名认证系统开启");
  cache.fangchenmi_flag = IntegerOf(info.at("fangchenmi_flag"));
  if (cache.fangchenmi_flag > 0) {
    Log::i(fmt::format("已完成实名认证! state:{}", cache.fangchenmi_flag));
    return true;
  }
  VandSDKUrls::Get().Real_Name_URL = TextOf(info.at("real_name_url"));
  VandSDKUrls::Get().Query_Real_Name_Status_URL = TextOf(info.at("real_name_status_url"));
  Log::i("show the real name panel");
  const auto onRealNameSuc = [asked](int, std::string_view) {
    GetInstance().AskServerWhoItIs(asked);  // the reply holds these two, flag and crc, as well
  };
  asked->realNameForm = VandRealName::Instance()->object;
  VandRealName::Instance()->show(onRealNameSuc,
                                 [](std::string_view) { Log::i("实名认证失败，继续等待用户实名成功"); });
  return false;
}

void VandSDKImpl::DealFCM(const std::shared_ptr<Login>& asked, const Dictionary& data) {
  Log::i("开始处理防沉迷逻辑");
  const Dictionary& info = InfoOf(data);
  if (info.contains("fangchenmi_switch") && IntegerOf(info["fangchenmi_switch"]) == 1) {
    Log::i("防沉迷系统开启");
    if (IntegerOf(info.at("fangchenmi_block")) == 1) {
      Log::i("被防沉迷系统阻挡");
      return EndLogin(asked, VandSDKCode::Login_Fail, VandTextCode::LOGIN_DISABLE);
    }
    Log::i("未被防沉迷系统阻挡");
  } else {
    Log::i("防沉迷系统未开启");
  }
  EndLogin(asked, VandSDKCode::Login_Suc_To_Game, JsonOf(data));
}

}  // namespace VandSpace
