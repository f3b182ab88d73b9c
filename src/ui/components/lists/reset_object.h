// Clears the texts and pictures of a pooled item before it goes back. Those still blank at the end of the
// frame in which the item is next shown get their localised text or picture, if they have one.
#pragma once

#include <vector>

#include "platform/canvas/image.h"
#include "platform/canvas/label.h"
#include "platform/scene/routine.h"
#include "presentation/pool/pool_item.h"

class UIResetObject : public ResetObjectBase {
 public:
  std::vector<platform::Ref<platform::SceneObject>> _reObjShows, _reObjHides;  // never read
  // A list that the template leaves empty gets, at creation, all blank components of its kind from here down.
  std::vector<platform::Ref<platform::Label>> _reTexts;
  std::vector<platform::Ref<platform::Image>> _reImages;
  std::vector<platform::Ref<platform::RawImage>> _reRawImages;

  void OnCreate() override;
  void ResetObject() override;
  void OnEnable() override { FillLater(); }
  void OnParentChanged() override { FillLater(); }

 private:
  bool IsInPool() const;
  void FillLater();
  platform::Routine Fill();
  bool blanked_ = false;
};
