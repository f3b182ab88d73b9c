// Beside a horizontal recycling list: shows an arrow at each side where more items lie.
#pragma once

#include "platform/canvas/lists/recycling_view.h"

class UICalAllItemShow : public platform::Component {
 public:
  platform::Ref<platform::SceneObject> LeftArrow, RightArrow;
  platform::Ref<platform::ScrollRect> TargetScrollRect;

  void OnStart() override;
  void OnLateFrame() override;

 private:
  platform::Area InView(const platform::RecyclingItem& item) const;

  platform::Ref<platform::RecyclingListView> listView;
  platform::Ref<platform::SceneObject> mViewPortRectTransform;
  platform::Area mViewPortRectLocalCorners;
};
