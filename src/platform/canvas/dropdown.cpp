#include "platform/canvas/dropdown.h"

#include "base/methods.h"
#include "platform/canvas/event_system.h"
#include "platform/input/input.h"
#include "platform/scene/templates.h"

namespace platform {
namespace {

constexpr int kListOrder = 30000;  // above all other canvases

void Raise(SceneObject& object, int order) {
  const Ref<Canvas> canvas = object.GetOrAdd<Canvas>();
  canvas->overrideSorting = true;
  canvas->sortingOrder = order;
  object.GetOrAdd<GraphicRaycaster>();
}

// The component of `copy` that corresponds to `part` of `original`, or null.
template <class T>
Ref<T> Counterpart(const SceneObject& original, SceneObject& copy, Ref<T> part) {
  if (!part) return {};
  const std::string path = part->object->Path(), start = original.Path();
  if (path == start) return copy.Get<T>();
  const Ref<SceneObject> found =
      path.starts_with(start) ? copy.Child(path.substr(start.size() + 1)) : nullptr;
  return found ? found->Get<T>() : nullptr;
}

}  // namespace

void Dropdown::SetValue(int option, bool tell) {
  option = std::clamp(option, 0, std::max(0, int(options.size()) - 1));
  const bool changed = std::exchange(value, option) != option;
  ShowCaption();
  if (changed && tell && onValueChanged) onValueChanged(option);
}

void Dropdown::ShowCaption() {
  const bool any = value >= 0 && value < int(options.size());
  const DropdownOption& option = any ? options[std::size_t(value)] : DropdownOption{};
  if (captionText) captionText->SetText(option.text);
  if (!captionImage) return;
  captionImage->SetSprite(option.image);
  captionImage->SetEnabled(bool(option.image));
}

void Dropdown::AddItem(SceneObject& item, int option) {
  const DropdownOption shown = options.at(std::size_t(option));
  item.name = "Item " + std::to_string(option);
  const float height = item.Size().y;
  item.SetLocalPosition(item.LocalPosition() - Vec3{0, height * float(option), 0});
  const SceneObject& original = *listTemplate->GetInChildren<Toggle>(true).at(0)->object;
  if (const Ref<Label> text = Counterpart(original, item, itemText)) text->SetText(shown.text);
  if (const Ref<Image> image = Counterpart(original, item, itemImage)) image->SetSprite(shown.image);
  const Ref<Toggle> toggle = item.Get<Toggle>();
  toggle->SetIsOn(option == value, false);
  toggle->onValueChanged = [self = Ref<Dropdown>(this), option](bool) {
    if (self) self->SetValue(option);
    if (self) self->Hide();
  };
  item.SetActive(true);
}

void Dropdown::Show() {
  if (list_ || !IsRunning() || !IsInteractable() || !listTemplate) return;
  if (listTemplate->GetInChildren<Toggle>(true).empty())
    throw std::logic_error(object->Path() + ": the list needs a toggle to copy");
  const Ref<SceneObject> list = list_ = Instantiate(listTemplate, listTemplate->Parent());
  list->name = "Dropdown List";
  const Ref<SceneObject> item = list->GetInChildren<Toggle>(true).at(0)->object, content = item->Parent();
  item->SetActive(false);
  NeedRect(*content);
  Rect rect = *content->GetRect();
  rect.sizeDelta.y += item->Size().y * float(int(options.size()) - 1);
  content->SetRect(rect);
  for (int i = 0; i < int(options.size()); ++i) AddItem(*Instantiate(item, content), i);

  const Ref<Canvas> canvas = object->GetInParents<Canvas>();
  if (canvas) {
    blocker_ = SceneObject::Create("Blocker", canvas->Root()->object);
    blocker_->SetRect({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {}});
    blocker_->Add<Image>()->SetColor({0, 0, 0, 0});
    blocker_->Add<Button>()->onClick = {this, &Dropdown::Hide};
    Raise(*blocker_, kListOrder - 1);
  }
  list->SetActive(true);
  Raise(*list, kListOrder);
}

void Dropdown::Hide() {
  Destroy(std::exchange(list_, {}));
  Destroy(std::exchange(blocker_, {}));
  if (IsRunning()) Select();
}

void Dropdown::OnEnable() {
  Selectable::OnEnable();
  if (listTemplate) listTemplate->SetActive(false);
  ShowCaption();
}
void Dropdown::OnDisable() {
  if (list_) Hide();
  Selectable::OnDisable();
}
void Dropdown::OnAnimated() {
  Selectable::OnAnimated();
  ShowCaption();
}
void Dropdown::OnPointerClick(PointerEventData& data) {
  if (MayAct(data)) Show();
}
void Dropdown::OnSubmit(BaseEventData&) { Show(); }
void Dropdown::OnCancel(BaseEventData&) {
  if (!list_) return;
  Input::Take(Key::Back);
  Hide();
}

DESCRIBE(DropdownOption) { FIELDS(text, image); }
DESCRIBE(Dropdown, Selectable) {
  FIELDS(listTemplate, captionText, itemText, captionImage, itemImage, options, value);
  LOCALS(onValueChanged);
  INTERFACES(ClickHandler);
  METHODS(Show, Hide, IsOpen);
  METHOD("SetValue", [](Dropdown& self, int option) { self.SetValue(option); });
  METHOD("AddValueChanged",
         [](Dropdown& self, Delegate<void(int)> called) { self.onValueChanged += called; });
}

}  // namespace platform
