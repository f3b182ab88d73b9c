// Stacks children of any sizes at the frame's end, once their fitters have sized them: at its start, and on
// request. It disables itself while there is nothing to do.
#pragma once

#include <vector>

#include "application/ovo_switch.h"
#include "platform/scene/routine.h"

class RichGrid : public TolvekAmbrel::App::OvoSwitch {
 public:
  enum class Sorting : int { None, Alphabetic, Horizontal, Vertical, Custom };
  enum class RichPivot : int { TopBottom, BottomTop, LeftRight, RightLeft };
  using Child = platform::Ref<platform::SceneObject>;
  using Children = std::vector<Child>;
  using OnReposition = platform::Delegate<void()>;

  Sorting sorting = Sorting::None;
  RichPivot pivot = RichPivot::TopBottom;
  bool ForceRefresh = false;  // lays out in every frame, from the first request after its start on
  int maxPerLine = 0;  // below 1: one line. A new line starts where the last one ended, one step aside.
  float cellWidth = 200, cellHeight = 200;  // gap between children along a line; step between lines across it
  float miniWidth = 200, miniHeight = 200;  // for children without text or picture whose least size is 0
  bool NeedAutoUpdateParentSize = false;  // to the height of the previous pass
  bool animateSmoothly = false, keepWithinPanel = false;  // never read
  bool hideInactive = true;
  bool sorted = false;  // changes Sorting::None to Alphabetic
  Child m_rectTransform;  // the object it resizes; null: the parent
  OnReposition onReposition;  // after each child
  platform::Delegate<int(Child a, Child b)> onCustomSort;  // below 0: a comes first

  bool RepositionNow() const { return mReposition; }
  void SetRepositionNow(bool now);  // true: in the next step
  void SetIfForceRefresh(bool flag);
  virtual void Init() { mInitDone = true; }
  virtual void Sort(Children& /*list*/) {}
  virtual void Reposition();
  void UpdateScrollContent();
  void ConstrainWithinPanel() {}
  float GetSumHeight() const { return sumHeight; }

  Children GetChildList();  // sorted; adds a fitter and a layout element to each
  Child GetChild(int index);
  int GetIndex(Child transform);
  void AddChild(Child transform, bool sort = false);
  bool RemoveChild(Child transform);  // for one pass only: it stays a child

  void Initialization() override;
  void OnUpdate() override;

 private:
  void Prepare(platform::SceneObject& child) const;
  void Order(Children& list);
  void StartPass(Children list);
  platform::Routine Pass(Children list);
  platform::Vec2 PlaceOf(int column, int line, platform::Vec2 middle) const;

  bool mReposition = false, mInitDone = false;
  bool isForced_ = false;  // by a request, which a start still to come heeds, and not by its template
  float sumHeight = 0;
  int passes_ = 0;
};
