// Clips and masks for what the canvas's own do not reach: single images, holes, effects and skeletons.
#pragma once

#include "platform/canvas/mask.h"
#include "platform/scene/routine.h"
#include "ui/components/effects/render_order.h"
#include "ui/framework/widgets/qir_image.h"

// Cuts images anywhere to a rectangle of its own size that begins at its pivot. Meant for a canvas whose
// middle is the world's origin.
class ClipMask : public platform::Component {
 public:
  ClipMask() { NeedRect(*object); }
  platform::Ref<QirImage> image;  // only scripts use it
  platform::Area clipRect;

  void SetClipRect(platform::Ref<platform::Image> target);  // a second call for the same image does nothing

  void OnDestroy() override { objIdList.clear(); }

 private:
  std::vector<int> objIdList;
};

// A mask that takes pointers only where its sprite, whose texture must have `keep` set, is transparent.
class HoleMask : public platform::Mask {
 public:
  float alpahThreshold = .3f;

  bool IsRaycastLocationValid(platform::Vec2 screenPoint,
                              platform::Ref<platform::Camera> eventCamera) override;
};

// Cuts the renderers of the UIEffectRenderer beside it to the rectangle of the nearest mask: a frame after it
// is enabled, and whenever it has moved. Their shaders must know UIMASKCLIP_ON and _ClipRect.
class ParticleClipRect : public platform::Component {
 public:
  UIEffectRenderer::Renderers renders;

  void OnCreate() override;
  void OnEnable() override { StartRoutine(SetUp()); }
  void OnDisable() override { StopRoutines(); }
  void OnFrame() override;

 private:
  platform::Routine SetUp();
  void SetClip();
  void SetKeywords(bool on);

  platform::Ref<UIEffectRenderer> effectRenderers;
  platform::Ref<platform::Component> mask;
  platform::Ref<platform::SceneObject> rect;  // of the mask
  platform::Vec3 latePos;  // its position at the last clip
};

// Keeps _CornerAndSize and _WordToLocalMatrix up to date in the material of the graphic beside it.
class SkeletonUIMask : public platform::Component {
 public:
  platform::Vec4 oldCornerAndSize;  // as last written

  void OnStart() override;
  void OnLateFrame() override;

 private:
  platform::Ref<platform::Graphic> m_sg;
  platform::Area rect;  // its local area at the start
};
