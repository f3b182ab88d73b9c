#include "platform/canvas/lists/recycling_view.h"

#include <algorithm>
#include <cmath>

#include "base/methods.h"
#include "platform/canvas/rect_measures.h"
#include "platform/scene/templates.h"

namespace platform {
namespace {

constexpr int kMostInLine = 100;
constexpr int kMostShown = 5000;  // however large the view claims to be

float SaneLength(float length) { return length >= 1 ? std::min(length, 1e6f) : 1; }

}  // namespace

void RecyclingItem::SetSize(int axis, float size) { SetSizeAlong(*object, axis, size); }

// ---- what callers ask for ----

void RecyclingView::Init(int count, Provider provider, int startIndex) {
  if (!content || itemTemplates.empty() || !itemTemplates[0])
    throw std::logic_error(object->Path() + ": a recycling view needs content and an item template");
  InRange(count, {0, kMostItems}, "count");
  provider_ = std::move(provider);
  vertical = !horizontal;
  started_ = true;
  for (const Ref<SceneObject>& original : std::vector(itemTemplates))
    if (original && original->IsActive()) original->SetActive(false);
  SetItemCount(count, std::max(startIndex, 0));
}

Ref<RecyclingItem> RecyclingView::NewItem(std::string_view templateName) {
  const auto original = std::ranges::find_if(
      itemTemplates, [&](Ref<SceneObject> one) { return one && one->name == templateName; });
  if (original == itemTemplates.end() || !content) return {};

  // Prefers the item that showed this index last, then one that is still switched on.
  const auto worth = [&](const RecyclingItem& item) {
    return 2 * (item.index_ == asked_) + item.object->ActiveSelf();
  };
  Ref<RecyclingItem> item;
  for (const Ref<RecyclingItem>& one : items_) {
    if (!one || one->use_ != RecyclingItem::Use::Spare || one->template_ != *original) continue;
    if (!item || worth(*one) > worth(*item)) item = one;
  }
  if (!item) {
    const Ref<SceneObject> from = *original;
    item = Instantiate(from, content)->GetOrAdd<RecyclingItem>();
    item->view_ = this;
    item->template_ = from;
    std::erase(items_, nullptr);
    items_.push_back(item);
  }
  item->use_ = RecyclingItem::Use::HandedOut;
  item->index_ = asked_;
  item->object->SetActive(true);
  return item;
}

void RecyclingView::SetItemCount(int count, int startIndex) {
  count_ = InRange(count, {0, kMostItems}, "count");
  stale_ = true;
  startIndex < 0 ? Update() : MoveToItem(startIndex);
}

void RecyclingView::MoveToItem(int index, float offset) {
  jumpOffset_ = InRange(offset, {-1e9, 1e9}, "offset");
  jumpIndex_ = std::max(index, 0);
  stale_ = true;
  Update();
}

void RecyclingView::RefreshShownItems() {
  stale_ = true;
  Update();
}

void RecyclingView::OnItemSizeChanged(int index) {
  const Ref<RecyclingItem> item = ShownItem(index);
  if (!item || !content) return;
  Measure(index / perLine_, *item->object);
  Update();
}

Ref<RecyclingItem> RecyclingView::ShownItem(int index) const {
  return index < 0 ? nullptr : ShownItemAt(index - firstLine_ * perLine_);
}

Ref<RecyclingItem> RecyclingView::ShownItemAt(int position) const {
  return position >= 0 && position < ShownCount() ? shown_[std::size_t(position)] : nullptr;
}

void RecyclingView::OnEndDrag(PointerEventData& data) {
  ScrollRect::OnEndDrag(data);
  if (data.button == PointerButton::Left && onEndDrag) onEndDrag(data);
}

void RecyclingView::OnLateFrame() {
  ScrollRect::OnLateFrame();
  Update();
}

// ---- keeping the view filled ----

void RecyclingView::Update() {
  if (!started_ || updating_ || !content || itemTemplates.empty() || !itemTemplates[0]) return;
  NeedRect(*content);
  updating_ = true;
  Guarded([&] {
    if (std::exchange(stale_, false) || perLine_ != ItemsPerLine()) StartOver();
    Fill();
    if (misplaced_ && content) PlaceItems();
  });
  updating_ = false;
}

void RecyclingView::StartOver() {
  const int oldLines = lines_.Count();
  Drop(0, ShownCount());
  const float usual = SaneLength(LineLength(*itemTemplates[0]));
  if (usual != lines_.Usual()) lines_.Reset(usual);
  perLine_ = ItemsPerLine();
  lines_.Resize((count_ + perLine_ - 1) / perLine_);
  firstLine_ = 0;
  SizeContent();
  if (jumpIndex_ >= 0) return Jump(std::exchange(jumpIndex_, -1), jumpOffset_);
  if (lines_.Count() < oldLines) ScrollTo(Scrolled());  // the view may stand far beyond the new end
}

void RecyclingView::Jump(int index, float offset) {
  const int line = std::clamp(index / perLine_, 0, std::max(lines_.Count() - 1, 0));
  StopMovement();
  // Filling corrects the lengths of lines, which may move the end.
  for (int tries = 0; tries < 8 && content && !stale_; ++tries) {
    const double end = lines_.Start(lines_.Count());
    SizeContent();
    ScrollTo(lines_.Start(line) - offset - (line == 0 ? PaddingBefore(Axis()) : 0));
    Fill();
    if (end == lines_.Start(lines_.Count())) break;
  }
}

void RecyclingView::Fill() {
  if (stale_ || !content || lines_.Count() == 0) return;
  if (!shown_.empty() && !Wants(firstLine_ + ShownLines(), true) && !Wants(firstLine_ - 1, false)) return;
  // Lines out of sight leave only now, when others come: their objects are reused without being switched off.
  DropLinesOutOfSight();
  if (shown_.empty()) {
    firstLine_ = lines_.LineAt(Scrolled());
    if (!AddLine(true)) return;
  }
  while (Wants(firstLine_ + ShownLines(), true))
    if (!AddLine(true)) return;
  while (Wants(firstLine_ - 1, false))
    if (!AddLine(false)) return;
}

bool RecyclingView::Wants(int line, bool behind) const {
  if (line < 0 || line >= lines_.Count() || ShownCount() >= kMostShown) return false;
  return behind ? lines_.Start(line) < Scrolled() + Room() : lines_.Start(line + 1) > Scrolled();
}

// False when the provider has changed or destroyed the view.
bool RecyclingView::AddLine(bool behind) {
  const int line = behind ? firstLine_ + ShownLines() : --firstLine_;
  const int first = line * perLine_, count = std::min(perLine_, count_ - first);
  const std::size_t at = behind ? shown_.size() : 0;
  shown_.insert(shown_.begin() + std::ptrdiff_t(at), std::size_t(count), nullptr);
  misplaced_ = true;
  for (int place = 0; place < count; ++place) {
    const Ref<RecyclingItem> item = shown_[at + std::size_t(place)] = Ask(first + place);
    if (stale_ || !content || !Ref<RecyclingView>(this)) return false;
    if (item && place == 0) Measure(line, *item->object);
  }
  return true;
}

Ref<RecyclingItem> RecyclingView::Ask(int index) {
  Ref<RecyclingItem> item;
  asked_ = index;
  if (provider_) Guarded([&] { item = Provider(provider_)(index); }, object->name);
  asked_ = -1;
  if (!item || item->view_.Get() != this || item->use_ == RecyclingItem::Use::Shown) return {};
  item->use_ = RecyclingItem::Use::Shown;
  item->index_ = index;
  item->object->SetActive(true);
  return item;
}

void RecyclingView::DropLinesOutOfSight() {
  const double begin = Scrolled(), end = begin + Room();
  while (!shown_.empty() && lines_.Start(firstLine_ + 1) <= begin) {
    Drop(0, std::min(perLine_, ShownCount()));
    ++firstLine_;
  }
  while (!shown_.empty() && lines_.Start(firstLine_ + ShownLines() - 1) >= end)
    Drop((ShownLines() - 1) * perLine_, ShownCount());
}

void RecyclingView::Drop(int from, int to) {
  for (int i = from; i < to; ++i)
    if (const Ref<RecyclingItem> item = shown_[std::size_t(i)]) item->use_ = RecyclingItem::Use::Spare;
  shown_.erase(shown_.begin() + from, shown_.begin() + to);
  misplaced_ = true;
}

void RecyclingView::Measure(int line, const SceneObject& item) {
  const bool beforeOthers = line + 1 < firstLine_ + ShownLines() && lines_.Start(line) < Scrolled();
  const float growth = lines_.Set(line, SaneLength(LineLength(item)));
  if (beforeOthers) ScrollBy(growth);  // scrolls along, so that what is seen stays where it is
  misplaced_ = true;
}

// ---- places ----

void RecyclingView::PlaceItems() {
  misplaced_ = false;
  SizeContent();
  for (int i = 0; i < ShownCount(); ++i) {
    const Ref<RecyclingItem> item = shown_[std::size_t(i)];
    if (!item) continue;
    PlaceAcross(*item->object, i % perLine_);
    PlaceAlong(*item->object, Axis(), float(PaddingBefore(Axis()) + lines_.Start(firstLine_ + i / perLine_)));
  }
  for (std::size_t i = 0; i < items_.size(); ++i) {  // by index: SetActive calls hooks
    const Ref<RecyclingItem> item = items_[i];
    if (!item || item->use_ == RecyclingItem::Use::Shown) continue;
    item->use_ = RecyclingItem::Use::Spare;
    item->object->SetActive(false);
  }
}

void RecyclingView::PlaceAlong(SceneObject& item, int axis, float offset) {
  Rect rect = *item.GetRect();
  const float size = At(item.Size(), axis), pivot = At(rect.pivot, axis);
  At(rect.anchorMin, axis) = At(rect.anchorMax, axis) = float(axis);
  At(rect.sizeDelta, axis) = size;
  At(rect.position, axis) = axis ? -offset - size * (1 - pivot) : offset + size * pivot;
  item.SetRect(rect);
}

void RecyclingView::SizeContent() {
  const int axis = Axis();
  const float lastGap = lines_.Count() > 0 && itemTemplates.at(0) ? GapBehind(*itemTemplates[0]) : 0;
  Rect rect = *content->GetRect();
  At(rect.anchorMin, axis) = At(rect.anchorMax, axis) = At(rect.pivot, axis) = float(axis);
  At(rect.sizeDelta, axis) = float(lines_.Start(lines_.Count())) - lastGap + PaddingRound(axis);
  content->SetRect(rect);
}

double RecyclingView::Scrolled() const {
  const Vec2 position = content->GetRect()->position;
  return double(horizontal ? -position.x : position.y) - PaddingBefore(Axis());
}

void RecyclingView::ScrollBy(double way) {
  if (way != 0) Shift(horizontal ? Vec2{float(-way), 0} : Vec2{0, float(way)});
}

void RecyclingView::ScrollTo(double place) {
  const double first = -PaddingBefore(Axis()), hidden = At(content->Size(), Axis()) - Room();
  ScrollBy(std::max(first, std::min(place, first + hidden)) - Scrolled());
}

// ---- list and grid ----

float RecyclingListView::LineLength(const SceneObject& item) const {
  return At(item.Size(), Axis()) + GapBehind(item);
}

float RecyclingListView::GapBehind(const SceneObject& item) const {
  const Ref<RecyclingItem> settings = item.Get<RecyclingItem>();
  return settings ? settings->padding : 0;
}

void RecyclingListView::OnDestroy() {
  if (onDestroyed) onDestroyed(*this);
}

float RecyclingGridView::Step(int axis) const {
  const Vec2 cell = !itemTemplates.empty() && itemTemplates[0] ? itemTemplates[0]->Size() : Vec2{};
  return SaneLength(At(cell + spacing, axis));
}

int RecyclingGridView::ItemsPerLine() const {
  if (itemsPerLine > 0) return std::min(itemsPerLine, kMostInLine);
  const int across = 1 - Axis();
  const float fit = (At(View().Size() + spacing, across) - PaddingRound(across) + .001f) / Step(across);
  return fit >= 1 ? int(std::min(fit, float(kMostInLine))) : 1;
}

void RecyclingGridView::PlaceAcross(SceneObject& item, int placeInLine) const {
  const int across = 1 - Axis();
  PlaceAlong(item, across, PaddingBefore(across) + Step(across) * float(placeInLine));
}

void RecyclingGridView::OnDestroy() {
  if (onDestroyed) onDestroyed(*this);
}

DESCRIBE(RecyclingItem, Component) {
  FIELDS(padding);
  METHODS(View, ItemIndex, SetWidth, SetHeight);
}
DESCRIBE(RecyclingView, ScrollRect) {
  FIELDS(itemTemplates, padding);
  LOCALS(onEndDrag);
  METHODS(Init, NewItem, ItemCount, SetItemCount, MoveToItem, RefreshShownItems, OnItemSizeChanged, ShownItem,
          ShownCount, ShownItemAt);
}
DESCRIBE(RecyclingListView, RecyclingView) {}
DESCRIBE(RecyclingGridView, RecyclingView) {
  FIELDS(itemsPerLine, spacing);
  METHODS(RowOf, ColumnOf);
}

}  // namespace platform
