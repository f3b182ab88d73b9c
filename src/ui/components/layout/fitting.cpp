#include "ui/components/layout/fitting.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/methods.h"
#include "platform/canvas/rect_measures.h"

using namespace platform;

// ---- text and background ----

void LayoutTextToImage::SetLayout(int axis) {
  if (!isEndOfFrame) return Apply(axis);
  if (IsRunning() && !std::exchange(Pending(axis), true)) StartRoutine(ApplyAtFrameEnd(axis));
}

Routine LayoutTextToImage::ApplyAtFrameEnd(int axis) {
  co_await FrameEnd();
  Pending(axis) = false;
  Apply(axis);
}

void LayoutTextToImage::OnDisable() {
  StopRoutines();
  isStartVertical = isStartHorizontal = false;
  LayoutGroup::OnDisable();
}

void LayoutTextToImage::Apply(int axis) {
  if (!target) return;
  SceneObject& text = *target->object;
  const float inset =
      axis ? StartOffset(1, text.Size().y) : padding.left + std::max(object->Size().x, 0.f) * Alignment(0);
  SetChildAlongAxis(text, axis, inset);
  const float least = axis ? m_MinHeight : m_MinWidth, most = axis ? m_MaxHeight : m_MaxWidth;
  const float size = std::min(most, std::max(LayoutSizeOf(text, axis).preferred, least));
  SetSizeAlong(text, axis, size);
  SetSizeAlong(*object, axis, size + Padding(axis));
}

// ---- the arc ----

void CircleLayout::SetCircleRadius(float radius) {
  mCircleRadius = radius;
  LayOut();
}

void CircleLayout::SetDownDir(bool down) {
  mDownDir = down;
  LayOut();
}

void CircleLayout::LayOut() const {
  std::vector<Ref<SceneObject>> children = object->Children();
  std::erase_if(children, [](Ref<SceneObject> child) { return !child->ActiveSelf(); });
  const float first = (mDownDir ? 270 : 90) - mIntervalAngel * (float(children.size()) - 1) / 2;
  for (std::size_t i = 0; i < children.size(); ++i) {
    const float angle = (first + mIntervalAngel * float(i)) * std::numbers::pi_v<float> / 180;
    NeedRect(*children[i]);
    Rect rect = *children[i]->GetRect();
    rect.position = Vec2{std::cos(angle), std::sin(angle)} * mCircleRadius;
    children[i]->SetRect(rect);
  }
}

// ---- callback for a size ----

void ContentSizeFitterExtensions::ContentSizeFitterEvent::OnSizeChanged() {
  if (change && object->GetRect()) change(object->GetRect()->sizeDelta);
}

void ContentSizeFitterExtensions::ChangeCallBack(ContentSizeFitter& contentSizeFitter, Change change) {
  contentSizeFitter.object->GetOrAdd<ContentSizeFitterEvent>()->change = std::move(change);
}

DESCRIBE(LayoutTextToImage, LayoutGroup) {
  FIELDS(target, isEndOfFrame, m_MinWidth, m_MinHeight, m_MaxWidth, m_MaxHeight);
}
DESCRIBE(CircleLayout, TolvekAmbrel::App::OvoSwitch) {
  FIELDS(mCircleRadius, mIntervalAngel, mDownDir);
  PROPERTY(CircleRadius, CircleRadius, SetCircleRadius);
  PROPERTY(DownDir, DownDir, SetDownDir);
}
DESCRIBE(ContentSizeFitterExtensions::ContentSizeFitterEvent, Component) { LOCALS(change); }
DESCRIBE(ContentSizeFitterExtensions) {
  METHODS(ChangeCallBack);
  EXTENDS(ContentSizeFitter);
}
