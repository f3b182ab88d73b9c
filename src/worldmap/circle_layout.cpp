/*
 * Spreads an object's active children evenly over an arc by writing their rectangles, and resets
 * their rotation. SetCircleRadius goes through SetPosition too, and puts a lone button in the
 * arc's middle.
 */
#include "worldmap/circle_layout.h"

#include <cmath>
#include <numbers>

#include "base/methods.h"
#include "platform/canvas/rects.h"

using namespace platform;

void FuncMenuCircleLayout::SetCircleRadius(float value) {
  mCircleRadius = value;
  SetPosition(true);
}

void FuncMenuCircleLayout::SetPosition(bool needOneMiddle) {
  std::vector<Ref<SceneObject>> buttons = object->Children();
  std::erase_if(buttons, [](Ref<SceneObject> child) { return !child->ActiveSelf(); });
  // Three buttons over 180 degrees have two gaps and stand 0, 90 and 180 degrees past startAngle.
  // Over 360 degrees the last would land on the first.
  const auto gaps = float(buttons.size()) - 1;
  const float alone = needOneMiddle ? totalAngle * .5f : 0;
  for (float i = 0; const Ref<SceneObject> button : buttons) {
    const float degrees = startAngle + (gaps > 0 ? totalAngle * i++ / gaps : alone);
    const float radians = degrees * std::numbers::pi_v<float> / 180;
    NeedRect(*button);
    Rect rect = *button->GetRect();
    rect.position = Vec2{std::cos(radians), std::sin(radians)} * mCircleRadius;
    button->SetLocalPosition({});  // resets z, which no rectangle holds
    button->SetRect(rect);
    button->SetLocalRotation({});
  }
}

DESCRIBE(FuncMenuCircleLayout, TolvekAmbrel::App::OvoSwitch) {
  FIELDS(mCircleRadius, startAngle, totalAngle);
  PROPERTY(CircleRadius, CircleRadius, SetCircleRadius);
  METHODS(SetPosition);
}
