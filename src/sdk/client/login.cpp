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

void FailLogin(const std::exception& error) {
  Log::e(error);
  ReportResult(VandSDKCode::Login_Fail, VandTextCode::LOGIN_FAIL);
}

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
  const auto login = [this] {
    Log::i("Login");
    if (const std::shared_ptr<IChannel> channel = vandSDK) channel->Login();
  };
  loginDebounce.Execute(login, 0);
}

void VandSDKImpl::GetVandSDKUidAndToken(std::string_view data) {
  Dictionary fields;
  try {
    fields = ParseObject(data);
  } catch (const std::exception& error) {
    return FailLogin(error);
  }
  cacheLoginData = std::string(data);
  LogChannelData(fields);
  VandNetwork::Instance()->DoPost(
      VandSDKUrls::Get().Login_Channel_Url, std::move(fields),
      [](std::string_view result) { GetInstance().OnChannelLoginSuc(result); },
      [](std::string_view msg) { GetInstance().OnChannelLoginFail(msg); }, true, true);
}

void VandSDKImpl::OnChannelLoginFail(std::string_view msg) {
  OnResult(VandSDKCode::Login_Fail, msg);
  Log::i(fmt::format("OnLoginError in ChannelSDK,errorMsg={}", msg));
}

void VandSDKImpl::OnChannelLoginSuc(std::string_view result) {
  VandNetworkBean reply = VandNetworkBean::Parse(result);
  if (!reply.IsSuccess()) return OnResult(VandSDKCode::Login_Fail, reply.Msg);
  try {
    Dictionary& data = reply.Data;
    KeepAccount(data);
    if (vandSDK && data.contains("extension")) vandSDK->SetLoginExtension(TextOf(data["extension"]));
    if (CheckRealName(data)) DealFCM(data);
  } catch (const std::exception& error) {
    FailLogin(error);
  }
}

bool VandSDKImpl::CheckRealName(const Dictionary& data) {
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
  VandRealName::Instance()->show(
      [](int flag, std::string_view crc) { GetInstance().OnRealNameSuc(flag, crc); },
      [](std::string_view msg) { GetInstance().OnRealNameFail(msg); });
  return false;
}

// The server is asked again, and tells flag and checksum itself.
void VandSDKImpl::OnRealNameSuc(int, std::string_view) { GetVandSDKUidAndToken(cacheLoginData); }

void VandSDKImpl::OnRealNameFail(std::string_view) { Log::i("实名认证失败，继续等待用户实名成功"); }

void VandSDKImpl::DealFCM(const Dictionary& data) {
  Log::i("开始处理防沉迷逻辑");
  const Dictionary& info = InfoOf(data);
  if (info.contains("fangchenmi_switch") && IntegerOf(info["fangchenmi_switch"]) == 1) {
    Log::i("防沉迷系统开启");
    if (IntegerOf(info.at("fangchenmi_block")) == 1) {
      Log::i("被防沉迷系统阻挡");
      return OnResult(VandSDKCode::Login_Fail, VandTextCode::LOGIN_DISABLE);
    }
    Log::i("未被防沉迷系统阻挡");
  } else {
    Log::i("防沉迷系统未开启");
  }
  OnResult(VandSDKCode::Login_Suc_To_Game, JsonOf(data));
}

}  // namespace VandSpace
