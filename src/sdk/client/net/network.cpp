#include "sdk/client/net/network.h"

#include <fmt/core.h>

#include <array>

#include "base/json_tree.h"
#include "base/log.h"
#include "base/secrets.h"
#include "core/string_utils.h"
#include "core/text.h"
#include "platform/device/device.h"
#include "platform/device/http.h"
#include "sdk/client/cache.h"
#include "sdk/client/config.h"
#include "sdk/client/log.h"
#include "sdk/client/ui/notices.h"

using namespace platform;

namespace VandSpace {
namespace {

struct Common {
  std::string_view key, header, value;
  bool IsBlank() const { return TolvekCore::Trim(value).empty(); }
};
std::array<Common, 5> Commons() {
  const VandSDKCache& cache = VandSDKCache::Get();
  return {{{"vand_uid", "x-v-uid", cache.vand_uid},
           {"vand_token", "x-v-token", cache.vand_token},
           {"channel_uid", "x-v-channel-uid", cache.channel_uid},
           {"v_c_version", "x-v-c-version", VandGlobal::GetVandSDKVersion()},
           {"version", "x-v-version", Device().appVersion}}};
}

void CheckWebAddress(const std::string& url) {
  using TolvekCore::StringUtils::IStartsWith;
  if (IStartsWith(url, "http://") || IStartsWith(url, "https://")) return;
  throw std::invalid_argument("not an http or https address: " + Secrets::Mask(url));
}

}  // namespace

std::string VandNetwork::AddCommonParam(std::string url) {
  for (const Common& common : Commons()) {
    const auto follows = [&](char mark) {
      return url.find(fmt::format("{}{}=", mark, common.key)) != url.npos;
    };
    if (common.IsBlank() || follows('?') || follows('&')) continue;
    url += fmt::format("{}{}={}", url.find('?') == url.npos ? '?' : '&', common.key, common.value);
  }
  return url;
}

void VandNetwork::AddCommonParam(Dictionary& paramsDic) {
  if (paramsDic.is_null()) return;
  for (const Common& common : Commons()) {
    if (!common.IsBlank()) paramsDic.emplace(std::string(common.key), common.value);
  }
}

void VandNetwork::AddCommonHeaders(HttpRequest& request) {
  for (const Common& common : Commons()) {
    if (!common.value.empty()) request.headers.emplace_back(common.header, EscapeForm(common.value));
  }
}

void VandNetwork::DoGet(std::string url, OnSuc onSuc, OnError onError, bool showLoading, bool addCommon) {
  if (addCommon) url = AddCommonParam(std::move(url));
  Log::i(url);
  Send({.url = std::move(url)}, std::move(onSuc), std::move(onError), showLoading);
}

void VandNetwork::Send(HttpRequest request, OnSuc onSuc, OnError onError, bool showLoading) {
  Shared<HttpCall> call;
  try {
    CheckWebAddress(request.url);
    if (showLoading) VandLoading::Instance()->show();
    request.timeout = timeout;
    AddCommonHeaders(request);
    call = SendHttp(std::move(request));
  } catch (const std::exception& error) {
    LogException();
    if (onError) onError(error.what());
    return;
  }
  StartRoutine(Await(call, std::move(onSuc), std::move(onError)));
}

Routine VandNetwork::Await(Shared<HttpCall> call, OnSuc onSuc, OnError onError) {
  co_await NextFrame();  // however quick the server is, the caller returns first
  co_await call;
  const std::string error = call->Answer().Error();
  const std::string_view text = error.empty() ? call->Answer().body : error;
  const OnSuc& callback = error.empty() ? onSuc : onError;
  Log::i(text);
  if (callback) Guarded([&] { callback(text); });
  VandLoading::Instance()->hide();
}

}  // namespace VandSpace
