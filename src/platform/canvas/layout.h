// Layouts place and size rectangles by the room that their content needs. Once a frame, before the picture:
// from the innermost out, each object says what room it wants; from the outermost in, groups place their
// children. All widths come first, then all heights, since a text's height follows from its width.
#pragma once

#include <vector>

#include "platform/canvas/rects.h"
#include "platform/gpu/sprite.h"
#include "platform/gpu/text.h"

namespace platform {

// The room along one axis (0: width, 1: height). Negative: not specified.
struct LayoutSize {
  float min = -1, preferred = -1;
  float flexible = -1;  // share of what is left over
};

// Says what room an object wants: texts, images, groups, LayoutElement.
struct LayoutSource {
  virtual ~LayoutSource() = default;
  virtual void CalculateLayoutInputHorizontal() {}
  virtual void CalculateLayoutInputVertical() {}
  virtual LayoutSize GetLayoutSize(int axis) = 0;
  virtual int LayoutPriority() const { return 0; }  // of the object's sources, the highest with a value wins
};

// Changes rectangles: its own, or those of its children.
struct LayoutController {
  virtual ~LayoutController() = default;
  virtual void SetLayoutHorizontal() = 0;
  virtual void SetLayoutVertical() = 0;
  // Marks the layout when sizes that it follows have changed since Remember.
  virtual void MarkIfChanged() = 0;
  virtual void Remember() = 0;
};

// Combines the object's sources; unspecified sizes are 0, and `preferred` is at least `min`.
LayoutSize LayoutSizeOf(const SceneObject& object, int axis);

// Call this when the object's content has changed: layouts that depend on it are redone before the next
// picture.
void MarkLayout(SceneObject& object);
bool RebuildMarkedLayouts();  // false when there was nothing to do
void RebuildLayout(SceneObject& root);  // at once, for whoever needs the sizes now

// Sizes set by the author for one object; negative: not specified.
class LayoutElement : public Component, public LayoutSource {
 public:
  bool ignoreLayout = false;  // groups leave it alone
  float minWidth = -1, minHeight = -1, preferredWidth = -1, preferredHeight = -1, flexibleWidth = -1,
        flexibleHeight = -1;
  int layoutPriority = 1;

  LayoutSize GetLayoutSize(int axis) override;
  int LayoutPriority() const override { return layoutPriority; }
  void OnEnable() override { MarkLayout(*object); }
  void OnDisable() override { MarkLayout(*object); }
  void OnAnimated() override { MarkLayout(*object); }
};

enum class FitMode : int { Unconstrained, MinSize, PreferredSize };

// Makes its rectangle as large as the content asks for.
class ContentSizeFitter : public Component, public LayoutController {
 public:
  ContentSizeFitter() { NeedRect(*object); }
  FitMode horizontalFit = FitMode::Unconstrained, verticalFit = FitMode::Unconstrained;

  void SetLayoutHorizontal() override { Fit(0, horizontalFit); }
  void SetLayoutVertical() override { Fit(1, verticalFit); }
  void MarkIfChanged() override {  // a text in less width needs more height
    if (seen_ != object->Size()) MarkLayout(*object);
  }
  void Remember() override { seen_ = object->Size(); }
  void OnEnable() override { MarkLayout(*object); }
  void OnAnimated() override { MarkLayout(*object); }

 private:
  void Fit(int axis, FitMode mode);
  Vec2 seen_;
};

// Base of groups that place their children. Each pass begins with CalculateLayoutInputHorizontal, which lists
// them.
class LayoutGroup : public Component, public LayoutSource, public LayoutController {
 public:
  Border padding;
  TextAnchor childAlignment = TextAnchor::UpperLeft;

  void CalculateLayoutInputHorizontal() override;
  LayoutSize GetLayoutSize(int axis) override { return total_[axis]; }
  void MarkIfChanged() override;  // also when children came or went
  void Remember() override { seen_ = Look(); }
  void OnEnable() override { MarkLayout(*object); }
  void OnDisable() override { MarkLayout(*object); }
  void OnAnimated() override { MarkLayout(*object); }

 protected:
  LayoutGroup();
  virtual bool TakesPart(const SceneObject& child) const;
  const std::vector<Ref<SceneObject>>& Children() const { return children_; }
  void SetTotal(int axis, LayoutSize size) { total_[axis] = size; }

  float Padding(int axis) const { return axis ? padding.top + padding.bottom : padding.left + padding.right; }
  float Alignment(int axis) const {
    return float(axis ? int(childAlignment) / 3 : int(childAlignment) % 3) / 2;
  }
  // Where content of this size begins, from the left or from the top.
  float StartOffset(int axis, float content) const;
  // From the left or from the top edge; the first form keeps the child's size.
  static void SetChildAlongAxis(SceneObject& child, int axis, float offset);
  static void SetChildAlongAxis(SceneObject& child, int axis, float offset, float size);

 private:
  std::uint64_t Look() const;
  std::vector<Ref<SceneObject>> children_;  // as the last pass found them
  LayoutSize total_[2];
  std::uint64_t seen_ = 0;
};

}  // namespace platform
