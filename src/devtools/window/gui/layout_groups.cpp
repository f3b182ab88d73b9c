/*
 * Arranges elements in nested rows and columns. In the Layout event, groups collect their children
 * in call order; in each other event the root's BeginLayout solves the whole tree before anything
 * in it is drawn. Solving runs over the children twice, first to add up known sizes and share out
 * the rest, then to set the places. Each group then opens a scroll view if its overflow mode asks
 * for one, and EndLayout closes it. LayoutAxis lets the same code work on widths and on heights.
 */
#include "devtools/window/gui/layout_groups.h"

#include <algorithm>
#include <cmath>

#include "devtools/window/gui/gui_control.h"
#include "devtools/window/gui/gui_pool.h"
#include "devtools/window/gui/xgui_utility.h"

namespace Engine::Ambrel::GUIExtensions {

using platform::Gui;

// The members of an element that belong to one direction.
struct LayoutAxis {
  // Pointers to members: the code below names only the axis, and the axis picks X or Y, Width or
  // Height.
  float ILayoutElement::*place, ILayoutElement::*size, ILayoutElement::*min, ILayoutElement::*max;
  bool ILayoutElement::* stretch;
  float (ILayoutElement::*internal)() const;
  bool (BasicGUILayout::*adjust)(float, float);
  float (RectOffset::*sides)() const;
  float Vec2::* part;

  // The minimum wins over the maximum.
  float Clamp(const ILayoutElement& element, float value) const {
    return std::max(std::min(value, element.*max), element.*min);
  }
  // The result is dropped on purpose of the caller's own sizes: a nested group that can't adapt
  // its children keeps them as they are and deals with the overflow itself.
  void AdjustIfGroup(ILayoutElement& element, float shift, float growth) const {
    if (BasicGUILayout* group = element.AsGroup()) (group->*adjust)(shift, growth);
  }
  void Shift(ILayoutElement& element, float shift) const {  // with all that is in it
    if (shift == 0) return;
    element.*place += shift;
    AdjustIfGroup(element, shift, 0);
  }
};

namespace {

constexpr float kRounding = .01f;  // overflow without a scroll bar: shares can add up to slightly too much

using E = ILayoutElement;
constexpr LayoutAxis kAcross{&E::X,
                             &E::Width,
                             &E::MinWidth,
                             &E::MaxWidth,
                             &E::StretchWidth,
                             &E::InternalWidth,
                             &BasicGUILayout::AdjustChildrenWidth,
                             &RectOffset::Horizontal,
                             &Vec2::x};
constexpr LayoutAxis kDown{&E::Y,
                           &E::Height,
                           &E::MinHeight,
                           &E::MaxHeight,
                           &E::StretchHeight,
                           &E::InternalHeight,
                           &BasicGUILayout::AdjustChildrenHeight,
                           &RectOffset::Vertical,
                           &Vec2::y};

// Divides the free room equally among the stretching children; what a child's limits refuse goes to the
// others. If `dynamic`, each gets the size of its content instead.
template <const LayoutAxis& axis>
void ShareOut(std::vector<ILayoutElement*>& stretching, float free, bool dynamic) {
  if (stretching.empty()) return;
  if (dynamic) {
    for (ILayoutElement* child : stretching) child->*axis.size = (child->*axis.internal)();
    return;
  }
  // With 300 for three children, one limited to 60, the share is 100. That child leaves 40
  // pending, and the next round gives the other two 20 more each: 60 + 120 + 120 = 300.
  const float share = std::max(free, 0.f) / float(stretching.size());
  float pending = 0;
  std::erase_if(stretching, [&](ILayoutElement* child) {
    // An offset is paid for by the others: with shares of 100 and an offset of 10 on one of three,
    // the sizes become 110, 95 and 95.
    const float size = axis.Clamp(*child, &axis == &kAcross ? share + child->WidthOffset : share);
    child->*axis.size = size;
    pending += share - size;
    // A child that didn't get exactly its share has its final size and takes no part in the later
    // rounds.
    return size != share;
  });
  // This ends: each round leaves nothing pending, or one child fewer.
  while (pending != 0 && !stretching.empty()) {
    // Pending starts again at zero to collect what this round's limits refuse. If no child is left
    // to take it, the room stays free or the content overflows.
    const float extra = std::exchange(pending, 0) / float(stretching.size());
    std::erase_if(stretching, [&](ILayoutElement* child) {
      const float old = child->*axis.size, wanted = old + extra, size = axis.Clamp(*child, wanted);
      child->*axis.size = size;
      if (size == wanted) return false;
      // Only the refused part goes on: the extra less what the child really gained.
      pending += extra - (size - old);
      return true;
    });
  }
}

// The groups that were solved for their size before their place was known, in the order of the children.
class SolvedGroups {
 public:
  float Solve(BasicGUILayout& group, const LayoutAxis& axis) {
    // The parent needs this size to know how much room is left, so the group is solved at a
    // provisional place and remembered for Place.
    group.CalculateLayout();
    groups_->push_back(&group);
    return group.*axis.size;
  }
  // Moves the next child to `place`. True when the child is a group that was solved only now.
  bool Place(ILayoutElement& child, const LayoutAxis& axis, float place) {
    const float old = std::exchange(child.*axis.place, place);
    BasicGUILayout* group = child.AsGroup();
    if (!group) return false;
    // The groups were remembered in the order of the children, so comparing with the next one is
    // enough. Its children were placed relative to the old position and only need to move: solved
    // at 0 and placed at 40, they shift by 40.
    if (next_ < groups_->size() && (*groups_)[next_] == group) {
      ++next_;
      (group->*axis.adjust)(place - old, 0);
      return false;
    }
    // A group with a given or shared size can wait until now, when both its size and its place are
    // final.
    group->CalculateLayout();
    return true;
  }

