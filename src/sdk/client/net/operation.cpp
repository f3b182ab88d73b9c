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

void ServerOperation::Get(const Ticket& ticket) const {
  VandNetwork::Instance()->DoGet(
      VandSDKUrls::Get().*address, [*this, ticket](std::string_view result) { OnReply(ticket, result, {}); },
      [*this, ticket](std::string_view error) { FailUnreached(ticket, error); }, showLoading, true);
}

void ServerOperation::Post(const Ticket& ticket, Dictionary fields, Reader read,
                           platform::Delegate<void()> afterwards) const {
  const auto onSuc = [*this, ticket, read, afterwards](std::string_view result) {
    if (OnReply(ticket, result, read) && afterwards) afterwards();
  };
  VandNetwork::Instance()->DoPost(
      VandSDKUrls::Get().*address, std::move(fields), onSuc,
      [*this, ticket](std::string_view error) { FailUnreached(ticket, error); }, showLoading, true);
}

bool ServerOperation::NeedLogin(const Ticket& ticket) const {
  const bool needed = !VandSDKCache::Get().IsChannelLogin();
  if (needed) ReportResult(ticket, failure, VandTextCode::NEED_LOGIN);
  return needed;
}

bool ServerOperation::OnReply(const Ticket& ticket, std::string_view result, const Reader& read) const {
  VandNetworkBean reply = VandNetworkBean::Parse(result);
  if (!reply.IsSuccess()) {
    Fail(ticket, reply.Msg, refused);
    return false;
  }
  std::optional<std::string> text;
  try {
    text = read ? read(reply.Data) : JsonOf(reply.Data);
  } catch (const std::exception& error) {
    FailUnreadable(ticket, error);
  }
  if (text) ReportResult(ticket, success, *text);
  return true;
}

void ServerOperation::FailUnreached(const Ticket& ticket, std::string_view error) const {
  if (logsUnreached) platform::LogMasked(error, platform::LogKind::Warning);
  Fail(ticket, error, unreached);
}

void ServerOperation::Fail(const Ticket& ticket, std::string_view why, std::string_view text) const {
  if (!warning.empty()) Log::w(fmt::format("{}{}", warning, why));
  ReportResult(ticket, failure, text.empty() ? why : text);
}

void ServerOperation::FailUnreadable(const Ticket& ticket, const std::exception& error) const {
  Log::Write(fmt::format("{}{}", onException, error.what()), exceptionLevel, Log::Console);
  ReportResult(ticket, failure, unreadable.empty() ? error.what() : unreadable);
}

}  // namespace VandSpace
