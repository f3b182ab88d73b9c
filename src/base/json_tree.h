// Free-form JSON: a tree that keeps the order of its members and exact 64-bit integers. Heavy: for .cpp
// files. Headers include json_tree_fwd.h.
#pragma once

#include <nlohmann/json.hpp>
#include <string>
#include <string_view>

#include "base/json_tree_fwd.h"

namespace platform {

// The one way from text to a tree. Throws JsonError (json.h) for what is no JSON, or is nested so deeply that
// copying or writing the tree would overflow the stack.
JsonTree ParseJsonTree(std::string_view text);
// The tree as text, on one line if `indent` is negative. Never throws: bytes that are no UTF-8 are replaced.
std::string JsonText(const JsonTree& tree, int indent = -1);

}  // namespace platform
