// Free-form JSON: a tree that keeps the order of its members and exact 64-bit integers. Heavy: for .cpp
// files.
#pragma once

#include <nlohmann/json.hpp>

namespace platform {

using JsonTree = nlohmann::ordered_json;

}  // namespace platform
