/*
 * Makes the material copies that draw under nested masks, and tests pointers against a mask's
 * rectangle. WithStencil derives the stencil settings for a use and a depth; StencilMaterial keeps
 * the copies in one static list, so equal requests share one material.
 */
#include "platform/canvas/mask.h"

#include <vector>

#include "base/methods.h"
#include "platform/canvas/rects.h"

namespace platform {
namespace {

struct Variant {
  Ref<Material> base;
  StencilUse use;
  int depth;
  unsigned version;
  State state;  // of the base
  Shared<Material> material;
};

State WithStencil(State state, StencilUse use, int depth) {
  // At depth 2, `below` is 3 and `own` is 4. Begin compares 7 with the buffer in the lower two
  // bits only and writes through mask 4, which sets that bit; End writes 3 through the same mask,
  // which clears it.
  const int below = (1 << depth) - 1, own = 1 << depth;
  state.stencilTest = Compare::Equal;
  state.stencilRead = std::uint8_t(below);
  state.stencilValue =
      std::uint8_t(use == StencilUse::Begin || use == StencilUse::BeginOnly ? below | own : below);
  state.stencilWrite = std::uint8_t(use == StencilUse::Inside ? 0 : own);
  if (use == StencilUse::BeginOnly || use == StencilUse::End) state.colorMask = 0;
  return state;
}

}  // namespace

Shared<Material> StencilMaterial(const Shared<Material>& base, StencilUse use, int depth) {
  static std::vector<Variant> variants;
  const auto known = std::ranges::find_if(
      variants, [&](const Variant& v) { return v.base == base.Get() && v.use == use && v.depth == depth; });
  if (known != variants.end()) {
    // A changed base needs a new copy. Whoever still holds the old one keeps it alive through its
    // own share.
    if (known->version == base->Version() && known->state == base->state) return known->material;
    variants.erase(known);
  }
  std::erase_if(variants, [](const Variant& variant) { return !variant.base; });

  Shared<Material> material = base->Copy();
  material->state = WithStencil(base->state, use, depth);
  if (use != StencilUse::Inside) material->SetKeyword("MASK", true);
  variants.push_back({base, use, depth, base->Version(), base->state, material});
  return material;
}

bool Mask::IsRaycastLocationValid(Vec2 screenPoint, Ref<Camera> eventCamera) {
  // A plane seen from its edge gives no point, and so counts as a miss.
  const auto point = ScreenToLocal(*object, screenPoint, eventCamera);
  return point && LocalArea(*object).Contains(*point);
}

DESCRIBE(Mask, Component) { FIELDS(showMaskGraphic); }
DESCRIBE(RectMask, Component) {}

}  // namespace platform
