// A carousel for scripts, who number its cards from 1. Their calls take effect late in the frame.
#pragma once

#include "platform/canvas/lists/card_scroller.h"

class ScrollCardView : public platform::CardScroller {
 public:
  // Fills a cell; `position` runs from 0 to 1 across the view.
  platform::Delegate<void(platform::Ref<platform::SceneObject> cell, int index, float position)>
      cellUpdateEvent;

  void SetMoveEndEvent(platform::Delegate<void(int index)> callback);
  void UpdateDataCount(int count);
  void UpdateAllData() { UpdateDataCount(dataCount_); }
  void ScrollToByIndex(int index, float duration);  // ignored for an unknown card

  void OnLateFrame() override;

 private:
  void UpdateCell(platform::SceneObject& cell, int index, float place) override;
  void OnItemSelected(int index);

  platform::Delegate<void(int index)> cellSelectedEvent;
  int dataCount_ = 0;
  int _toScrollToIndex = -1;
  float _toScrollToDuration = 0;
  bool _updateFign = false, listens_ = false;
};
