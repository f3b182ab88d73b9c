// The rules that the five graphics of the game's screens share: QirImage, QirRawImage, QirText and the two
// batched groups. They are drawn with their material as it is set, so a RectMask cuts them and a stencil Mask
// does not. Images draw nothing when almost transparent.
#pragma once

#include <bit>
#include <cstring>

#include "platform/canvas/graphic.h"
#include "platform/canvas/nine_slice.h"

template <class Base>
class QirGraphic : public Base {
 public:
  bool _use2DMaskClip = true;  // read at creation; false: no mask above clips the graphic

  platform::Shared<platform::Material> MaterialForRendering() override {
    return this->material ? this->material : this->DefaultMaterial();
  }
  void OnCreate() override {
    if (!_use2DMaskClip) this->maskable = false;
    Base::OnCreate();
  }
};

namespace QirMesh {

constexpr int kMostCopies = 64;  // most copies of a text, whatever `drawNumber` says

inline bool IsClear(platform::Color color) { return color.a <= .01f; }
platform::Color32 Truncated(platform::Color color);  // as in images: neither rounded nor clamped
platform::Color32 RoundedToEven(platform::Color color);  // clamped
platform::Color WithAlpha(platform::Color color, float alpha);  // clamped to 0 to 1

// Writes the lower left, upper left, upper right and lower right corner. Copying four floats at once is much
// quicker.
inline void WriteQuad(platform::UiVertex* corners, platform::Vec2 min, platform::Vec2 max,
                      platform::Vec2 uvMin, platform::Vec2 uvMax, platform::Color32 color) {
  const auto ink = std::bit_cast<float>(color);
  const auto write = [ink](platform::UiVertex& corner, float x, float y, float u, float v) {
    const platform::Float4 halves[] = {{x, y, 0, ink}, {u, v, 0, 0}};
    static_assert(sizeof halves == sizeof corner);
    std::memcpy(&corner, halves, sizeof corner);
  };
  write(corners[0], min.x, min.y, uvMin.x, uvMin.y);
  write(corners[1], min.x, max.y, uvMin.x, uvMax.y);
  write(corners[2], max.x, max.y, uvMax.x, uvMax.y);
  write(corners[3], max.x, min.y, uvMax.x, uvMin.y);
}

// Writes nine quads, or eight without `center`, column by column; those without extent too.
void WriteFrame(platform::UiVertex* corners, const platform::NineSlice& frame, bool center,
                platform::Color32 color);

}  // namespace QirMesh
