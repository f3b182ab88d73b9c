/*
 * Changes how a raw image looks, by replacing its texture once or by writing a scale to its
 * material in each frame that needs it. The scale's last written value decides whether anything is
 * to be done, so an unchanged one costs no material update.
 */
#include "ui/components/effects/raw_image_effects.h"

#include "base/methods.h"
#include "platform/scene/time.h"
#include "presentation/graphics/picture_effects.h"

void GaussBlur::OnStart() {
  const platform::Ref<QirRawImage> image = object->Get<QirRawImage>();
  if (!image || !image->texture) return;
  rt = platform::Temporary(image->texture->Width(), image->texture->Height());
  GaussBlurEffect::CreateGaussImage(image->texture, rt, .01f);
  image->SetTexture(rt);
}

void GaussBlur::OnDestroy() {
  // The blurred texture was made for this component alone, so it goes with it.
  if (rt) rt->Destroy();
}

static const platform::Name kScale = "_Main_Scale";

void Breathe::Pause() {
  m_Pause = true;
  // Starts the shrinking from what the material shows now, which may differ from the last value
  // written here.
  if (const auto material = FindMaterial()) oldScale = material->Number(kScale);
}

void Breathe::OnEnable() {
  if (m_Pause) Pause();
}

void Breathe::Write(float scale) {
  oldScale = scale;
  FindMaterial()->Set(kScale, scale);
  mRawImg->SetMaterialDirty();  // a mask draws it with a copy of the material
}

void Breathe::OnFrame() {
  if (!FindMaterial()) return;  // it may still be loading
  // Copied once, so that shrinking this image leaves others with the same material alone.
  if (m_CanControll && !std::exchange(m_InitCanControll, true)) mRawImg->SetMaterial(FindMaterial()->Copy());
  if (m_CanControll && m_Pause) {
    // A fixed step per frame, whatever the frame rate; the clamp ends it exactly at 0, after which
    // nothing is written. After Play, `mainScale` differs from it and is written again.
    if (oldScale > 0) Write(std::max(oldScale - 8 * platform::Time::kFixedDelta, 0.f));
  } else if (mainScale != oldScale) {
    Write(mainScale);
  }
}

DESCRIBE(GaussBlur, platform::Component) {}
DESCRIBE(Breathe, platform::Component) {
  FIELDS(mainScale, m_CanControll, m_Pause);
  METHODS(SetScale, Pause, Play, SetCanControll);
}
