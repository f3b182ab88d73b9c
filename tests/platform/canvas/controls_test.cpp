// Controls under a finger: buttons, toggles, sliders and scrolled lists.
#include "platform/canvas/dropdown.h"
#include "platform/canvas/scroll_rect.h"
#include "stage.h"
#include "support/caught_log.h"

namespace platform {
namespace {

class Controls : public Stage {
 protected:
  std::string heard;
  template <class T>
  Delegate<void(T)> Hear() {
    return [this](T value) { heard += std::to_string(value).substr(0, 5) + " "; };
  }
};

TEST_F(Controls, AButtonShowsItsState) {
  const auto object = Show(R"({"name": "button", "components": [{"class": "Image"}, {"class": "Button"}]})");
  const auto button = object->Get<Button>();
  button->colors.fadeDuration = 0;
  int clicks = 0;
  button->onClick += [&] { ++clicks; };
  const auto tint = [&] { return object->Get<Graphic>()->Tint(); };

  Down(100, 50);
  EXPECT_EQ(tint(), button->colors.pressed);
  Up(100, 50);
  EXPECT_EQ(tint(), button->colors.selected);
  events->SetSelected({});
  EXPECT_EQ(tint(), button->colors.normal);
  EXPECT_EQ(clicks, 1);

  button->SetInteractable(false);
  EXPECT_EQ(tint(), button->colors.disabled);
  Tap(100, 50);
  EXPECT_EQ(clicks, 1);
  button->SetInteractable(true);

  const auto group = canvas->object->Add<CanvasGroup>();
  group->interactable = false;
  Frame();
  EXPECT_EQ(tint(), button->colors.disabled) << "by the group above";
  Tap(100, 50);
  EXPECT_EQ(clicks, 1);
  group->interactable = true;
  Frame();
  Tap(100, 50);
  EXPECT_EQ(clicks, 2);

  button->transition = Transition::SpriteSwap;
  button->sprites.pressed = MakeSprite(Make<Texture>(4, 4));
  button->sprites.pressed->part = {0, 0, 2, 4};
  const auto drawnPart = [&] { return object->Get<Image>()->GetMesh().vertices.at(2).uv.x; };
  Down(100, 50);
  EXPECT_EQ(drawnPart(), .5f);
  Up(100, 50);
  EXPECT_EQ(drawnPart(), 1);
}

TEST_F(Controls, OneToggleOfAGroupIsOn) {
  const auto row = Show(
      R"({"name": "row", "rect": {"sizeDelta": [200, 100]}, "components": [{"class": "ToggleGroup"}], "children": [
    {"name": "a", "rect": {"position": [-50, 0], "sizeDelta": [50, 50]}, "components": [{"class": "Image"}, {"class": "Toggle", "group": "", "isOn": true}]},
    {"name": "b", "rect": {"position": [50, 0], "sizeDelta": [50, 50]}, "components": [{"class": "Image"}, {"class": "Toggle", "group": ""}]}]})");
  const auto a = row->Child(0)->Get<Toggle>(), b = row->Child(1)->Get<Toggle>();
  const auto now = [&] { return std::string(a->isOn ? "a" : "") + (b->isOn ? "b" : ""); };
  a->onValueChanged = b->onValueChanged = Hear<bool>();
  EXPECT_EQ(now(), "a");
  Tap(150, 50);
  EXPECT_EQ(now(), "b");
  EXPECT_EQ(heard, "0 1 ");
  Tap(150, 50);
  EXPECT_EQ(now(), "b") << "one stays on";
  row->Get<ToggleGroup>()->allowSwitchOff = true;
  Tap(150, 50);
  EXPECT_EQ(now(), "");
  a->isOn = true;  // as a script does
  a->OnAnimated();
  EXPECT_EQ(now(), "a");
  EXPECT_EQ(heard, "0 1 0 1 ");
  b->group = canvas->object->Add<ToggleGroup>();
  b->OnAnimated();
  b->SetIsOn(true);
  EXPECT_EQ(now(), "ab");
  EXPECT_EQ(row->Get<ToggleGroup>()->ActiveToggles(), std::vector{a}) << "the other one has left";

  row->Get<ToggleGroup>()->allowSwitchOff = false;
  a->onValueChanged = [](bool) { throw std::runtime_error("a script's"); };
  EXPECT_THROW(row->Get<ToggleGroup>()->SetAllTogglesOff(), std::runtime_error);
  EXPECT_FALSE(row->Get<ToggleGroup>()->allowSwitchOff);
}

