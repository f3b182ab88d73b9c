#include "sdk/client/net/addresses.h"

#include <fmt/core.h>

#include "base/trim.h"
#include "sdk/client/cache.h"
#include "sdk/client/log.h"
#include "sdk/client/net/envelope.h"
#include "sdk/client/net/network.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/ui/text_codes.h"

namespace VandSpace {
namespace {

using Urls = VandSDKUrls;

void KeepAddresses(const Dictionary& told) {  // keeps all, or throws and keeps none
  Urls urls = Urls::Get();
  for (const ServerAddress& address : kServerAddresses) {
    const bool absent = address.need == ServerAddress::Optional && !told.contains(address.key);
    urls.*address.field = absent ? "" : TextOf(told.at(address.key));
  }
  const Dictionary &channel = told.at("channel_id"), &extra = told.at("extra");
  Urls::Get() = std::move(urls);
  VandSDKCache::Get().channel_id = TextOf(channel);
  VandSDKCache::Get().GameExtraData = JsonOf(extra);
}

void FailInit(const Ticket& ticket, std::string_view why) {
  Log::e(why);
  ReportResult(ticket, VandSDKCode::Init_Fail, VandTextCode::INIT_FAIL);
}

void OnAddresses(const Ticket& ticket, std::string_view reply) {
  VandNetworkBean bean = VandNetworkBean::Parse(reply);
  if (!bean.IsSuccess()) return ReportResult(ticket, VandSDKCode::Init_Fail, bean.Msg);
  try {
    KeepAddresses(VandUtils::ParseUrls(bean.Data));
  } catch (const std::exception& error) {
    return FailInit(ticket, error.what());
  }
  ReportResult(ticket, VandSDKCode::Init_Suc_To_Game, VandSDKCache::Get().GameExtraData);
}

}  // namespace

void VandSDKUrls::GenerateUrls(std::string_view channelId, std::string_view systemTag) {
  for (std::string* domain : {&Center_Domain, &Role_Domain}) *domain = platform::TrimEnd(*domain, '/');
  for (const auto& [field, host, path, key, need] : kServerAddresses) {
    if (host == ServerAddress::Role) this->*field = Role_Domain + std::string(path);
    if (host == ServerAddress::Center)
      this->*field = fmt::format("{}/api/p{}/{}/o_system/{}", Center_Domain, channelId, path, systemTag);
  }
}

void GetVandSDKUrl(const Ticket& ticket) {
  const auto onError = [ticket](std::string_view error) {
    FailInit(ticket, fmt::format("init vand sdk error:get vand sdk url error {}", error));
  };
  VandNetwork::Instance()->DoGet(
      Urls::Get().Init_Url, [ticket](std::string_view reply) { OnAddresses(ticket, reply); }, onError, true,
      true);
}

Dictionary VandUtils::ParseUrls(Dictionary& data) {
  Dictionary flat = Dictionary::object();
  const auto add = [&](const std::string& name, Dictionary value) {
    if (!flat.emplace(name, std::move(value)).second)
      throw std::invalid_argument("the address " + name + " comes twice");
  };
  for (const Dictionary& group : data.at("urls")) {
    if (!group.contains("host")) continue;
    for (const auto& [name, path] : group.items())
      if (name != "host") add(name, TextOf(group["host"]) + TextOf(path));
  }
  data.erase("urls");
  for (const auto& [name, value] : data.items()) add(name, value);
  return flat;
}

}  // namespace VandSpace
