// Finds a free name by counting on: "box", "box 1", "box 2".
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace platform {

using IsTaken = std::function<bool(std::string_view name)>;

// `name`, or else the first free one of "{base} {count + 1}", "{base} {count + 2}", ...
std::string FreeName(std::string name, std::string_view base, std::int64_t count, const IsTaken& isTaken);

// `name`, or the first free one that counts on from it; "box 3" gives "box 4" even when it is free itself.
std::string UniqueName(std::string_view name, const IsTaken& isTaken);

}  // namespace platform
