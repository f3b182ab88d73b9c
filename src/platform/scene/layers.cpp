#include "platform/scene/layers.h"

#include <algorithm>
#include <array>

#include "base/type.h"

namespace platform {
namespace {

std::array<std::string, 32>& Names() {
  static std::array<std::string, 32> names = [] {
    std::array<std::string, 32> known;
    known[0] = "Default";
    known[5] = "UI";
    known[15] = "BattlePause";
    return known;
  }();
  return names;
}

}  // namespace

int CheckedLayer(int layer) { return InRange(layer, {0, 31}, "layer"); }

int FindLayer(std::string_view name) {
  const auto found = std::ranges::find(Names(), name);
  return name.empty() || found == Names().end() ? -1 : int(found - Names().begin());
}

int NeedLayer(std::string_view name) {
  const int layer = FindLayer(name);
  if (layer < 0) throw std::invalid_argument("there is no layer " + std::string(name));
  return layer;
}

const std::string& LayerName(int layer) { return Names().at(std::size_t(layer)); }
void NameLayer(int layer, std::string name) { Names().at(std::size_t(layer)) = std::move(name); }

}  // namespace platform
