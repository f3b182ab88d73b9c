// An item of a recycling list whose size follows from its content. Scripts call CalculateLayout when they
// have filled it. The first call waits a frame, and notifies the list if the size has changed; later calls
// lay out at once and notify nobody.
#pragma once

#include "platform/canvas/lists/recycling_view.h"
#include "platform/scene/routine.h"

class RecyclingListItemEx : public platform::RecyclingItem {
 public:
  std::vector<platform::Ref<platform::SceneObject>> LayoutList;  // their groups and fitters make its size

  void CalculateLayout();
  void OnCreate() override;

 private:
  platform::Routine DelayedLayout();

  std::vector<platform::Ref<platform::Component>> list;
  bool init = false;
  platform::Vec2 initSize;
};
