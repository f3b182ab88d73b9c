// Where layouts put rectangles: left, top, width and height of each child within its parent.
#include "platform/canvas/label.h"

#include "stage.h"

namespace platform {
namespace {

std::string Places(const SceneObject& parent) {
  std::string text;
  const Area outer = LocalArea(parent);
  for (const Ref<SceneObject>& child : parent.Children()) {
    if (!child->IsActive()) continue;
    const Area area = LocalArea(*child);
    const Vec3 at = child->LocalPosition();
    char line[64];
    std::snprintf(line, sizeof line, "%g,%g %gx%g; ", at.x + area.x - outer.x,
                  outer.MaxY() - at.y - area.MaxY(), area.width, area.height);
    text += line;
  }
  return text;
}

class Layouts : public Stage {
 protected:
  // A group of 200 by 100 with children of 40 by 20 (and of the classes given).
  Ref<SceneObject> Group(std::string_view group, std::initializer_list<std::string_view> children) {
    std::string json = R"({"name": "group", "rect": {"sizeDelta": [200, 100]}, "components": [)" +
                       std::string(group) + R"(], "children": [)";
    for (const std::string_view child : children) {
      if (json.back() != '[') json += ",";
      json +=
          R"({"name": "child", "rect": {"sizeDelta": [40, 20]}, "components": [)" + std::string(child) + "]}";
    }
    const auto shown = Show(json + "]}");
    Frame();
    return shown;
  }
};

TEST_F(Layouts, RowsColumnsAndGrids) {
  constexpr const char
      *kWide = R"({"class": "LayoutElement", "minWidth": 10, "preferredWidth": 60, "flexibleWidth": 1})",
      *kFixed = R"({"class": "LayoutElement", "minWidth": 30, "preferredWidth": 50})";
  const struct {
    const char* group;
    std::initializer_list<std::string_view> children;
    const char* places;
  } cases[] = {
      {R"("class": "HorizontalLayoutGroup", "spacing": 10, "childForceExpandWidth": false, "childForceExpandHeight": false)",
       {"", "", ""},
       "0,0 40x20; 50,0 40x20; 100,0 40x20; "},
      {R"("class": "HorizontalLayoutGroup", "spacing": 10, "childForceExpandWidth": false, "childForceExpandHeight": false,
          "childAlignment": "LowerRight", "padding": {"right": 5, "bottom": 7})",
       {"", ""},
       "105,73 40x20; 155,73 40x20; "},
      {R"("class": "HorizontalLayoutGroup", "childAlignment": "MiddleCenter")",
       {"", ""},
       "30,40 40x20; 130,40 40x20; "},
      {R"("class": "HorizontalLayoutGroup", "childControlWidth": true, "childControlHeight": true, "childForceExpandWidth": false)",
       {kWide, kFixed},
       "0,0 150x100; 150,0 50x100; "},
      {R"("class": "HorizontalLayoutGroup", "childControlWidth": true, "childForceExpandWidth": false, "padding": {"left": 125})",
       {kWide, kFixed},
       "125,0 35x20; 160,0 40x20; "},
      {R"("class": "VerticalLayoutGroup", "spacing": 4, "childForceExpandHeight": false, "reverseArrangement": true)",
       {"", ""},
       "0,24 40x20; 0,0 40x20; "},
      {R"("class": "VerticalLayoutGroup", "childForceExpandHeight": false)",
       {"", R"({"class": "LayoutElement", "ignoreLayout": true})", ""},
       "0,0 40x20; 80,40 40x20; 0,20 40x20; "},
      {R"("class": "GridLayoutGroup", "cellSize": {"x": 60, "y": 30}, "spacing": {"x": 10, "y": 5})",
       {"", "", "", ""},
       "0,0 60x30; 70,0 60x30; 140,0 60x30; 0,35 60x30; "},
      {R"("class": "GridLayoutGroup", "cellSize": {"x": 60, "y": 30}, "constraint": "FixedColumnCount", "constraintCount": 2,
          "startCorner": "LowerRight", "startAxis": "Vertical")",
       {"", "", ""},
       "60,30 60x30; 60,0 60x30; 0,30 60x30; "},
  };
  for (const auto& c : cases) {
    const auto group = Group("{" + std::string(c.group) + "}", c.children);
    EXPECT_EQ(Places(*group), c.places) << c.group;
    DestroyNow(group);
  }
}

