// The layout tree: groups that hold groups and leaves, each kept as the state of a control id. In the layout
// event each element clears itself, reads its options and joins the open group. In every other event the root
// solves the whole tree when it is opened, and each element then holds its rectangle. Sizes are never
// rounded. XGUILayout opens and closes the groups, GUIControl::DrawLayout fills the leaves.
#pragma once

#include <vector>

#include "base/delegate.h"
#include "devtools/window/gui/gui_types.h"

namespace Engine::Ambrel::GUIExtensions {

class BasicGUILayout;
struct LayoutAxis;

// An element is in one group at most and leaves it when destroyed, so a tree that is no longer drawn never
// points to destroyed elements.
class ILayoutElement {
 public:
  static constexpr float kNoLimit = 2147483648.f;

  // The rectangle after a solve. Before it, Width and Height are what is wanted; 0: not fixed.
  float X = 0, Y = 0;
  float MinWidth = 0, Width = 0, MaxWidth = 0;
  float MinHeight = 0, Height = 0, MaxHeight = 0;
  bool StretchWidth = false, StretchHeight = false;
  RectOffset Margin;
  float WidthOffset = 0, HeightOffset = 0;  // stay until another option sets them

  ILayoutElement(const ILayoutElement&) = delete;
  virtual ~ILayoutElement() { LeaveGroup(); }

  virtual float InternalWidth() const = 0;  // of the content
  virtual float InternalHeight() const = 0;
  Area Rect() const { return {X, Y, Width, Height}; }
  // Resets to no limits and stretching in width only, then applies the options.
  void Constrain(LayoutOptions options);
  BasicGUILayout* AsGroup();  // null for a leaf

 protected:
  explicit ILayoutElement(bool isGroup) : isGroup_(isGroup) {}

 private:
  friend class BasicGUILayout;
  void LeaveGroup();

  const bool isGroup_;
  BasicGUILayout* holder_ = nullptr;  // the group that it is in
};

class LayoutElement final : public ILayoutElement {
 public:
  LayoutElement() : ILayoutElement(false) {}
  platform::Delegate<float()> OnGetInternalHeight;  // unset: one line

  float InternalWidth() const override { return Width; }
  float InternalHeight() const override;
};

class BasicGUILayout : public ILayoutElement {
 public:
  BasicGUILayout* parent = nullptr;  // the group around this one when it was last opened
  const GuiStyle *HorizontalScrollbar = nullptr, *VerticalScrollbar = nullptr;  // null: the skin's

  ~BasicGUILayout() override { ForgetChildren(); }

  // Gives the background, padding and margin. The style must live while the group is opened.
  void SetStyle(OptionalStyle value);
  bool HasStyle() const;  // the group's own, or that of any group around it
  virtual LayoutOverflowMode OverflowMode() const { return overflowMode_; }
  void SetOverflowMode(LayoutOverflowMode mode) { overflowMode_ = mode; }
  virtual Vec2 ScrollPosition();
  virtual void SetScrollPosition(Vec2 position);
  float InternalWidth() const override { return content_.x; }
  float InternalHeight() const override { return content_.y; }

  virtual void Reset();  // for a new layout event
  void BeginLayout(LayoutOptions options);
  void AddElement(ILayoutElement& item);  // in the layout event only
  void EndLayout();

  void CalculateLayout();  // solves the subtree, from X and Y
  static void CalculateLayout(BasicGUILayout& scope) { scope.CalculateLayout(); }
  void OnCalculateLayoutCompleted();
  // Moves the children by the first offset and lets the stretching ones grow by the second. False, with no
  // size changed, when their limits do not allow it.
  virtual bool AdjustChildrenWidth(float xOffset, float wOffset) = 0;
  virtual bool AdjustChildrenHeight(float yOffset, float hOffset) = 0;

  void BeginOverflow();
  void EndOverflow();

 protected:
  BasicGUILayout() : ILayoutElement(true) {}
  virtual void OnCalculateLayout() = 0;
  bool AdjustAlong(const LayoutAxis& axis, float shift, float growth);
  bool AdjustAcross(const LayoutAxis& axis, float shift, float growth);

  const GuiStyle* style = nullptr;
  std::vector<ILayoutElement*> children;
  bool IsDynamicWidth = false, IsDynamicHeight = false;  // not fixed, so taken from the content
  RectOffset padding;
  Vec2 content_;

 private:
  friend class ILayoutElement;
  void ForgetChildren();
  void BeginScrolling();

  Area lastPosition;
  int scrollViewControlId = 0;
  LayoutOverflowMode overflowMode_ = LayoutOverflowMode::Scroll;
};

inline BasicGUILayout* ILayoutElement::AsGroup() {
  return isGroup_ ? static_cast<BasicGUILayout*>(this) : nullptr;
}

class Horizontal : public BasicGUILayout {
 public:
  bool AdjustChildrenWidth(float xOffset, float wOffset) override;
  bool AdjustChildrenHeight(float yOffset, float hOffset) override;

 protected:
  void OnCalculateLayout() override;
};

class Vertical : public BasicGUILayout {
 public:
  bool AdjustChildrenWidth(float xOffset, float wOffset) override;
  bool AdjustChildrenHeight(float yOffset, float hOffset) override;

 protected:
  void OnCalculateLayout() override;
};

class ScrollView : public Vertical {
 public:
  Vec2 ScrollPos;

  LayoutOverflowMode OverflowMode() const override { return LayoutOverflowMode::Scroll; }
  Vec2 ScrollPosition() override { return ScrollPos; }
  void SetScrollPosition(Vec2 position) override { ScrollPos = position; }
};

}  // namespace Engine::Ambrel::GUIExtensions
