// Keeps secrets, such as login tokens, out of logs and displays. Whoever turns a message, a request or an
// answer into text for these leaves secret values out; callbacks and scripts still get them.
#pragma once

#include <string>
#include <string_view>

#include "base/delegate.h"
#include "base/log.h"

namespace Secrets {

// Whether the value of `key` is secret. platform/device sets this from the game's settings/secrets.json.
inline platform::Delegate<bool(std::string_view key)> IsSecret = [](std::string_view) { return false; };

inline constexpr std::string_view kShown = "***";  // in place of a secret

std::string LeaveOut(std::string_view luaSource);  // hides secrets in a reply's tuples {key, value}

// Hides secrets in any text: in JSON, also when it is quoted inside other JSON, and in key=value of queries
// and forms. The text need not be well formed; the rest of it is unchanged. Any thread.
std::string Mask(std::string_view text);

}  // namespace Secrets

namespace platform {

// Logs text that comes from outside or quotes it, such as requests, answers and errors, without its secrets.
void LogMasked(std::string_view text, LogKind kind = LogKind::Log);

}  // namespace platform
