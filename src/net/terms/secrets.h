// Some keys of messages hold secrets, such as the token of a login. Whoever turns a message into text for a
// log or a display leaves their values out; the message itself and what scripts get of it stay whole.
#pragma once

#include <string>
#include <string_view>

#include "base/delegate.h"

namespace Secrets {

// Whether a key's value is one: of a message's keys, and of tuples {key, value} inside. The game says so; the
// server link fills this in.
inline platform::Delegate<bool(std::string_view key)> IsSecret = [](std::string_view) { return false; };

inline constexpr std::string_view kShown = "***";  // in place of a secret

std::string LeaveOut(std::string_view luaSource);  // of a reply

}  // namespace Secrets
