// Small listeners to fingers: a pinch anywhere, drags handed to a scroll view, the sparkle of a tap, and an
// invisible surface that takes hits.
#pragma once

#include "application/ovo_switch.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/graphic.h"
#include "platform/canvas/scroll_rect.h"
#include "platform/gpu/particles.h"

class DoubleTouchStretch : public platform::Component {
 public:
  int _checkTouchCount = 10;  // with more fingers the event is not called
  platform::Delegate<void(float pixels)> onStretchEvent;  // positive when the fingers close in

  void OnFrame() override;
  void OnDestroy() override { onStretchEvent = nullptr; }
};

class ScrollRectInDragHandler : public platform::Component, public platform::DragHandler {
 public:
  platform::Ref<platform::ScrollRect> Target;

  void OnBeginDrag(platform::PointerEventData& data) override;
  void OnDrag(platform::PointerEventData& data) override;
  void OnEndDrag(platform::PointerEventData& data) override;
};

// Plays the effect of its child "root" where the first finger has tapped.
class ShowTouchPointViewOvo : public TolvekAmbrel::App::OvoSwitch {
 public:
  platform::Delegate<void()> LuaOnClickCallBack, LuaOnPressCallBack;  // after a short, after a long touch

  void SimulateEffect(float x, float y) { PlayAt({x, y}, 0); }  // in pixels of the screen
  void Initialization() override;
  void OnUpdate() override;

 private:
  void Lifted(platform::Vec2 position);
  void PlayAt(platform::Vec2 position, float lowerBy);

  bool m_MouseDown = false;
  float m_MouseDownDuration = 0;  // seconds in which the finger has rested
  platform::Vec2 m_MouseLastInputPos;
  platform::Ref<platform::SceneObject> effect;
  platform::Ref<platform::ParticleSystem> particle;
  platform::Ref<platform::Camera> uiCamera;
  platform::Ref<platform::Canvas> canvas;
  float uiRootRectY = 0;
  bool isWebGLPlatform = false;
};

class Empty4Raycast : public platform::Graphic {
 protected:
  void Populate(platform::UiMesh&) override {}
};
