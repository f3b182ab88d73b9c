#include <stdexcept>

#include "base/error_of.h"
#include "devtools/window/gui/gui_pool.h"
#include "devtools/window/gui/xgui_utility.h"
#include "support/caught_log.h"
#include "support/gui_window.h"

namespace Engine::Ambrel::GUIExtensions {
namespace {

using platform::Any;
using platform::Key;

struct Fields : GuiWindow {
  void Replace(Vec2 at, std::string text) {
    DoubleClick(at);
    Type(std::move(text));
  }
};

TEST_F(Fields, ANumberFieldKeepsWhatIsTypedWhileItIsANumber) {
  int value = 7, told = 0;
  bool changedBefore = false;
  Show([&] {
    XGUI::Changed = changedBefore;
    XGUI::BeginDataWillChangeListerner([&] { ++told; });
    value = XGUI::IntField({0, 0, 300, 21}, "count", value);
    XGUI::EndDataWillChangeListerner();
  });
  Replace({20, 10}, "1");  // the label does not react
  Replace({200, 10}, "007");
  EXPECT_EQ(value, 7);
  EXPECT_EQ(told, 0);
  Strike(Key::Left);
  Type("1");  // makes "0017": the box keeps what was typed
  EXPECT_EQ(value, 17);
  Strike(Key::End);
  Type("x");
  Type("99999999999");
  Type("0");  // both edits were undone
  EXPECT_EQ(value, 170);
  DoubleClick({200, 10});
  Strike(Key::Backspace);
  EXPECT_EQ(value, 0);
  Type("-5");  // the box was empty
  EXPECT_EQ(value, -5);
  EXPECT_EQ(told, 4);
  changedBefore = true;
  Type("5");
  EXPECT_EQ(value, -5);
}

TEST_F(Fields, EachKindTakesItsOwnNumbers) {
  std::uint8_t byte = 1;
  std::int16_t small = 1;
  std::int64_t large = 1;
  double real = 1;
  Show([&] {
    byte = XGUI::ByteField({0, 0, 300, 20}, {}, byte);
    small = XGUI::ShotField({0, 20, 300, 20}, {}, small);
    large = XGUI::LongField({0, 40, 300, 20}, {}, large);
    real = XGUI::DoubleField({0, 60, 300, 20}, {}, real);
  });
  float y = -10;
  for (const char* text : {"300", "70000", " +99999999999", "1,000.5e1"}) Replace({20, y += 20}, text);
  EXPECT_EQ(byte, 44);
  EXPECT_EQ(small, 4464);
  EXPECT_EQ(large, 99999999999);
  EXPECT_EQ(real, 10005);
}

TEST_F(Fields, FourComponentsStandInTwoRowsWhereTheyFit) {
  Any rect = Area{1, 2, 3, 4};
  float height = 44;
  Show([&] {
    XGUI::IndentLevel = 2;
    rect = XGUI::ObjectField({0, 0, 380, height}, "place", rect);  // the cells fill x = 180 to 380
  });
  Replace({250, 35}, "30");
  height = 43;
  Replace({370, 35}, "40");
  Replace({250, 35}, "20");
  Replace({185, 10}, "10");  // on the letter, which doesn't react
  EXPECT_EQ(*rect.As<const Area>(), (Area{1, 20, 30, 40}));
}

TEST_F(Fields, AnObjectFieldRefusesWhatItDoesNotKnow) {
  EXPECT_FALSE(XGUI::ObjectField({}, "none", Any()));
  EXPECT_EQ(ErrorOf([] { XGUI::ObjectField({}, "short", std::int16_t(1)); }),
            platform::TypeOf<std::int16_t>().FullName());
  EXPECT_THROW(XGUI::ObjectField({}, "wrong", 1.f, &platform::TypeOf<int>()), std::bad_cast);
}

TEST_F(Fields, ChecksAndListenersNest) {
  const CaughtLog log;
  bool on[3] = {};
  std::string heard;
  const auto note = [&](bool happened, const char* what) { heard += happened ? what : ""; };
  Show([&] {
    XGUI::BeginDataWillChangeListerner([&] { heard += "outer "; });
    XGUI::BeginChangeCheck();
    for (int i = 0; i < 3; ++i) {
      const XGUI::DisabledScope disabled(i == 2), nested(false);
      XGUI::BeginDataWillChangeListerner([] { throw std::runtime_error("deaf"); }, i == 0);
      XGUI::BeginChangeCheck();
      on[i] = XGUI::ToggleField({0, float(i) * 20, 300, 20}, "switch", on[i]);
      note(XGUI::EndChangeCheck(), "inside ");
      note(XGUI::EndDataWillChangeListerner(), "inner ");
    }
    note(XGUI::EndChangeCheck(), "around ");
    note(XGUI::EndDataWillChangeListerner(), "told");
  });
  float y = -10;
  for (const char* wanted : {"outer inside inner around told", "inside inner around ", ""}) {
    Click({160, y += 20});
    EXPECT_EQ(std::exchange(heard, {}), wanted);
  }
  EXPECT_EQ(log.Text(), "deaf\ndeaf\n");
}

TEST(Toolkit, AResetEmptiesTheStacksEvenWhenACallbackFails) {
  const CaughtLog log;
  const platform::Color red{1, 0, 0, 1}, blue{0, 0, 1, 1};
  XGUI::BeginContentColor(red);
  XGUI::BeginContentColor(blue);
  XGUI::EndContentColor();
  XGUI::BeginChangeCheck();
  XGUI::BeginDataWillChangeListerner([] {});
  const platform::Delegate<void()> failing = [] { throw std::runtime_error("failed"); };
  XGUI::OnResetGlobalState += failing;
  XGUI::InitWindow({800, 600});
  XGUI::OnResetGlobalState -= failing;

  XGUI::EndContentColor();
  EXPECT_EQ(XGUI::ContentColor, red);
  XGUI::Changed = true;
  EXPECT_TRUE(XGUI::EndChangeCheck());
  EXPECT_FALSE(XGUI::EndDataWillChangeListerner());
  EXPECT_EQ(log.Text(),
            "failed\nChange stack is empty, did you call BeginChangeCheck first?\n"
            "Data will change stack is empty, did you call BeginDataChangedCheck first?\n");
  EXPECT_THROW(XGUI::BeginDataWillChangeListerner({}), std::invalid_argument);
}

TEST(Toolkit, HighlightsKeepTheirOwnLetters) {
  const struct {
    const char *text, *match, *left;
    bool ignoreCase;
    const char* wanted;
  } cases[] = {{"Error: error", "ERROR", "[", true, "[Error]: [error]"},
               {"Error: error", "ERROR", "[", false, "Error: error"},
               {"Error: error", "error", "[", false, "Error: [error]"},
               {"Error: error", "error", "", true, "Error: error"},
               {"aaa", "AA", "[", true, "[aa]a"},
               {"Ⱥ😀中ⱥb", "ⱥ", "[", true, "[Ⱥ]😀中[ⱥ]b"}};  // its two cases have two and three bytes
  for (const auto& c : cases)
    EXPECT_EQ(XGUIUtility::WrapText(c.text, c.match, c.left, "]", c.ignoreCase), c.wanted);
}

TEST(Toolkit, TheMailboxGivesItsValueOnceAndPoolsTheirListsAgain) {
  int value;
  XGUIUtility::SetArgs(5, 42);
  EXPECT_FALSE(XGUIUtility::TryGetArgs(4, value));
  float wrong;
  EXPECT_THROW(XGUIUtility::TryGetArgs(5, wrong), std::bad_cast);
  EXPECT_TRUE(XGUIUtility::TryGetArgs(5, value));
  EXPECT_EQ(value, 42);
  EXPECT_FALSE(XGUIUtility::TryGetArgs(5, value));

  PooledList<int>()->resize(100);
  const PooledList<int> again;
  EXPECT_TRUE(again->empty());
  EXPECT_GE(again->capacity(), 100u);
}

TEST_F(Fields, EachSkinHasItsOwnPicturesAndStyles) {
  SkinAssetCollection styles;
  styles.AddAsset("row", platform::Make<GuiStyle>());
  styles.AddAsset("none", {});
  EXPECT_FALSE(styles.Contains("none"));
  EXPECT_THROW(styles.GetAsset<platform::Texture>("row"), std::bad_cast);
  const auto odd = XGUIUtility::GetBuiltinTexture("list.odd.png");
  ASSERT_TRUE(odd);
  EXPECT_EQ(XGUIUtility::GetBuiltinTexture("list.odd.png"), odd);
  EXPECT_EQ(XGUI::SingleLineHeight, 21);

  XGUI::SkinMode = 1;
  XGUI::GetSkinTarget = [](int) { return SkinTarget::Dark; };
  EXPECT_FALSE(styles.Contains("row"));
  EXPECT_FALSE(XGUIUtility::GetBuiltinTexture("list.odd.png"));
  EXPECT_EQ(XGUI::SingleLineHeight, 16);
  XGUI::SkinMode = 0;
  EXPECT_TRUE(styles.GetAsset<GuiStyle>("row"));
}

}  // namespace
}  // namespace Engine::Ambrel::GUIExtensions
