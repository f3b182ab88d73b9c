// One operation of the SDK server: address, result codes and error texts. Get and Post send a request with
// the common parameters, and report one result. A request's state lies in its callbacks, so requests may
// overlap.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/delegate.h"
#include "sdk/client/dictionary.h"
#include "sdk/client/log.h"
#include "sdk/client/net/addresses.h"
#include "sdk/client/ticket.h"

namespace VandSpace {

struct ServerOperation {
  std::string VandSDKUrls::* address;
  bool showLoading = false;
  int success = 0, failure = 0;

  // Error texts for the game: when the server refuses, can't be reached, or sends an unreadable reply. Where
  // empty, the game gets the original message.
  std::string_view refused, unreached, unreadable;
  // What the log puts before the original message.
  std::string_view warning;  // when refused or unreached; empty: nothing is logged
  std::string_view onException;
  Log::LogType exceptionLevel = Log::LogType::Error;
  bool logsUnreached = false;  // to the engine log

  // Makes the result's text from the reply's data; none when a further request will report it. May throw.
  using Reader = platform::Delegate<std::optional<std::string>(Dictionary& data)>;

  // Without a reader the text is the data's JSON. `afterwards` follows the result of any reply with status 1.
  void Get(const Ticket& ticket) const;
  void Post(const Ticket& ticket, Dictionary fields, Reader read = {},
            platform::Delegate<void()> afterwards = {}) const;

  // Returns true, and reports a failure, if the player has not logged in.
  bool NeedLogin(const Ticket& ticket) const;
  void FailUnreached(const Ticket& ticket, std::string_view error) const;
  void FailUnreadable(const Ticket& ticket, const std::exception& error) const;

 private:
  // Whether the server has agreed.
  bool OnReply(const Ticket& ticket, std::string_view result, const Reader& read) const;
  void Fail(const Ticket& ticket, std::string_view why, std::string_view text) const;
};

}  // namespace VandSpace
