// Masks that slide, turn and grow over a picture on a canvas. Clips animate their fields; each fixed step
// writes these into the material that draws the picture beside them, for the shader "UI/AlphaMask". Angles
// are in degrees; a scale of 0 leaves the size as it is.
#pragma once

#include "platform/canvas/image.h"

class EffectScript_UIImageAlphaMask : public platform::Component {
 public:
  platform::Vec2 Tiling{1, 1}, Offset;
  float Rotation = 0;

  void OnCreate() override { image = object->Get<platform::Image>(); }
  void OnFixedStep() override;

 protected:
  platform::Ref<platform::Image> image;
};

class EffectScript_UIImageScaleAlphaMask : public EffectScript_UIImageAlphaMask {
 public:
  float Scale = 0;

  void OnCreate() override;
  void OnFixedStep() override;

 private:
  platform::Shared<platform::Material> _targetMaterial;  // the picture's, when this was created
};

class EffectScript_UIRawImageAlphaMask : public platform::Component {
 public:
  platform::Vec2 Main_Tiling{1, 1}, Main_Offset;
  float Main_Rotation = 0;
  platform::Vec2 Mask_Tiling{1, 1}, Mask_Offset;
  float Mask_Rotation = 0;

  void OnCreate() override { image = object->Get<platform::RawImage>(); }
  void OnFixedStep() override;

 protected:
  platform::Ref<platform::RawImage> image;
};

class EffectScript_UIRawImageScaleAlphaMask : public EffectScript_UIRawImageAlphaMask {
 public:
  float Main_Scale = 0, Mask_Scale = 0;

  void OnFixedStep() override;
};
