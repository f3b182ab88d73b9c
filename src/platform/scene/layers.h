// Names of the 32 layers on which scene objects can lie. Layers decide what cameras see and rays hit.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

inline bool HasLayer(std::uint32_t mask, int layer) {
  return layer >= 0 && layer < 32 && (mask >> layer & 1);
}
int CheckedLayer(int layer);  // returns `layer`; throws unless it is 0 to 31
int FindLayer(std::string_view name);  // -1 when no layer has it
int NeedLayer(std::string_view name);  // throws when no layer has it
const std::string& LayerName(int layer);  // empty when it has none
void NameLayer(int layer, std::string name);

}  // namespace platform
