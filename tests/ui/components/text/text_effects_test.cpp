// Rolling numbers, spaced letters and vertical text.
#include "ui/components/text/text_effects.h"

#include "platform/canvas/image.h"
#include "support/caught_log.h"
#include "ui/components/text/text_animation.h"
#include "ui/framework/widgets/widget_stage.h"

using namespace platform;

namespace {

class TextEffects : public WidgetStage {
 protected:
  TextEffects() {
    number->Init(label, -1);
    number->customFunc = [this](Ref<Label>, int value) { shown.push_back(value); };
  }
  std::vector<int> ShownIn(int frames) {
    while (frames--) Frame();
    return std::exchange(shown, {});
  }
  float Scale() const { return label->object->LocalScale().x; }

  Ref<Label> label = Put<Label>({100, 200});
  Ref<UITextAnimation> number = label->object->Add<UITextAnimation>();
  std::vector<int> shown;
};

TEST_F(TextEffects, ANumberPopsRollsAndShrinks) {
  number->SetValue(100, true, false);
  EXPECT_TRUE(ShownIn(10).empty());
  EXPECT_EQ(ShownIn(22),
            (std::vector{6, 12, 18, 24, 30, 36, 42, 48, 54, 60, 66, 72, 78, 84, 90, 96, 102, 100}));
  EXPECT_EQ(Scale(), 1.25f);
  ShownIn(20);
  EXPECT_EQ(Scale(), 1);

  number->SetValue(103, false, false);
  EXPECT_EQ(ShownIn(9), (std::vector{101, 102, 103, 104, 103}));
  number->SetValue(0, false, false);
  number->SetValue(50, true, false);
  EXPECT_EQ(shown, (std::vector{0, 50})) << "neither a fall nor a rise from 0 rolls";
}

TEST_F(TextEffects, ARollEndsAtTheLargestNumberAndWhenItIsStopped) {
  constexpr int kMost = std::numeric_limits<int>::max();
  number->SetValue(kMost, false, false);
  const std::vector<int> values = ShownIn(40);
  EXPECT_TRUE(values.size() == 17 && std::ranges::is_sorted(values) && values.back() == kMost);

  number->SetValue(1, false, false);
  number->SetValue(9, false, false);
  ShownIn(1);
  number->SetValue(11, false, false);
  EXPECT_EQ(ShownIn(9), (std::vector{10, 11, 12, 11})) << "one roll, from the last goal";
  number->SetValue(40, false, false);
  number->SetValue(ShownIn(3).back(), false, false);
  EXPECT_EQ(ShownIn(9).size(), 1u) << "it was there already";
  for (const int frames : {5, 15}) {  // in the pop, and in the roll
    number->SetValue(1000 * frames, true, false);
    ShownIn(frames);
    ShownIn(0);
    number->Reset();
    EXPECT_EQ(ShownIn(30), std::vector{1000 * frames}) << "where it was going";
    EXPECT_EQ(Scale(), 1);
  }

  Lua(R"(
    local label = New "Label"
    local number = label:Object():AddComponent "UITextAnimation"
    number:Init(label, 0)
    number:SetValue(5, true, false)
    assert(label.text == "5")
    number.customFunc = function(text, value) text.text = value .. "%" number:Reset() end
    number:SetValue(4, false, false)
    assert(label.text == "4%"))");
}

TEST_F(TextEffects, ARollThatIsCutOffEndsAtItsGoal) {
  const Ref<SceneObject> screen = SceneObject::Create("screen", canvas->object);
  label->object->SetParent(screen);
  label->SetText("none");
  screen->SetActive(false);
  screen->SetActive(true);
  EXPECT_TRUE(ShownIn(2).empty()) << "it has never rolled";
  for (const int frames : {5, 16, 40}) {  // in the pop, in the roll, after both
    number->SetValue(100 * frames, true, false);
    ShownIn(frames);
    screen->SetActive(false);
    std::vector<int> values = ShownIn(20);
    screen->SetActive(true);
    std::ranges::copy(ShownIn(30), std::back_inserter(values));
    EXPECT_EQ(values, frames < 40 ? std::vector{100 * frames} : std::vector<int>()) << frames;
    EXPECT_EQ(Scale(), 1);
  }
}

TEST_F(TextEffects, LettersAreSpreadFromTheirSide) {
  using enum TextAnchor;
  const struct {
    std::string_view text;
    TextAnchor side;
    std::vector<float> ways;
  } cases[] = {{"abc", UpperLeft, {0, 2, 4}},
               {"abc", MiddleCenter, {-3, -1, 1}},
               {"abc", LowerRight, {-4, -2, 0}},
               {"城 c\n\nab", UpperLeft, {0, 4, 0, 2}},
               {"x\nabc\nab", UpperCenter, {0, -2, 0, 2, -1, 1}},
               {"ab\nab", UpperRight, {-2, 0, -2, 0}},
               {"<b>a</b>b<b>c</b>", MiddleCenter, {-3, -1, 1}}};
  const Ref<UITextSpacing> spacing = label->object->Add<UITextSpacing>();
  spacing->_textSpacing = 2;
  for (const auto& c : cases) {
    label->alignment = c.side;
    label->SetText(c.text);
    spacing->SetEnabled(false);
    const UiVertices plain = Vertices(label);
    spacing->SetEnabled(true);
    const auto& spread = Vertices(label);
    std::vector<float> ways;
    for (std::size_t i = 2; i < plain.size(); i += 4)
      ways.push_back(spread[i].position.x - plain[i].position.x);
    EXPECT_EQ(ways, c.ways) << c.text;
  }

  const CaughtLog log;
  Put<Image>()->object->Add<UITextSpacing>();
  Frame();
  EXPECT_EQ(log.Text(), "Missing Text component\n");
}

TEST_F(TextEffects, LinesBecomeColumnsWithAllTheirLetters) {
  label->fontSize = 20;
  label->SetText("<color=red>北城</color>需要援军\n<b>到</b>");  // wraps after the fifth letter
  label->object->Add<UIVirticalText>()->spacing = 1.5f;
  const auto& vertices = Vertices(label);
  std::vector<Vec3> middles;
  for (std::size_t i = 0; i < vertices.size(); i += 4)
    middles.push_back((vertices[i].position + vertices[i + 2].position) * .5f);
  EXPECT_EQ(middles,
            (std::vector<Vec3>{{40, 90}, {40, 60}, {40, 30}, {40, 0}, {40, -30}, {20, 90}, {0, 90}}));
}

}  // namespace
