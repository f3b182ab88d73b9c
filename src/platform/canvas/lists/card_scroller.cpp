#include "platform/canvas/lists/card_scroller.h"

#include <algorithm>
#include <cmath>

#include "base/methods.h"
#include "platform/motion/tween.h"
#include "platform/scene/templates.h"
#include "platform/scene/time.h"

namespace platform {
namespace {

constexpr float kFlingSeconds = .2f;  // released cards fly as far as their speed takes them in this time
constexpr float kGive = .3f;  // fraction of a finger's way beyond the ends that cards follow

}  // namespace

// ---- the position ----

void ScrollPositionController::SetDataCount(int count) {
  count_ = InRange(count, {0, 1e6}, "count");
  target_ = std::min(target_, int(Last()));
  if (state_ == State::Resting) position_ = std::min(position_, Last());
}

void ScrollPositionController::ScrollTo(int index, float seconds) {
  state_ = State::Gliding;
  target_ = std::clamp(index, 0, int(Last()));
  from_ = position_;
  seconds_ = seconds;
  elapsed_ = 0;
}

void ScrollPositionController::SnapNear(float position) {
  ScrollTo(position > 0 ? int(std::round(std::min(position, Last()))) : 0, snapSeconds);
}

std::optional<float> ScrollPositionController::CardsAt(const PointerEventData& data) const {
  const auto point = ScreenToLocal(*object, data.position, data.PressCamera());
  if (!point || data.button != PointerButton::Left) return std::nullopt;
  const float cards = (horizontal ? -point->x : point->y) / cardDistance;
  return std::isfinite(cards) ? std::optional(cards) : std::nullopt;
}

void ScrollPositionController::OnBeginDrag(PointerEventData& data) {
  const auto cards = CardsAt(data);
  if (!cards) return;
  state_ = State::Dragged;
  grip_ = *cards;
  from_ = lastPosition_ = position_;
  speed_ = 0;
}

void ScrollPositionController::OnDrag(PointerEventData& data) {
  const auto cards = CardsAt(data);
  if (!cards || state_ != State::Dragged) return;
  const float wanted = from_ + *cards - grip_, within = std::clamp(wanted, 0.f, Last());
  position_ = within + std::clamp((wanted - within) * kGive, -1.f, 1.f);
}

void ScrollPositionController::OnEndDrag(PointerEventData& data) {
  if (state_ == State::Dragged && data.button == PointerButton::Left)
    SnapNear(position_ + speed_ * kFlingSeconds);
}

void ScrollPositionController::OnDisable() {
  if (state_ == State::Dragged) SnapNear(position_);
}

void ScrollPositionController::OnFrame() {
  const float seconds = Time::UnscaledDelta();
  if (state_ == State::Dragged && seconds > 0) {
    const float now = (position_ - lastPosition_) / seconds;
    lastPosition_ = position_;
    speed_ += (now - speed_) * std::min(seconds * 10, 1.f);
  }
  if (state_ != State::Gliding) return;
  elapsed_ += seconds;
  if (elapsed_ < seconds_) {
    position_ = std::lerp(from_, float(target_), Eased(Ease::OutCubic, elapsed_ / seconds_));
    return;
  }
  position_ = float(target_);
  state_ = State::Resting;
  if (count_ > 0 && onItemSelected) onItemSelected(target_);
}

// ---- the cells ----

void CardScroller::OnCreate() {
  if (!scrollPositionController) {
    const auto found = object->GetInChildren<ScrollPositionController>(true);
    scrollPositionController = found.empty() ? object->Add<ScrollPositionController>() : found[0];
  }
  if (cellTemplate && cellTemplate->Parent() != TemplateRoot()) cellTemplate->SetActive(false);
}

void CardScroller::SetCardCount(int count) {
  scrollPositionController->SetDataCount(count);
  count_ = count;
  ShowCards();
}

void CardScroller::OnLateFrame() {
  if (scrollPositionController && scrollPositionController->Position() != shownPosition_) ShowCards();
}

Ref<SceneObject> CardScroller::Cell(std::size_t slot) {
  if (cells_[slot]) return cells_[slot];
  const Ref<SceneObject> cell = Instantiate(cellTemplate, cellContainer ? cellContainer : object);
  NeedRect(*cell);
  return cells_[slot] = cell;
}

void CardScroller::ShowCards() {
  shownPosition_ = scrollPositionController->Position();
  if (!cellTemplate) return;
  const int axis = scrollPositionController->horizontal ? 0 : 1;
  const float interval = std::clamp(cellInterval, .01f, 1.f);
  // Cards up to half a step beyond the edges are shown. Each keeps its cell while it is shown.
  const int first = int(std::ceil(shownPosition_ - cellOffset / interval - .5f));
  const int slots = int(1 / interval) + 2;
  cells_.resize(std::max(cells_.size(), std::size_t(slots)));
  const int cells = int(cells_.size());
  for (int index = first; index < first + cells && Ref<CardScroller>(this); ++index) {
    const auto slot = std::size_t((index % cells + cells) % cells);
    const float place = cellOffset + (float(index) - shownPosition_) * interval;
    if (index < 0 || index >= count_ || place > 1 + interval / 2) {
      if (cells_[slot]) cells_[slot]->SetActive(false);
      continue;
    }
    const Ref<SceneObject> cell = Cell(slot);
    Rect rect = *cell->GetRect();
    At(rect.anchorMin, axis) = At(rect.anchorMax, axis) = axis ? 1 - place : place;
    At(rect.position, axis) = 0;
    cell->SetRect(rect);
    cell->SetActive(true);
    UpdateCell(*cell, index, place);
  }
}

DESCRIBE(ScrollPositionController, Component) {
  FIELDS(horizontal, cardDistance, snapSeconds);
  LOCALS(onItemSelected);
  INTERFACES(DragHandler);
  METHODS(Position, ScrollTo);
}
DESCRIBE(CardScroller, Component) {
  FIELDS(scrollPositionController, cellTemplate, cellContainer, cellInterval, cellOffset);
  RANGE(cellInterval, .01, 1);
  RANGE(cellOffset, 0, 1);
}

}  // namespace platform
