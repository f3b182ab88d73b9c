// Base of controls: shows by colours, sprites or animations whether it is touched, chosen or out of use.
#pragma once

#include "platform/canvas/canvas.h"
#include "platform/canvas/events.h"
#include "platform/canvas/image.h"

namespace platform {

enum class SelectionState : int { Normal, Highlighted, Pressed, Selected, Disabled };
enum class Transition : int { None, ColorTint, SpriteSwap, Animation };

struct StateColors {  // tint the target graphic
  Color normal, highlighted{.96f, .96f, .96f, 1}, pressed{.78f, .78f, .78f, 1}, selected{.96f, .96f, .96f, 1},
      disabled{.78f, .78f, .78f, .5f};
  float fadeDuration = .1f;
};
struct StateSprites {  // null: the target's own
  Shared<Sprite> highlighted, pressed, selected, disabled;
};
struct StateTriggers {  // of the animator beside the control
  std::string normal = "Normal", highlighted = "Highlighted", pressed = "Pressed", selected = "Selected",
              disabled = "Disabled";
};

class Selectable : public Component,
                   public HoverHandler,
                   public PressHandler,
                   public SelectionHandler,
                   public GroupListener {
 public:
  bool interactable = true;
  Transition transition = Transition::ColorTint;
  Ref<Graphic> targetGraphic;  // null: the graphic beside it
  StateColors colors;
  StateSprites sprites;
  StateTriggers triggers;

  void SetInteractable(bool on);
  bool IsInteractable() const { return interactable && CanvasGroup::AllowInteraction(*object); }
  SelectionState State() const;
  void Select();

  void OnEnable() override;
  void OnDisable() override;
  void OnAnimated() override { ShowState(false); }
  void OnInteractionChanged() override { ShowState(false); }
  void OnPointerEnter(PointerEventData& data) override;
  void OnPointerExit(PointerEventData& data) override;
  void OnPointerDown(PointerEventData& data) override;
  void OnPointerUp(PointerEventData& data) override;
  void OnSelect(BaseEventData& data) override;
  void OnDeselect(BaseEventData& data) override;

 protected:
  virtual void ShowState(bool atOnce);
  bool MayAct(const PointerEventData& data) const;  // a left button or finger on a control in use

 private:
  Ref<Graphic> Target() const { return targetGraphic ? targetGraphic : object->Get<Graphic>(); }
  bool hovered_ = false, pressed_ = false, selected_ = false;
};

}  // namespace platform
