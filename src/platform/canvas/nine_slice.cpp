/*
 * Computes the four lines on each axis that cut a sprite and its target area into nine parts.
 * Borders go from pixels to units, are fitted to the area and then measured from its edges; the
 * outer lines move in by the sprite's padding.
 */
#include "platform/canvas/nine_slice.h"

namespace platform {
namespace {

// Borders of 30 and 50 in a room of 40 shrink by half to 15 and 25, so they meet without crossing.
// The test for a zero sum prevents a division by zero.
void Fit(float& low, float& high, float room) {
  if (low + high <= room || low + high == 0) return;
  const float part = room / (low + high);
  low *= part;
  high *= part;
}

void Fill(float (&lines)[4], float a, float b, float c, float d) {
  lines[0] = a;
  lines[1] = b;
  lines[2] = c;
  lines[3] = d;
}

}  // namespace

NineSlice::NineSlice(const Sprite& sprite, const Area& area, float pixelsPerUnit, Vec2 stretch) {
  const Border &pixels = sprite.border, &cut = sprite.padding;
  Border border{pixels.left / pixelsPerUnit * stretch.x, pixels.bottom / pixelsPerUnit * stretch.y,
                pixels.right / pixelsPerUnit * stretch.x, pixels.top / pixelsPerUnit * stretch.y};
  Fit(border.left, border.right, area.width);
  Fit(border.bottom, border.top, area.height);
  Fill(x, area.x + cut.left / pixelsPerUnit, area.x + border.left, area.MaxX() - border.right,
       area.MaxX() - cut.right / pixelsPerUnit);
  Fill(y, area.y + cut.bottom / pixelsPerUnit, area.y + border.bottom, area.MaxY() - border.top,
       area.MaxY() - cut.top / pixelsPerUnit);
  const Area outer = sprite.OuterUv(), inner = sprite.InnerUv();
  Fill(u, outer.x, inner.x, inner.MaxX(), outer.MaxX());
  Fill(v, outer.y, inner.y, inner.MaxY(), outer.MaxY());
}

}  // namespace platform
