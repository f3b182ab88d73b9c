// Copies prepared elements from two source groups, laid out with the screen, into two groups that are drawn.
// A copy's number is 0 when a group or the element is missing.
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
  // Take an element's number and return its copy's. The copy is active even where the original is not.
  int CopyImageIndex(int index);
  int CopyTextIndex(int index);  // without scale and alpha
};