 private:
  PooledList<BasicGUILayout*> groups_;
  std::size_t next_ = 0;
};

}  // namespace

// ---- elements ----

void ILayoutElement::Constrain(LayoutOptions options) {
  MinWidth = MinHeight = 0;
  MaxWidth = MaxHeight = kNoLimit;
  // By default an element fills the width it is offered but not the height.
  StretchWidth = true;
  StretchHeight = false;
  for (const auto [type, value] : options) {
    using enum LayoutOption::Type;
    switch (type) {
      case FixedWidth:
        Width = value;
        // The enumerators brought in above hide the members of the same name, so this-> is needed
        // to reach the members.
        this->StretchWidth = false;
        break;
      case FixedHeight:
        Height = value;
        this->StretchHeight = false;
        break;
      case MinWidth:
        this->MinWidth = value;
        break;
      case MaxWidth:
        this->MaxWidth = value;
        break;
      case MinHeight:
        this->MinHeight = value;
        break;
      case MaxHeight:
        this->MaxHeight = value;
        break;
      case StretchWidth:
        this->StretchWidth = true;
        break;
      case StretchHeight:
        this->StretchHeight = true;
        break;
      case WidthOffset:
        this->WidthOffset = value;
        break;
      case HeightOffset:
        this->HeightOffset = value;
        break;
    }
  }
}

void ILayoutElement::LeaveGroup() {
  // Keeps both directions in step: an element has a holder exactly while it is in that holder's
  // list.
  if (holder_) std::erase(std::exchange(holder_, nullptr)->children, this);
}

float LayoutElement::InternalHeight() const {
  return OnGetInternalHeight ? OnGetInternalHeight() : XGUI::SingleLineHeight;
}

// ---- building the tree ----

void BasicGUILayout::SetStyle(OptionalStyle value) {
  style = value.Get();
  padding = style ? RectOffset::From(style->padding) : RectOffset::Zero;
  Margin = style ? RectOffset::From(style->margin) : RectOffset::Zero;
}

// A plain group inside a styled one counts as styled, which changes the margins that solving takes
// into account.
bool BasicGUILayout::HasStyle() const { return style || (holder_ && holder_->HasStyle()); }

void BasicGUILayout::ForgetChildren() {
  // The children are not owned and may outlive the group, so they must not keep pointing to it.
  for (ILayoutElement* child : children) child->holder_ = nullptr;
  children.clear();
}

void BasicGUILayout::Reset() {
  // Both links are cut before the fields are cleared, so no element still refers to a group that
  // is reused.
  ForgetChildren();
  LeaveGroup();
  parent = nullptr;
  IsDynamicWidth = IsDynamicHeight = StretchWidth = StretchHeight = false;
  content_ = {};
  HorizontalScrollbar = VerticalScrollbar = nullptr;
  X = Y = MinWidth = Width = MaxWidth = MinHeight = Height = MaxHeight = 0;
  SetStyle({});
}

void BasicGUILayout::BeginLayout(LayoutOptions options) {
  const GuiEvent::Type event = Gui::Event().type;
  // A root is solved only below, so it is drawn at its last place; a nested group may have given room to a
  // scroll bar since it was solved.
  if (style && event == GuiEvent::Repaint) style->Draw(parent ? Rect() : lastPosition, {});
  if (event == GuiEvent::Layout) {
    // A nested group would otherwise take its last solution for a given size. A root keeps its
    // size, as no group above it provides one.
    if (parent) Width = Height = 0;
    Constrain(options);
  } else if (!parent) {
    // The tree is complete once the Layout event is over. Only the root starts the solving, which
    // reaches the nested groups on the way down.
    CalculateLayout();
    OnCalculateLayoutCompleted();
  }
  BeginOverflow();
}

void BasicGUILayout::AddElement(ILayoutElement& item) {
  if (Gui::Event().type != GuiEvent::Layout) return;
  // The element can still be in a group from an earlier Layout event; without this it would be
  // listed twice.
  item.LeaveGroup();
  item.holder_ = this;
  children.push_back(&item);
}

void BasicGUILayout::EndLayout() {
  EndOverflow();
  // Set after the children are drawn, so code that follows sees the place of the group and not
  // that of its last child.
  XGUI::LastControlRect = Rect();
}

// ---- solving ----

void BasicGUILayout::CalculateLayout() {
  // Decided before solving, which needs to know whether there is a width to share out. A size of 0
  // is filled in afterwards from the content.
  IsDynamicWidth = Width <= 0;
  IsDynamicHeight = Height <= 0;
  OnCalculateLayout();
  if (IsDynamicWidth) Width = content_.x;
  if (IsDynamicHeight) Height = content_.y;
}

void BasicGUILayout::OnCalculateLayoutCompleted() {
  for (ILayoutElement* child : children)
    if (BasicGUILayout* group = child->AsGroup()) group->OnCalculateLayoutCompleted();
  lastPosition = Rect();
}

void Horizontal::OnCalculateLayout() {
  // A styled group drops the left margin of its first child, since the padding already keeps the
  // distance. The top margin of that child is dropped only if the style is not the empty one.
  const bool styled = HasStyle(), framed = style && style != GuiStyle::Empty().Get();
  const auto isFirst = [&](const ILayoutElement* child) { return child == children.front(); };
  const auto gapBefore = [&](const ILayoutElement* child) {
    return styled && isFirst(child) ? 0 : child->Margin.Left;
  };
  const float available = Height - padding.Top - padding.Bottom;
  float used = padding.Horizontal(), maxTop = 0;
  content_ = {used, Height};
  PooledList<ILayoutElement*> stretching;
  SolvedGroups solved;

  for (ILayoutElement* child : children) {
    const RectOffset& margin = child->Margin;
    // Between two children only the left margin of the second counts. A right margin counts just
    // for the last child of an unstyled group.
    const float gaps = gapBefore(child) + (!styled && child == children.back() ? margin.Right : 0);
    content_.x += gaps;
    used += gaps;
    maxTop = std::max(maxTop, margin.Top);
    child->Y = Y + padding.Top + (framed && isFirst(child) ? 0 : margin.Top);
    // Has to come before a nested group is solved below, which takes a height above 0 as given.
    if (child->StretchHeight) child->Height = kDown.Clamp(*child, available);
    // A known width comes first, then stretching, then the content of a group. A child that is
    // none of these takes no width.
    if (child->Width > 0)
      used += child->Width = kAcross.Clamp(*child, child->Width + child->WidthOffset);
    else if (child->StretchWidth)
      stretching->push_back(child);
    else if (BasicGUILayout* group = child->AsGroup())
      used += solved.Solve(*group, kAcross);
    content_.y = std::max(content_.y, (styled ? padding.Vertical() : margin.Top) + child->Height);
  }
  // In a styled group 200 wide with padding of 4 on each side, a fixed child of 60 and a
  // stretching one with a left margin of 2, used is 8 + 60 + 2 = 70 and the second child gets 130.
  // It runs from 66 to 196, which leaves the padding of 4.
  ShareOut<kAcross>(*stretching, Width - used, IsDynamicWidth);

  float cursor = X + padding.Left;
  for (ILayoutElement* child : children) {
    const float gap = gapBefore(child);
    // A group solved only at this point had no final height in the first pass, so the content is
    // measured again.
    if (solved.Place(*child, kAcross, cursor + gap))
      content_.y = std::max(content_.y, child->Height + padding.Vertical());
    content_.x += child->Width;
    cursor += gap + child->Width;
  }
  content_.y += maxTop;
}

void Vertical::OnCalculateLayout() {
  const bool styled = HasStyle();
  const auto gapBefore = [&](const ILayoutElement* child) {
    return styled && child == children.front() ? 0 : child->Margin.Top;
  };
  const float available = Width - padding.Left - padding.Right;
  float used = padding.Vertical();
  content_ = {Width, used};
  PooledList<ILayoutElement*> stretching;
  SolvedGroups solved;

  for (ILayoutElement* child : children) {
    // Styled groups ignore the side margins of their children. In an unstyled one, 200 wide
    // without padding, a stretching child with 4 on each side gets 192. Bottom margins don't count
    // in either.
    const float gap = gapBefore(child), sides = styled ? 0 : child->Margin.Horizontal();
    content_.y += gap;
    used += gap;
    child->X = X + padding.Left + (styled ? 0 : child->Margin.Left);
    // Nested groups need their width before they are solved, as the size of their content may
    // follow from it.
    if (child->StretchWidth) child->Width = kAcross.Clamp(*child, available - sides);
    if (child->Height > 0)
      used += child->Height = kDown.Clamp(*child, child->Height);
    else if (child->StretchHeight)
      stretching->push_back(child);
    else if (BasicGUILayout* group = child->AsGroup())
      used += solved.Solve(*group, kDown);
    content_.x = std::max(content_.x, sides + child->Width);
  }
  ShareOut<kDown>(*stretching, Height - used, IsDynamicHeight);

  float cursor = Y + padding.Top;
  for (ILayoutElement* child : children) {
    const float gap = gapBefore(child);
    // As in a row, a group solved this late can still widen the content.
    if (solved.Place(*child, kDown, cursor + gap))
      content_.x = std::max(content_.x, child->Width + padding.Horizontal());
    content_.y += child->Height;
    cursor += gap + child->Height;
  }
}

// ---- adjusting what is solved ----

bool BasicGUILayout::AdjustAlong(const LayoutAxis& axis, float shift, float growth) {
  int stretching = 0;
  for (ILayoutElement* child : children) {
    axis.Shift(*child, shift);
    stretching += child->*axis.stretch;
  }
  if (growth == 0) return true;

  // Each stretching child takes its share of what those before it have left.
  const auto share = [&](bool apply) {
    // Runs once as a trial and once for real. What a child refuses goes only to those after it:
    // shrinking two children of 100 by 15 works if the first stops at 95, as the second then takes
    // 10, but fails if it is the second that stops there.
    float rest = growth;
    int left = stretching;
    for (ILayoutElement* child : children) {
      // Children that don't stretch move as well, by all that those before them have gained or
      // lost.
      if (apply) axis.Shift(*child, growth - rest);
      if (!(child->*axis.stretch)) continue;
      const float old = child->*axis.size, size = axis.Clamp(*child, old + rest / float(left--));
      rest -= size - old;
      if (!apply) continue;
      // The new size must be in place before the group's own children are adjusted, as
      // AdjustAcross compares them with it.
      child->*axis.size = size;
      axis.AdjustIfGroup(*child, 0, size - old);
    }
    return rest;
  };
  // The sizes are untouched when the trial fails, though the shift above has been made. With no
  // stretching child, the whole growth is left over and this fails.
  if (std::fabs(share(false)) > .1f) return false;
  share(true);
  // BeginScrolling compares the content with the group again after adjusting, so the total has to
  // follow.
  content_.*axis.part += growth;
  return true;
}

bool BasicGUILayout::AdjustAcross(const LayoutAxis& axis, float shift, float growth) {
  for (ILayoutElement* child : children) axis.Shift(*child, shift);
  if (growth == 0) return true;

  const float pad = parent ? 0 : (padding.*axis.sides)();
  // Across the direction of the group each child spans the whole size, so the growth isn't
  // divided. Stretching children are tested at the size they would get, the others at the one they
  // have, and a single misfit stops the resizing of all.
  const bool fits = std::ranges::all_of(children, [&](const ILayoutElement* child) {
    const float size = pad + child->*axis.size;
    return (child->*axis.stretch ? axis.Clamp(*child, size + growth) : size) <= this->*axis.size + kRounding;
  });
  if (!fits) return false;
  for (ILayoutElement* child : children) {
    if (!(child->*axis.stretch)) continue;
    const float old = child->*axis.size;
    child->*axis.size = axis.Clamp(*child, old + growth);
    axis.AdjustIfGroup(*child, 0, child->*axis.size - old);
  }
  content_.*axis.part += growth;
  return true;
}

// A row divides a change of width among its children but passes a change of height to each in
// full; a column does the reverse.
bool Horizontal::AdjustChildrenWidth(float xOffset, float wOffset) {
  return AdjustAlong(kAcross, xOffset, wOffset);
}
bool Horizontal::AdjustChildrenHeight(float yOffset, float hOffset) {
  return AdjustAcross(kDown, yOffset, hOffset);
}
bool Vertical::AdjustChildrenWidth(float xOffset, float wOffset) {
  return AdjustAcross(kAcross, xOffset, wOffset);
}
bool Vertical::AdjustChildrenHeight(float yOffset, float hOffset) {
  return AdjustAlong(kDown, yOffset, hOffset);
}

// ---- overflow ----

Vec2 BasicGUILayout::ScrollPosition() {
  // The position is kept as control state and so lasts from event to event. The id is set in
  // BeginScrolling, which must have run before.
  const GUIPoint& point = XGUIUtility::GetStateObject<GUIPoint>(scrollViewControlId);
  return {point.X, point.Y};
}

void BasicGUILayout::SetScrollPosition(Vec2 position) {
  XGUIUtility::GetStateObject<GUIPoint>(scrollViewControlId) = {position.x, position.y};
}

void BasicGUILayout::BeginOverflow() {
  const LayoutOverflowMode mode = OverflowMode();
  if (mode == LayoutOverflowMode::Scroll) BeginScrolling();
  if (mode != LayoutOverflowMode::Hidden) return;
  const GuiStyle* none = GuiStyle::Empty().Get();
  // With nothing to scroll, the view only cuts off, and leaves the wheel to the views around it.
  Gui::BeginScrollView(Rect(), {}, Rect(), none, none);
}

void BasicGUILayout::BeginScrolling() {
  // Functions and not values, as adjusting the children changes the content in between.
  const auto tooWide = [&] { return content_.x > Width + kRounding; };
  const auto tooHigh = [&] { return content_.y > Height + kRounding; };
  const GuiStyle& hBar = OptionalStyle(HorizontalScrollbar).Or(XGUI::Skin->horizontalScrollbar);
  const GuiStyle& vBar = OptionalStyle(VerticalScrollbar).Or(XGUI::Skin->verticalScrollbar);

  // The children give up the room of each bar, which can make the other one needless.
  const bool needH = tooWide();
  bool showH = needH, showV = tooHigh();
  if (showV && AdjustChildrenWidth(0, -vBar.fixedWidth) && !tooWide()) showH = false;
  if (needH && AdjustChildrenHeight(0, -hBar.fixedHeight) && !tooHigh()) showV = false;

  const GuiStyle* none = GuiStyle::Empty().Get();
  scrollViewControlId = XGUIUtility::GetControlID(platform::GuiFocus::Passive);
  // The children's places are in the same coordinates as the group's, so the content starts at X
  // and Y and not at zero. A bar that isn't needed gets the empty style.
  SetScrollPosition(Gui::BeginScrollView(Rect(), ScrollPosition(), {X, Y, content_.x, content_.y},
                                         showH ? &hBar : none, showV ? &vBar : none));
}

void BasicGUILayout::EndOverflow() {
  // Must give the same mode as in BeginOverflow, or the views would be opened and closed unevenly.
  const LayoutOverflowMode mode = OverflowMode();
  if (mode == LayoutOverflowMode::None) return;
  Gui::EndScrollView();
  GuiEvent& event = Gui::Event();
  if (mode != LayoutOverflowMode::Scroll || event.type != GuiEvent::MouseDrag) return;
  // Dragging the content itself scrolls only in the Game skin, and only from inside the group.
  if (XGUI::SkinType() != SkinTarget::Game || !Rect().Contains(event.position)) return;
  // Subtracting makes the content follow the pointer: a drag of 5 to the right lowers the
  // horizontal position by 5. The next BeginScrolling picks it up.
  SetScrollPosition(ScrollPosition() - EventEx::GetDelta(event));
  event.Use();
}

}  // namespace Engine::Ambrel::GUIExtensions
