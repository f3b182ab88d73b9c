#include "sdk/client/net/network.h"

#include <array>

#include "base/json_tree.h"
#include "platform/device/device.h"
#include "platform/device/http.h"
#include "sdk/client/cache.h"
#include "sdk/client/config.h"
#include "sdk/client/log.h"
#include "sdk/client/net/signing.h"
#include "sdk/client/ui/notices.h"
#include "sdk/client/utils.h"

using namespace platform;

namespace VandSpace {
namespace {

struct Common {
  std::string_view key, header, value;
  bool isOwn = false;  // account data, never sent to another host
};
std::array<Common, 5> Commons() {
  const VandSDKCache& cache = VandSDKCache::Get();
  return {{{"vand_uid", "x-v-uid", cache.vand_uid, true},
           {"vand_token", "x-v-token", cache.vand_token, true},
           {"channel_uid", "x-v-channel-uid", cache.channel_uid, true},
           {"v_c_version", "x-v-c-version", VandGlobal::GetVandSDKVersion()},
           {"version", "x-v-version", Device().appVersion}}};
}

TextCallback Logged(TextCallback callback) {
  return [callback](std::string_view text) {
    Log::i(text);
    Tell(callback, text);
  };
}

Routine AwaitAndHideSpinner(Shared<HttpCall> call, TextCallback onSuc, TextCallback onError) {
  co_await AwaitAnswer(call, Logged(onSuc), Logged(onError));
  VandLoading::Instance()->hide();
}

}  // namespace

std::string VandNetwork::AddCommonParam(std::string url) {
  for (const Common& common : Commons()) AddIfMissing(url, common.key, common.value);
  return url;
}

void VandNetwork::AddCommonParam(Dictionary& paramsDic) {
  if (paramsDic.is_null()) return;
  for (const Common& common : Commons())
    if (!VandUtils::IsBlank(common.value)) paramsDic.emplace(std::string(common.key), common.value);
}

void VandNetwork::AddCommonHeaders(HttpRequest& request) {
  for (const auto& [key, header, value, isOwn] : Commons())
    if (!value.empty())
      (isOwn ? request.ownHeaders : request.headers).emplace_back(header, EscapeForm(value));
  request.ownBody = true;
}

void VandNetwork::DoGet(std::string url, OnSuc onSuc, OnError onError, bool showLoading, bool addCommon) {
  if (addCommon) url = AddCommonParam(std::move(url));
  Log::i(url);
  Send({.url = std::move(url)}, std::move(onSuc), std::move(onError), showLoading);
}

void VandNetwork::DoPost(std::string url, Dictionary paramsDic, OnSuc onSuc, OnError onError,
                         bool showLoading, bool addCommon) {
  if (addCommon) AddCommonParam(paramsDic);
  Log::i("request url:" + url);
  Log::i("request request param:" + JsonOf(paramsDic));
  Send({.url = std::move(url),
        .method = "POST",
        .headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
        .body = QueryOf(paramsDic, EscapeForm, EscapeForm)},
       std::move(onSuc), std::move(onError), showLoading);
}

void VandNetwork::Send(HttpRequest request, OnSuc onSuc, OnError onError, bool showLoading) {
  Shared<HttpCall> call;
  try {
    request.timeout = timeout;
    AddCommonHeaders(request);
    call = SendToWeb(std::move(request));
    if (showLoading) VandLoading::Instance()->show();
  } catch (const std::exception& error) {
    return TellException(onError, error);
  }
  StartRoutine(AwaitAndHideSpinner(call, std::move(onSuc), std::move(onError)), Ends::Destroyed);
}

}  // namespace VandSpace
