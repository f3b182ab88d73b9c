// A button that opens a list of options. The list is a copy of a template with one toggle in it, which is
// copied for each option.
#pragma once

#include "platform/canvas/buttons.h"
#include "platform/canvas/label.h"

namespace platform {

struct DropdownOption {
  std::string text;
  Shared<Sprite> image;
};

class Dropdown : public Selectable, public ClickHandler {
 public:
  Ref<SceneObject> listTemplate;  // inactive
  Ref<Label> captionText, itemText;  // on the button; in the list template
  Ref<Image> captionImage, itemImage;
  std::vector<DropdownOption> options;
  int value = 0;
  Delegate<void(int)> onValueChanged;

  void SetValue(int option, bool tell = true);
  virtual void Show();
  virtual void Hide();
  bool IsOpen() const { return bool(list_); }

  void OnEnable() override;
  void OnDisable() override;
  void OnAnimated() override;
  void OnPointerClick(PointerEventData& data) override;
  void OnSubmit(BaseEventData& data) override;
  void OnCancel(BaseEventData& data) override;

 private:
  void ShowCaption();
  void AddItem(SceneObject& item, int option);
  Ref<SceneObject> list_, blocker_;  // the blocker covers all but the list, and closes it when tapped
};

}  // namespace platform
