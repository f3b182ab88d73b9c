// The platform's controls as the game's screens use them.
#pragma once

#include "platform/canvas/buttons.h"
#include "platform/canvas/event_system.h"
#include "platform/canvas/scroll_rect.h"

class QirButton : public platform::Button {
 public:
  // Set by scripts. Hears every click, also on a button that is out of use.
  static inline platform::Delegate<void(int soundId)> SoundPlayEvent;
  static void Release() { SoundPlayEvent = nullptr; }

  int SoundId = 100000;

  void SetGray(bool bo);
  void SetGrayWithInteractable(bool bo);  // a gray one is out of use
  bool IsGray();  // never without a graphic

  void OnPointerClick(platform::PointerEventData& data) override;
};

class QirScrollRect : public platform::ScrollRect {
 public:
  bool IsActive() const override;  // not while its content is hidden by scale
};

class QirGraphicRaycaster : public platform::GraphicRaycaster {};  // marks the game's own canvases
