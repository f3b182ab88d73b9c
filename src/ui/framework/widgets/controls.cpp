#include "ui/framework/widgets/controls.h"

#include "base/methods.h"
#include "ui/framework/widgets/gray_effect.h"

using namespace platform;

void QirButton::SetGray(bool bo) { QirGrayEffectHelper::SetGray(this, bo); }

void QirButton::SetGrayWithInteractable(bool bo) {
  SetInteractable(!bo);
  SetGray(bo);
}

bool QirButton::IsGray() {
  return (targetGraphic || object->Get<Graphic>()) && QirGrayEffectHelper::IsGray(this);
}

void QirButton::OnPointerClick(PointerEventData& data) {
  Button::OnPointerClick(data);
  if (SoundPlayEvent) SoundPlayEvent(SoundId);
}

bool QirScrollRect::IsActive() const {
  if (!ScrollRect::IsActive()) return false;
  const Vec3 scale = content->Scale();
  return scale.x != 0 || scale.y != 0;
}

DESCRIBE(QirButton, Button) {
  STATICS(SoundPlayEvent);
  FIELDS(SoundId);
  PROPERTY(IsGray, IsGray);
  METHODS(SetGray, SetGrayWithInteractable, Release);
}
DESCRIBE(QirScrollRect, ScrollRect) { METHODS(IsActive); }
DESCRIBE(QirGraphicRaycaster, GraphicRaycaster) {}
