/*
 * Stores what scripts ask for until OnLateFrame finds a controller, then applies a new count
 * before a pending scroll, and shifts indices by one between scripts and the base class.
 */
#include "ui/components/lists/scroll_card_view.h"

#include "base/methods.h"

using namespace platform;

void ScrollCardView::SetMoveEndEvent(Delegate<void(int)> callback) {
  cellSelectedEvent = std::move(callback);
}

void ScrollCardView::UpdateDataCount(int count) {
  dataCount_ = InRange(count, {0, 1e6}, "count");
  _updateFign = true;
}

void ScrollCardView::ScrollToByIndex(int index, float duration) {
  // Tested against the stored count, which may not have reached the cards yet, so both calls can
  // come in one frame. With 5 cards, 5 becomes 4, while 0 and 6 are dropped.
  if (index < 1 || index > dataCount_) return;
  _toScrollToIndex = index - 1;
  _toScrollToDuration = duration;
}

void ScrollCardView::OnLateFrame() {
  CardScroller::OnLateFrame();
  if (!scrollPositionController) return;
  // Only now: scripts may set their callback while the view has never been active, and has no controller.
  if (!std::exchange(listens_, true))
    scrollPositionController->onItemSelected += {this, &ScrollCardView::OnItemSelected};
  // The count goes first so that the scroll can aim at a card that has just been added.
  if (std::exchange(_updateFign, false)) SetCardCount(dataCount_);
  if (_toScrollToIndex >= 0 && scrollPositionController)
    scrollPositionController->ScrollTo(std::exchange(_toScrollToIndex, -1), _toScrollToDuration);
}

void ScrollCardView::UpdateCell(SceneObject& cell, int index, float place) {
  if (cellUpdateEvent) cellUpdateEvent(&cell, index + 1, place);
}

void ScrollCardView::OnItemSelected(int index) {
  if (cellSelectedEvent) cellSelectedEvent(index + 1);
}

DESCRIBE(ScrollCardView, CardScroller) {
  LOCALS(cellUpdateEvent);
  METHODS(SetMoveEndEvent, UpdateDataCount, UpdateAllData, ScrollToByIndex);
}
