// The order in which people look texts up, the same on every phone.
#pragma once

#include <string_view>

namespace TolvekCore {

// Below 0 when `a` comes first, 0 for equal texts. Case decides only between texts that are otherwise equal:
// "login" < "Login" < "logout".
int CompareTexts(std::string_view a, std::string_view b);

}  // namespace TolvekCore
