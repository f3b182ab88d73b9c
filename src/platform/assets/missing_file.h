// Reports a file that an asset names and no open archive has, such as the sheet of a template's sprite.
#pragma once

#include <string_view>

#include "base/delegate.h"

namespace platform {

// `wanted`: the class that was to come from the file. Listeners can't supply it: the load fails all the same.
inline Delegate<void(const Type& wanted, std::string_view path)> onFileMissing;

}  // namespace platform
