#include "ui/framework/widgets/element_template.h"

#include "base/methods.h"

int QirUIElementTemplate::GetImageIndexCount() const {
  return sourceImageGroup ? sourceImageGroup->drawElementMaps.indexPoolCount : 0;
}

int QirUIElementTemplate::GetTextIndexCount() const {
  return sourceTextGroup ? sourceTextGroup->drawElementMaps.indexPoolCount : 0;
}

int QirUIElementTemplate::CopyImageIndex(int index) {
  const ImageElement* from =
      sourceImageGroup && destImageGroup ? sourceImageGroup->FindElement(index) : nullptr;
  return from ? destImageGroup->AddDrawElement(from->spriteIndex, from->x, from->y, from->w, from->h) : 0;
}

int QirUIElementTemplate::CopyTextIndex(int index) {
  const TextElement* from = sourceTextGroup && destTextGroup ? sourceTextGroup->FindElement(index) : nullptr;
  return from ? destTextGroup->AddDrawElement(from->text, from->x, from->y) : 0;
}

DESCRIBE(QirUIElementTemplate, platform::Component) {
  FIELDS(sourceImageGroup, sourceTextGroup, destImageGroup, destTextGroup);
  METHODS(GetImageIndexCount, CopyImageIndex, GetTextIndexCount, CopyTextIndex);
}
