// Effects on the QirRawImage beside them.
#pragma once

#include "ui/framework/widgets/qir_raw_image.h"

class GaussBlur : public platform::Component {  // in its first frame, replaces the picture by a blurred one
 public:
  void OnStart() override;
  void OnDestroy() override;

 private:
  platform::Shared<platform::Texture> rt;
};

// Writes `mainScale`, which an animation clip changes, to the material's _Main_Scale. After SetCanControll it
// has a material of its own, and shrinks to 0 while it is paused.
class Breathe : public platform::Component {
 public:
  float mainScale = 0;

  void SetScale(float scale) { mainScale = oldScale = scale; }  // written only once `mainScale` changes again
  void Pause();
  void Play() { m_Pause = false; }
  void SetCanControll() { m_CanControll = true; }

  void OnCreate() override { mRawImg = object->Get<QirRawImage>(); }
  void OnEnable() override;
  void OnFrame() override;

 private:
  friend void Describe(platform::Describer<Breathe>);
  platform::Shared<platform::Material> FindMaterial() const { return mRawImg ? mRawImg->material : nullptr; }
  void Write(float scale);

  float oldScale = -1;  // last written
  bool m_CanControll = false, m_Pause = false, m_InitCanControll = false;
  platform::Ref<QirRawImage> mRawImg;
};