TEST_F(Controls, AGroupKnowsItsHiddenToggles) {
  const auto window = Show(R"({"name": "window", "active": false, "children": [
    {"name": "a", "components": [{"class": "Toggle", "group": "tabs"}]},
    {"name": "b", "components": [{"class": "Toggle", "group": "tabs", "isOn": true}]},
    {"name": "alone", "components": [{"class": "Toggle", "isOn": true}]},
    {"name": "tabs", "components": [{"class": "ToggleGroup"}]}]})");
  const auto toggles = window->GetInChildren<Toggle>(true);
  for (const auto& toggle : toggles) toggle->onValueChanged = Hear<bool>();
  toggles[0]->SetIsOn(true);
  window->SetActive(true);
  EXPECT_TRUE(toggles[0]->isOn && !toggles[1]->isOn && toggles[2]->isOn);
  EXPECT_EQ(heard, "0 1 ");
  for (const int next : {1, 0}) {  // chosen while the other tab is hidden, then while it is hidden itself
    toggles[0]->object->SetActive(false);
    toggles[std::size_t(next)]->SetIsOn(true);
    toggles[0]->object->SetActive(true);
    EXPECT_TRUE(toggles[std::size_t(next)]->isOn && !toggles[std::size_t(1 - next)]->isOn) << next;
  }
  EXPECT_EQ(heard, "0 1 0 1 0 1 ");

  toggles[0]->onValueChanged = [&](bool) { toggles[0]->SetIsOn(true); };
  toggles[1]->SetIsOn(true);
  EXPECT_EQ(heard, "0 1 0 1 0 1 0 0 ") << "refused";

  CaughtLog log;
  toggles[0]->onValueChanged = [](bool) { throw std::runtime_error("this row has lost its data"); };
  toggles[0]->object->SetActive(false);
  toggles[1]->SetIsOn(true);
  EXPECT_EQ(heard, "0 1 0 1 0 1 0 0 1 ") << "whatever the hidden one does";

  toggles[0]->onValueChanged = {};
  window->SetActive(false);
  window->Child("tabs")->Get<ToggleGroup>()->SetAllTogglesOff();
  EXPECT_FALSE(toggles[0]->isOn || toggles[1]->isOn);
}

TEST_F(Controls, ASliderFollowsTheFinger) {
  const auto object = Show(R"({"name": "slider", "rect": {"sizeDelta": [100, 20]}, "components": [
      {"class": "Image"}, {"class": "Slider", "handle": "Handle", "fill": "Fill", "maxValue": 10, "wholeNumbers": true}],
    "children": [{"name": "Fill", "rect": {"sizeDelta": [0, 0]}}, {"name": "Handle", "rect": {"sizeDelta": [10, 20]}, "components": [{"class": "Image"}]}]})");
  const auto slider = object->Get<Slider>();
  slider->onValueChanged = Hear<float>();
  Tap(80, 50);  // on the track: the handle jumps there
  EXPECT_EQ(slider->value, 3);
  EXPECT_FLOAT_EQ(object->Child("Fill")->Size().x, 30);
  Down(83, 50);  // on the handle, a little beside its middle
  Move(103, 50);
  EXPECT_EQ(slider->value, 5);
  Move(500, 50);
  EXPECT_EQ(slider->value, 10);
  Up(500, 50);
  slider->direction = SlideDirection::RightToLeft;
  Tap(80, 50);
  EXPECT_EQ(slider->value, 7);
  EXPECT_EQ(heard, "3.000 5.000 10.00 7.000 ");
}

TEST_F(Controls, ADropdownOpensItsOptions) {
  const auto object =
      Show(R"({"name": "choice", "rect": {"sizeDelta": [80, 20]}, "components": [{"class": "Image"},
      {"class": "Dropdown", "listTemplate": "list", "captionText": "caption", "itemText": "list/item/text",
       "options": [{"text": "刀"}, {"text": "枪"}, {"text": "弓"}]}],
    "children": [{"name": "caption", "components": [{"class": "Label"}]},
      {"name": "list", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 0], "pivot": [0.5, 1], "sizeDelta": [0, 10]}, "children": [
        {"name": "item", "rect": {"anchorMin": [0, 1], "anchorMax": [1, 1], "pivot": [0.5, 1], "sizeDelta": [0, 10]},
         "components": [{"class": "Image"}, {"class": "Toggle"}],
         "children": [{"name": "text", "components": [{"class": "Label", "raycastTarget": false}]}]}]}]})");
  const auto choice = object->Get<Dropdown>();
  choice->onValueChanged = Hear<int>();
  EXPECT_EQ(choice->captionText->text, "刀");
  Tap(100, 50);
  EXPECT_TRUE(choice->IsOpen());
  const Ref<SceneObject> list = object->Child("Dropdown List");
  EXPECT_EQ(list->LocalPosition(), object->Child("list")->LocalPosition());
  Tap(100, 15);  // the third option, 10 high each
  EXPECT_EQ(choice->captionText->text, "弓");
  EXPECT_FALSE(choice->IsOpen());
  Tap(100, 50);
  Tap(10, 90);  // anywhere else
  EXPECT_FALSE(choice->IsOpen());
  EXPECT_FALSE(SceneObject::Find("Blocker"));
  EXPECT_EQ(heard, "2 ");
}

