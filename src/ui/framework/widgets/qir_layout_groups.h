// Rows, columns and grids in which a child that is hidden by scale takes no room. They lay out again at the
// end of a frame in which AmbrelHelper has scaled something below them.
#pragma once

#include "platform/canvas/layout_groups.h"
#include "platform/scene/routine.h"
#include "ui/framework/widgets/scale_hiding.h"

template <class Base>
class FollowsScales : public Base, public ITriggerChildrenScaleChange {
 public:
  void OnTriggerChildrenScaleChange() override {
    if (this->IsRunning() && !std::exchange(isSetDirty, true)) this->StartRoutine(MarkAtFrameEnd());
  }
  void OnDisable() override {
    isSetDirty = false;
    Base::OnDisable();
  }

 private:
  platform::Routine MarkAtFrameEnd() {
    co_await platform::FrameEnd();
    platform::MarkLayout(*this->object);
    isSetDirty = false;
  }
  bool isSetDirty = false;
};

class QirGridLayoutGroup : public FollowsScales<platform::GridLayoutGroup> {
 protected:
  bool TakesPart(const platform::SceneObject& child) const override;  // false when x and y scale are both 0
};

// A child's scale always counts, whatever `childScaleWidth` and `childScaleHeight` say, and the order is
// never reversed. The spacing after a hidden child is part of the size that the group requests, but is left
// out between the children.
template <class Base>
class ScaledLine : public FollowsScales<Base> {
 protected:
  float ScaleOf(const platform::SceneObject&, int) const override { return 1; }  // SizeOf includes the scale
  platform::LayoutSize SizeOf(const platform::SceneObject& child, int axis) const override;
  bool Reversed() const override { return false; }
  float SpacingAfter(const platform::SceneObject& child) const override;
  float ShiftInCell(const platform::SceneObject& child) const override;
};
extern template class ScaledLine<platform::HorizontalLayoutGroup>;
extern template class ScaledLine<platform::VerticalLayoutGroup>;

class QirHorizontalLayoutGroup : public ScaledLine<platform::HorizontalLayoutGroup> {};
class QirVerticalLayoutGroup : public ScaledLine<platform::VerticalLayoutGroup> {};
