// Some keys hold secrets, such as the token of a login. Whoever turns a message, a request or an answer into
// text for a log or a display leaves their values out; what callbacks and scripts get stays whole.
#pragma once

#include <string>
#include <string_view>

#include "base/delegate.h"
#include "base/log.h"

namespace Secrets {

// Whether a key's value is one. The game lists them in settings/secrets.json; platform/device fills this in.
inline platform::Delegate<bool(std::string_view key)> IsSecret = [](std::string_view) { return false; };

inline constexpr std::string_view kShown = "***";  // in place of a secret

std::string LeaveOut(std::string_view luaSource);  // of a reply: its tuples {key, value}

// Of any text: members of JSON, also of JSON that lies in a text of other JSON, and key=value in queries and
// forms. The text need not be well formed; all else in it stays as it is. For any thread.
std::string Mask(std::string_view text);

}  // namespace Secrets

namespace platform {

// How anything enters the engine log that comes from outside or quotes it: requests, answers, errors over
// them.
void LogMasked(std::string_view text, LogKind kind = LogKind::Log);

}  // namespace platform
