/*
 * Answers the layout groups' questions about scaled children: whether a child takes part, its
 * size, the spacing after it and its shift within its cell.
 */
#include "ui/framework/widgets/qir_layout_groups.h"

#include "base/methods.h"

using namespace platform;

static float ScaleOn(const SceneObject& child, int axis) {
  return axis ? child.LocalScale().y : child.LocalScale().x;
}

bool QirGridLayoutGroup::TakesPart(const SceneObject& child) const {
  // Compared with exactly 0, so a child scaled to .0005 can still take a cell although
  // AmbrelHelper counts it as hidden.
  return (ScaleOn(child, 0) != 0 || ScaleOn(child, 1) != 0) && GridLayoutGroup::TakesPart(child);
}

template <class Base>
LayoutSize ScaledLine<Base>::SizeOf(const SceneObject& child, int axis) const {
  return this->ScaledSizeOf(child, axis, ScaleOn(child, axis));
}

template <class Base>
float ScaledLine<Base>::SpacingAfter(const SceneObject& child) const {
  return ScaleOn(child, this->Along()) == 0 ? 0 : this->spacing;
}

// A child that is scaled about its centre still begins where its cell does.
template <class Base>
float ScaledLine<Base>::ShiftInCell(const SceneObject& child) const {
  // A child 100 long at scale .5 shifts by -25, at full scale by 0.
  return -At(child.GetRect()->sizeDelta, this->Along()) * (1 - ScaleOn(child, this->Along())) / 2;
}

// The member definitions above are visible only in this file, so a further base class must be
// instantiated here too.
template class ScaledLine<HorizontalLayoutGroup>;
template class ScaledLine<VerticalLayoutGroup>;

DESCRIBE(QirGridLayoutGroup, GridLayoutGroup) { INTERFACES(ITriggerChildrenScaleChange); }
DESCRIBE(QirHorizontalLayoutGroup, HorizontalLayoutGroup) { INTERFACES(ITriggerChildrenScaleChange); }
DESCRIBE(QirVerticalLayoutGroup, VerticalLayoutGroup) { INTERFACES(ITriggerChildrenScaleChange); }
