// The button, scroll view and raycaster of the game's screens, built on the platform's.
#pragma once

#include "platform/canvas/buttons.h"
#include "platform/canvas/event_system.h"
#include "platform/canvas/scroll_rect.h"

class QirButton : public platform::Button {
 public:
  // Set by scripts. Called at every click, also on a disabled button.
  static inline platform::Delegate<void(int soundId)> SoundPlayEvent;
  static void Release() { SoundPlayEvent = nullptr; }

  int SoundId = 100000;

  void SetGray(bool bo);
  void SetGrayWithInteractable(bool bo);  // also disables a gray button
  bool IsGray();  // always false without a graphic

  void OnPointerClick(platform::PointerEventData& data) override;
};

class QirScrollRect : public platform::ScrollRect {
 public:
  bool IsActive() const override;  // false while its content is scaled to 0
};

class QirGraphicRaycaster : public platform::GraphicRaycaster {};  // marks the game's own canvases
