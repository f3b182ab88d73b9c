// Stamps out prepared elements: copies them from two groups that were laid out with the screen into two that
// are drawn. A missing group or element answers 0.
#pragma once

#include "ui/framework/widgets/image_group.h"
#include "ui/framework/widgets/text_group.h"

class QirUIElementTemplate : public platform::Component {
 public:
  platform::Ref<QirUIImageGroup> sourceImageGroup;
  platform::Ref<QirUITextGroup> sourceTextGroup;
  platform::Ref<QirUIImageGroup> destImageGroup;
  platform::Ref<QirUITextGroup> destTextGroup;

  int GetImageIndexCount() const;
  int GetTextIndexCount() const;
  // From an element's number to that of its copy, which is shown even where the original is hidden.
  int CopyImageIndex(int index);
  int CopyTextIndex(int index);  // without scale and alpha
};
