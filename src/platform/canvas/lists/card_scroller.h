// A carousel: cards that a finger pushes along and that come to rest with one of them chosen. The controller
// knows only the position, counted in cards; the scroller shows the cards round it on a few cells.
#pragma once

#include <vector>

#include "platform/canvas/events.h"
#include "platform/canvas/rects.h"

namespace platform {

class ScrollPositionController : public Component, public DragHandler {
 public:
  ScrollPositionController() { NeedRect(*object); }
  bool horizontal = true;  // else later cards lie below
  float cardDistance = 200;  // units that a finger moves for one card
  float snapSeconds = .3f;
  Delegate<void(int index)> onItemSelected;  // the cards have come to rest, after a drag or a ScrollTo

  float Position() const { return position_; }  // 2: the third card is the chosen one
  void SetDataCount(int count);
  void ScrollTo(int index, float seconds);

  void OnBeginDrag(PointerEventData& data) override;
  void OnDrag(PointerEventData& data) override;
  void OnEndDrag(PointerEventData& data) override;
  void OnDisable() override;
  void OnFrame() override;

 private:
  enum class State : std::uint8_t { Resting, Dragged, Gliding };
  std::optional<float> CardsAt(const PointerEventData& data) const;
  float Last() const { return float(std::max(count_ - 1, 0)); }
  void SnapNear(float position);

  State state_ = State::Resting;
  int count_ = 0, target_ = 0;
  float position_ = 0, lastPosition_ = 0, speed_ = 0;  // in cards; the speed in cards a second
  float from_ = 0, grip_ = 0;  // the position, and the finger, where the drag or glide began
  float seconds_ = 0, elapsed_ = 0;
};

// Beside or above its controller. Derived classes fill the cells.
class CardScroller : public Component {
 public:
  Ref<ScrollPositionController> scrollPositionController;  // null: found on or below this object, else added
  Ref<SceneObject> cellTemplate;
  Ref<SceneObject> cellContainer;  // null: this object
  // Places run from 0 to 1 across the container: the step from card to card, and the place of the chosen one.
  float cellInterval = .25f, cellOffset = .5f;

  void OnCreate() override;
  void OnLateFrame() override;

 protected:
  void SetCardCount(int count);  // and shows all cells anew
  // Called for each shown card when cards have moved or changed.
  virtual void UpdateCell(SceneObject& cell, int index, float place) = 0;

 private:
  void ShowCards();
  Ref<SceneObject> Cell(std::size_t slot);

  int count_ = 0;
  float shownPosition_ = 0;
  std::vector<Ref<SceneObject>> cells_;
};

}  // namespace platform
