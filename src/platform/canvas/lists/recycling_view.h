// Lists and grids of any length that need only as many objects as can be seen. For each index that comes into
// sight, the view calls its provider, which takes an item and fills it:
//   list->Init(1000, [&](int index) { auto item = list->NewItem("row"); ...; return item; });
// Items run downwards, or to the right when `horizontal` is set. A provider may call anything: what it
// changes in the view takes effect in the next frame. An exception is logged and leaves a gap, as a null item
// does.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/canvas/lists/line_lengths.h"
#include "platform/canvas/scroll_rect.h"
#include "platform/gpu/sprite.h"

namespace platform {

class RecyclingView;

// Stands on every item; the view adds it where the template has none.
class RecyclingItem : public Component {
 public:
  RecyclingItem() { NeedRect(*object); }
  float padding = 0;  // in a list, the gap after the item

  Ref<RecyclingView> View() const { return view_; }
  int ItemIndex() const { return index_; }  // already while the provider fills it

  // In a list, call OnItemSizeChanged after changing a shown item's size.
  void SetWidth(float width) { SetSize(0, width); }
  void SetHeight(float height) { SetSize(1, height); }

 private:
  friend class RecyclingView;
  enum class Use : std::uint8_t { Spare, HandedOut, Shown };
  void SetSize(int axis, float size);

  Ref<RecyclingView> view_;
  Ref<SceneObject> template_;
  int index_ = -1;
  Use use_ = Use::Spare;
};

// Base of list and grid. Both consist of lines; a list's line is one item.
class RecyclingView : public ScrollRect {
 public:
  using Provider = Delegate<Ref<RecyclingItem>(int index)>;
  static constexpr int kMostItems = 10'000'000;

  std::vector<Ref<SceneObject>> itemTemplates;  // known by their names; the first gives the usual size
  Border padding;  // round all items
  Delegate<void(PointerEventData&)> onEndDrag;

  void Init(int count, Provider provider, int startIndex = 0);  // throws without content or templates
  Ref<RecyclingItem> NewItem(std::string_view templateName);  // for providers; null: no such template

  int ItemCount() const { return count_; }
  // Calls the provider again for all shown items. A start index below 0 keeps the scroll position.
  void SetItemCount(int count, int startIndex = -1);
  // Scrolls until the item begins `offset` after the view's first edge, as far as the ends allow.
  void MoveToItem(int index, float offset = 0);
  void RefreshShownItems();  // calls the provider again; each index gets its old object
  void OnItemSizeChanged(int index);  // moves the items after it

  // Items up to about a line beyond the edges count as shown.
  Ref<RecyclingItem> ShownItem(int index) const;  // null when it is not shown
  int ShownCount() const { return int(shown_.size()); }
  Ref<RecyclingItem> ShownItemAt(int position) const;  // 0 to ShownCount() - 1; else null

  void OnEndDrag(PointerEventData& data) override;
  void OnLateFrame() override;

 protected:
  RecyclingView() { horizontal = false; }
  int Axis() const { return horizontal ? 0 : 1; }
  float PaddingBefore(int axis) const { return axis ? padding.top : padding.left; }
  float PaddingRound(int axis) const {
    return axis ? padding.top + padding.bottom : padding.left + padding.right;
  }
  static void PlaceAlong(SceneObject& item, int axis, float offset);  // from the left or the top

  virtual int ItemsPerLine() const = 0;
  virtual float LineLength(const SceneObject& item) const = 0;  // with the gap after it
  virtual float GapBehind(const SceneObject& item) const = 0;
  virtual void PlaceAcross(SceneObject& /*item*/, int /*placeInLine*/) const {}

 private:
  void Update();
  void StartOver();
  void Jump(int index, float offset);
  void Fill();
  bool Wants(int line, bool behind) const;
  bool AddLine(bool behind);
  Ref<RecyclingItem> Ask(int index);
  void DropLinesOutOfSight();
  void Drop(int from, int to);
  void Measure(int line, const SceneObject& item);
  void PlaceItems();
  void SizeContent();

  int ShownLines() const { return (ShownCount() + perLine_ - 1) / perLine_; }
  double Scrolled() const;  // where among the lines the view begins
  float Room() const { return At(View().Size(), Axis()); }
  void ScrollBy(double way);
  void ScrollTo(double place);  // within the ends

  Provider provider_;
  int count_ = 0, perLine_ = 1, firstLine_ = 0;
  int asked_ = -1;  // the index that the provider is filling
  LineLengths lines_;
  std::vector<Ref<RecyclingItem>> items_;  // all that were made
  std::vector<Ref<RecyclingItem>> shown_;  // whole lines from `firstLine_` on; null in a gap

  // What the next update has to do.
  bool started_ = false, updating_ = false, stale_ = false, misplaced_ = false;
  int jumpIndex_ = -1;
  float jumpOffset_ = 0;
};

// Items of several templates and any sizes, one after the other.
class RecyclingListView : public RecyclingView {
 public:
  static inline Delegate<void(RecyclingListView&)> onDestroyed;  // of any list
  void OnDestroy() override;

 protected:
  int ItemsPerLine() const override { return 1; }
  float LineLength(const SceneObject& item) const override;
  float GapBehind(const SceneObject& item) const override;
};

// Cells as large as the first template, several to a line.
class RecyclingGridView : public RecyclingView {
 public:
  static inline Delegate<void(RecyclingGridView&)> onDestroyed;  // of any grid
  int itemsPerLine = 0;  // 0: as many as fit
  Vec2 spacing;

  int RowOf(int index) const { return horizontal ? index % ItemsPerLine() : index / ItemsPerLine(); }
  int ColumnOf(int index) const { return horizontal ? index / ItemsPerLine() : index % ItemsPerLine(); }
  void OnDestroy() override;

 protected:
  int ItemsPerLine() const override;
  float LineLength(const SceneObject&) const override { return Step(Axis()); }
  float GapBehind(const SceneObject&) const override { return At(spacing, Axis()); }
  void PlaceAcross(SceneObject& item, int placeInLine) const override;

 private:
  float Step(int axis) const;
};

}  // namespace platform
