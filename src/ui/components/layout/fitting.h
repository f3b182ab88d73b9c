// Small layouts: a background that fits its text, children on an arc, and a callback for fitted sizes.
#pragma once

#include "application/ovo_switch.h"
#include "platform/canvas/graphic.h"
#include "platform/canvas/layout.h"
#include "platform/canvas/size_listener.h"
#include "platform/scene/routine.h"

// Gives the text `target` its preferred size within limits, and its own object that size plus the padding.
class LayoutTextToImage : public platform::LayoutGroup {
 public:
  platform::Ref<platform::Graphic> target;
  bool isEndOfFrame = true;  // at the frame's end, else at once
  float m_MinWidth = 0, m_MinHeight = 0, m_MaxWidth = 0, m_MaxHeight = 0;

  void CalculateLayoutInputHorizontal() override { SetLayoutHorizontal(); }
  void CalculateLayoutInputVertical() override { SetLayoutVertical(); }
  void SetLayoutHorizontal() override { SetLayout(0); }
  void SetLayoutVertical() override { SetLayout(1); }
  void OnDisable() override;

 private:
  bool& Pending(int axis) { return axis ? isStartVertical : isStartHorizontal; }
  void SetLayout(int axis);
  platform::Routine ApplyAtFrameEnd(int axis);
  void Apply(int axis);

  bool isStartVertical = false, isStartHorizontal = false;
};

// Places its active children round the lowest or the highest point of a circle.
class CircleLayout : public TolvekAmbrel::App::OvoSwitch {
 public:
  float mCircleRadius = 0;  // set at creation to half its width
  float mIntervalAngel = 30;  // degrees
  bool mDownDir = true;

  float CircleRadius() const { return mCircleRadius; }
  void SetCircleRadius(float radius);
  bool DownDir() const { return mDownDir; }
  void SetDownDir(bool down);

  void OnAwake() override { mCircleRadius = object->Size().x / 2; }
  void Initialization() override { LayOut(); }

 private:
  void LayOut() const;
};

struct ContentSizeFitterExtensions {
  using Change = platform::Delegate<void(platform::Vec2 sizeDelta)>;

  class ContentSizeFitterEvent : public platform::Component, public platform::SizeListener {
   public:
    Change change;
    void OnSizeChanged() override;
  };

  // Replaces an earlier callback.
  static void ChangeCallBack(platform::ContentSizeFitter& contentSizeFitter, Change change);
};
