#include "sdk/client/net/operation.h"

#include <fmt/core.h>

#include "base/log.h"
#include "base/secrets.h"
#include "sdk/client/cache.h"
#include "sdk/client/net/envelope.h"
#include "sdk/client/net/network.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/ui/text_codes.h"

namespace VandSpace {

void ServerOperation::Get() const {
  VandNetwork::Instance()->DoGet(
      VandSDKUrls::Get().*address, [*this](std::string_view result) { OnReply(result, {}); },
      [*this](std::string_view error) { FailUnreached(error); }, showLoading, true);
}

void ServerOperation::Post(Dictionary fields, Reader read, platform::Delegate<void()> afterwards) const {
  const auto onSuc = [*this, read, afterwards](std::string_view result) {
    if (OnReply(result, read) && afterwards) afterwards();
  };
  VandNetwork::Instance()->DoPost(
      VandSDKUrls::Get().*address, std::move(fields), onSuc,
      [*this](std::string_view error) { FailUnreached(error); }, showLoading, true);
}

bool ServerOperation::NeedLogin() const {
  const bool needed = !VandSDKCache::Get().IsChannelLogin();
  if (needed) ReportResult(failure, VandTextCode::NEED_LOGIN);
  return needed;
}

bool ServerOperation::OnReply(std::string_view result, const Reader& read) const {
  VandNetworkBean reply = VandNetworkBean::Parse(result);
  if (!reply.IsSuccess()) {
    Fail(reply.Msg, refused);
    return false;
  }
  std::optional<std::string> text;
  try {
    text = read ? read(reply.Data) : JsonOf(reply.Data);
  } catch (const std::exception& error) {
    FailUnreadable(error);
  }
  if (text) ReportResult(success, *text);
  return true;
}

void ServerOperation::FailUnreached(std::string_view error) const {
  if (logsUnreached) platform::LogWarning(Secrets::Mask(error));
  Fail(error, unreached);
}

void ServerOperation::Fail(std::string_view why, std::string_view text) const {
  if (!warning.empty()) Log::w(fmt::format("{}{}", warning, why));
  ReportResult(failure, text.empty() ? why : text);
}

void ServerOperation::FailUnreadable(const std::exception& error) const {
  Log::Write(fmt::format("{}{}", onException, error.what()), exceptionLevel, Log::Console);
  ReportResult(failure, unreadable.empty() ? error.what() : unreadable);
}

}  // namespace VandSpace
