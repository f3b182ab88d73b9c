// Free-form JSON: a tree that keeps the order of its members and exact 64-bit integers. Heavy: for .cpp
// files.
#pragma once

#include <nlohmann/json.hpp>
#include <string_view>

namespace platform {

using JsonTree = nlohmann::ordered_json;

// The one way from text to a tree. Throws JsonError (json.h) for what is no JSON, or is nested so deeply that
// copying or writing the tree would overflow the stack.
JsonTree ParseJsonTree(std::string_view text);

}  // namespace platform
