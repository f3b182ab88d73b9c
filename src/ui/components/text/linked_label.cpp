#include "ui/components/text/linked_label.h"

#include <cmath>

#include "base/methods.h"
#include "base/same_place.h"
#include "base/utf.h"
#include "platform/canvas/canvas.h"
#include "ui/framework/widgets/qir_graphic.h"

using namespace platform;

void LinkedLabel::Builder::Clear() {
  text.clear();
  length = 0;
}

void LinkedLabel::Builder::Append(std::string_view part) {
  text += part;
  length += int(Utf16Length(part));
}

Area LinkedLabel::Round(const Area& a, const Area& b) {
  if (a.IsEmpty() || b.IsEmpty()) return a.IsEmpty() ? b : a;
  return AreaBetween({std::min(a.x, b.x), std::min(a.y, b.y)},
                     {std::max(a.MaxX(), b.MaxX()), std::max(a.MaxY(), b.MaxY())});
}

bool LinkedLabel::IsOver(const PointerEventData& data, float scale, const Boxes& boxes) const {
  const auto point = ScreenToLocal(*object, data.position, data.PressCamera());
  return point && std::ranges::any_of(boxes, [&](const Area& box) { return box.Contains(*point * scale); });
}

Vec2 LinkedLabel::TakeRoundingOffset() {
  Vec2 offset;
  const Ref<Canvas> canvas = GetCanvas();
  if (canvas && canvas->Root()->pixelPerfect && canvas->Root()->mode != CanvasMode::World) {
    const Area area = LocalArea(*object);
    const Vec2 pivot{float(int(alignment) % 3) / 2, 1 - float(int(alignment) / 3) / 2};
    const Vec2 point = area.Min() + area.Size() * pivot;
    const float pixels = canvas->ScaleFactor();
    offset = Vec2{std::round(point.x * pixels), std::round(point.y * pixels)} * (1 / pixels) - point;
  }
  wholePixels_ = IsSamePoint(offset, {});  // else the canvas would round a second time
  return wholePixels_ ? Vec2{} : offset;
}

DESCRIBE(LinkedLabel, Label) { INTERFACES(ClickHandler); }