class Lists : public Controls {
 protected:
  Lists() {
    const auto list = Show(R"({"name": "list", "rect": {"sizeDelta": [100, 100]}, "components": [
        {"class": "Image"}, {"class": "ScrollRect", "content": "content", "horizontal": false, "verticalScrollbar": "bar"}],
      "children": [{"name": "content", "rect": {"anchorMin": [0, 1], "anchorMax": [1, 1], "pivot": [0.5, 1], "sizeDelta": [0, 300]}},
                   {"name": "bar", "rect": {"anchorMin": [1, 0], "anchorMax": [1, 1], "position": [20, 0], "sizeDelta": [10, 0]}, "components": [
                     {"class": "Image"}, {"class": "Scrollbar", "handle": "bar/handle", "direction": "BottomToTop"}],
                    "children": [{"name": "handle", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]}, "components": [{"class": "Image"}]}]}]})");
    scroll = list->Get<ScrollRect>();
    Frame();
  }
  float Scrolled() { return scroll->content->GetRect()->position.y; }
  void Drag(std::initializer_list<float> places) {
    Down(100, *places.begin());
    for (const float y : places) Move(100, y);
  }
  Ref<ScrollRect> scroll;
};

TEST_F(Lists, RunOnAndComeToRest) {
  EXPECT_EQ(scroll->NormalizedPosition().y, 1);
  Drag({20, 30, 40, 50, 60});
  EXPECT_EQ(Scrolled(), 30) << "from where the drag began";
  Up(100, 60);
  Frame();
  EXPECT_GT(Scrolled(), 35);
  app->Run(300);
  const float rest = Scrolled();
  EXPECT_GT(rest, 60);
  Frame();
  EXPECT_EQ(Scrolled(), rest);
  EXPECT_EQ(scroll->velocity, Vec2{});
  EXPECT_NEAR(scroll->verticalScrollbar->value, 1 - rest / 200, .001f);
  EXPECT_NEAR(scroll->verticalScrollbar->size, 1 / 3.f, .001f);
}

TEST_F(Lists, SpringBackFromTheirEdges) {
  Drag({80, 70, 20});
  EXPECT_LT(Scrolled(), -10);
  EXPECT_GT(Scrolled(), -50) << "it resists";
  EXPECT_LT(scroll->verticalScrollbar->size, .3f) << "the bar is squeezed";
  for (int i = 0; i < 3; ++i) Frame(.1);  // the finger rests
  Up(100, 20);
  app->Run(60);
  EXPECT_NEAR(Scrolled(), 0, .1f);

  scroll->movementType = MovementType::Clamped;
  Drag({80, 70, 20});
  EXPECT_NEAR(Scrolled(), 0, .001f);
  Up(100, 20);
}

TEST_F(Lists, MoveByBarWheelAndScript) {
  scroll->SetNormalizedPosition(Vec2{0, 0});
  EXPECT_EQ(Scrolled(), 200);
  Frame();
  Input::Feed({.kind = InputEvent::MouseMove, .position = {100, 50}});
  Input::Feed({.kind = InputEvent::Wheel, .value = {0, 2, 0}});
  Frame();
  EXPECT_EQ(Scrolled(), 200 - 2 * scroll->scrollSensitivity);
  Tap(170, 99);
  EXPECT_EQ(Scrolled(), 0) << "the bar's upper end";
  scroll->content->SetRect(
      {.anchorMin = {0, 1}, .anchorMax = {1, 1}, .pivot = {.5f, 1}, .sizeDelta = {0, 60}});
  app->Run(2);
  EXPECT_FALSE(scroll->verticalScrollbar->object->ActiveSelf()) << "all fits";
  Drag({80, 70, 20});
  Up(100, 20);
  app->Run(60);
  EXPECT_NEAR(Scrolled(), 0, .1f) << "short content stays at its pivot's edge";
}

}  // namespace
}  // namespace platform
