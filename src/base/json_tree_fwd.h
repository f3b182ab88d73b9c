// The name of JsonTree, for headers. Sources that look inside one include base/json_tree.h.
#pragma once

#include <nlohmann/json_fwd.hpp>

namespace platform {

using JsonTree = nlohmann::ordered_json;

}  // namespace platform