TEST_F(Layouts, FollowTheirContent) {
  const auto group = Group(
      R"({"class": "VerticalLayoutGroup", "spacing": 5, "childForceExpandHeight": false},
         {"class": "ContentSizeFitter", "verticalFit": "PreferredSize"})",
      {"", "", ""});
  const auto height = [&] {
    Frame();
    return group->Size().y;
  };
  EXPECT_EQ(height(), 70);
  group->Child(1)->SetActive(false);
  EXPECT_EQ(height(), 45);
  group->Child(0)->SetRect({.sizeDelta = {40, 50}});
  EXPECT_EQ(height(), 75);
  SceneObject::Create("new", group)->SetRect({.sizeDelta = {10, 10}});
  EXPECT_EQ(height(), 90);
  group->Child(0)->SetSiblingIndex(3);
  Frame();
  EXPECT_EQ(Places(*group), "0,0 40x20; 0,25 10x10; 0,40 40x50; ");

  group->Child(0)->SetLocalPosition({500, 500, 0});
  Frame();
  EXPECT_EQ(group->Child(0)->LocalPosition().x, 500)
      << "moved by hand: laid out again only when something has changed";

  DestroyNow(group->Child(1));
  EXPECT_THROW(group->Get<LayoutGroup>()->SetLayoutVertical(), NullReference)
      << "a script places those that the last pass has listed";
}

TEST_F(Layouts, ChildrenThatFitThemselvesStandBelowEachOther) {
  constexpr const char* kFitted = R"({"class": "LayoutElement", "preferredHeight": 30},
      {"class": "ContentSizeFitter", "verticalFit": "PreferredSize"})";
  const auto column = Group(
      R"({"class": "VerticalLayoutGroup"}, {"class": "ContentSizeFitter", "verticalFit": "PreferredSize"})",
      {kFitted, kFitted});
  EXPECT_EQ(Places(*column), "0,0 40x30; 0,30 40x30; ");
  EXPECT_EQ(column->Size().y, 60);
}

TEST_F(Layouts, ATextFitsItsHeightToEachNewWidth) {
  const auto panel = Show(R"({"name": "panel", "rect": {"sizeDelta": [120, 90]}, "children": [
      {"name": "text", "rect": {"anchorMin": [0, 1], "anchorMax": [1, 1], "sizeDelta": [0, 0]}, "components": [
        {"class": "Label", "text": "一二三四五", "fontSize": 20},
        {"class": "ContentSizeFitter", "verticalFit": "PreferredSize"}]}]})");
  Frame();
  const auto label = panel->Child(0)->Get<Label>();
  const float oneLine = label->object->Size().y;
  panel->SetRect({.sizeDelta = {60, 90}});
  Frame();
  EXPECT_NEAR(label->object->Size().y, oneLine * 2, 1);
}

// A text's height follows from its width, and everything round it from its height.
TEST_F(Layouts, TextsWrapInside) {
  const auto bubble = Show(R"({"name": "bubble", "rect": {"sizeDelta": [120, 0]}, "components": [
      {"class": "VerticalLayoutGroup", "childControlWidth": true, "childControlHeight": true, "padding": {"left": 10, "right": 10, "top": 3, "bottom": 3}},
      {"class": "ContentSizeFitter", "verticalFit": "PreferredSize"}],
    "children": [{"name": "text", "components": [{"class": "Label", "text": "一二三四五", "fontSize": 20}]}]})");
  Frame();
  const float oneLine = bubble->Size().y;
  EXPECT_NEAR(oneLine, 30, 4);
  const auto label = bubble->Child(0)->Get<Label>();
  label->SetText("一二三四五六七");
  Frame();
  EXPECT_NEAR(bubble->Size().y, oneLine * 2 - 6, 1);

  // The text gets the fitted width in the same frame, whichever component comes first.
  bubble->Get<ContentSizeFitter>()->horizontalFit = FitMode::PreferredSize;
  label->SetText("一二三四五六七八");
  Frame();
  EXPECT_EQ(bubble->Size().y, oneLine);
  label->SetEnabled(false);
  Frame();
  EXPECT_EQ(bubble->Size().y, 6) << "without its text";
}

}  // namespace
}  // namespace platform
