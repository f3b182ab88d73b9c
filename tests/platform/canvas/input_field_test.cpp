#include "platform/canvas/input_field.h"

#include "platform/input/text_entry.h"
#include "stage.h"

namespace platform {
namespace {

class Typing : public Stage {
 protected:
  Typing() {
    object = Show(R"({"name": "field", "rect": {"sizeDelta": [120, 30]}, "components": [
        {"class": "Image"}, {"class": "InputField", "textComponent": "text", "placeholder": "hint"}],
      "children": [{"name": "hint", "components": [{"class": "Label", "text": "Name?"}]},
                   {"name": "text", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [-20, 0]},
                    "components": [{"class": "Label", "fontSize": 20, "richText": false}]}]})");
    field = object->Get<InputField>();
    field->onValueChanged = [this](const std::string& text) { heard += "=" + text + " "; };
    field->onEndEdit = [this](const std::string& text) { heard += "end:" + text + " "; };
    field->onSubmit = [this](const std::string& text) { heard += "submit:" + text + " "; };
    Frame();
  }
  void Hold(Key key, Key other) {
    Input::Feed({.kind = InputEvent::KeyDown, .key = key});
    Frame();
    Press(other);
    Input::Feed({.kind = InputEvent::KeyUp, .key = key});
    Frame();
  }
  std::string Shown() { return field->textComponent->text; }

  Ref<SceneObject> object;
  Ref<InputField> field;
  std::string heard;
};

TEST_F(Typing, EditsAtTheCaret) {
  Type("lost");
  EXPECT_EQ(field->text, "") << "nobody has touched it";
  EXPECT_TRUE(field->placeholder->Enabled());
  Tap(100, 50);
  Type("主城");
  Press(Key::Left);
  Type("要");
  Press(Key::Home);
  Press(Key::Delete);
  Press(Key::End);
  Press(Key::Backspace);
  EXPECT_EQ(heard, "=主城 =主要城 =要城 =要 ");
  EXPECT_FALSE(field->placeholder->Enabled());
  Type("😀!");
  Press(Key::Left);
  Press(Key::Backspace);
  EXPECT_EQ(field->text, "要!") << "a character of two units goes as one";

  heard.clear();
  Press(Key::Return);
  EXPECT_EQ(heard, "submit:要! end:要! ");
  EXPECT_FALSE(field->IsFocused());
  Press(Key::Return);
  Type("?");
  Press(Key::Back);
  EXPECT_EQ(field->text, "要!") << "given up";
}

TEST_F(Typing, TheKeysGoToWhicheverFieldIsActivated) {
  const Ref<InputField> other = Instantiate(object, canvas->object)->Get<InputField>();
  for (int round = 0; round < 2; ++round) {  // as a form does when Tab is pressed
    for (const Ref<InputField>& next : {field, other}) {
      (next == field ? other : field)->DeactivateInputField();
      next->ActivateInputField();
      EXPECT_EQ(events->Selected(), next->object);
      Type("a");
    }
  }
  EXPECT_EQ(field->text + " " + other->text, "aa aa");
}

TEST_F(Typing, ThePressThatEndsItIsNobodyElses) {
  const auto hold = [](InputEvent::Kind kind, bool repeat = false) {
    Input::Feed({.kind = kind, .key = Key::Back, .repeat = repeat});
  };
  Tap(100, 50);
  for (const bool typing : {true, false}) {
    hold(InputEvent::KeyDown);
    Frame();
    EXPECT_FALSE(field->IsFocused());
    hold(InputEvent::KeyDown, true);
    Frame();
    hold(InputEvent::KeyUp);
    Frame();
    EXPECT_EQ(Input::Released(Key::Back), !typing);
  }
}

TEST_F(Typing, SelectsCutsAndPastes) {
  Tap(100, 50);
  Type("one two");
  Hold(Key::Control, Key::Left);
  EXPECT_EQ(field->CaretPosition(), 4);
  Hold(Key::Shift, Key::End);
  Hold(Key::Control, Key::X);
  EXPECT_EQ(field->text, "one ");
  EXPECT_EQ(ClipboardText(), "two");
  Hold(Key::Control, Key::A);
  Hold(Key::Control, Key::V);
  EXPECT_EQ(field->text, "two");
  Down(52, 50);  // before the first letter, then over all
  Move(139, 50);
  Up(139, 50);
  Type("x");
  EXPECT_EQ(field->text, "x");
}

TEST_F(Typing, ANewTextIsNotCutWhereTheCaretWas) {
  Tap(100, 50);
  Type("ab");
  Press(Key::Left);
  field->SetText("😀");
  Type("x");
  EXPECT_EQ(field->text, "x😀");
  field->SetText("\xED\xB8\x80z");  // half a character, as a script's cutting leaves
  Press(Key::Home);
  Type("x");
  EXPECT_EQ(field->text, "x\xED\xB8\x80z");
}

TEST_F(Typing, ShowsWhatIsComposedAndThePartThatFits) {
  Tap(100, 50);
  Type("我是");
  Input::Feed({.kind = InputEvent::Composition, .text = "ni hao"});
  Frame();
  EXPECT_EQ(Shown(), "我是ni hao");
  EXPECT_EQ(field->text, "我是") << "not typed yet";
  Press(Key::Backspace);
  EXPECT_EQ(field->text, "我是") << "the input method has the keys";
  Type("你好");
  EXPECT_EQ(Shown(), "我是你好");
  Type("今天天气");
  EXPECT_EQ(Shown(), "好今天天气") << "room for five";
  Press(Key::Home);
  EXPECT_EQ(Shown(), "我是你好今");
  events->SetSelected({});
  EXPECT_EQ(field->text, "我是你好今天天气");
  object->SetRect({.sizeDelta = {180, 30}});
  Frame();
  EXPECT_EQ(Shown(), field->text) << "wider now";
  field->ActivateInputField();
  Type("😀😀😀😀😀😀😀😀😀");
  EXPECT_EQ(Shown(), "😀😀😀😀😀😀😀😀") << "room for eight, and no half before them";
}

TEST_F(Typing, WhatWasComposedWhenTypingEndedKeepsNoKeys) {
  Tap(100, 50);
  Type("我");
  Input::Feed({.kind = InputEvent::Composition, .text = "ni"});
  Frame();
  Tap(5, 5);
  Tap(100, 50);
  Press(Key::Backspace);
  EXPECT_EQ(field->text, "");
}

TEST_F(Typing, TakesWhatItsKindAllows) {
  const struct {
    ContentType type;
    int limit;
    const char *typed, *taken, *shown;
  } cases[] = {
      {ContentType::Standard, 3, "a😀b", "a😀", "a😀"},
      {ContentType::Standard, 2, "a😀", "a", "a"},
      {ContentType::Standard, 0, "a\nb\t", "ab", "ab"},
      {ContentType::IntegerNumber, 0, "-1-2.5x", "-125", "-125"},
      {ContentType::DecimalNumber, 0, "1.2.5-", "1.25", "1.25"},
      {ContentType::Alphanumeric, 0, "a_1 Ü", "a1", "a1"},
      {ContentType::Name, 0, " anna  o'nEILL", "Anna O'Neill", "Anna O'Neill"},
      {ContentType::EmailAddress, 0, "a..b@c@d.e", "a.b@cd.e", "a.b@cd.e"},
      {ContentType::Password, 0, "pass 1", "pass 1", "******"},
      {ContentType::Pin, 0, "1a2", "12", "**"},
  };
  object->SetRect({.sizeDelta = {200, 30}});
  for (const auto& c : cases) {
    field->contentType = c.type;
    field->characterLimit = c.limit;
    field->SetText("");
    field->ActivateInputField();
    field->Select();
    Type(c.typed);
    EXPECT_EQ(field->text, c.taken) << c.typed;
    EXPECT_EQ(Shown(), c.shown) << c.typed;
    field->DeactivateInputField();
  }
  field->contentType = ContentType::Standard;
  field->onValidateInput = [](const std::string&, int, char16_t unit) { return unit == u'!' ? u'\0' : unit; };
  field->SetText("");
  field->ActivateInputField();
  Type("a!b");
  EXPECT_EQ(field->text, "ab");
}

TEST_F(Typing, LinesScrollWithTheCaret) {
  field->lineType = LineType::MultiLineNewline;
  object->SetRect({.sizeDelta = {120, 60}});
  Tap(100, 50);
  Type("a\nbb\ncc\nd");
  EXPECT_EQ(Shown(), "cc\nd");
  Press(Key::Up);
  Press(Key::Up);
  EXPECT_EQ(field->CaretPosition(), 3);
  EXPECT_EQ(Shown(), "bb\ncc");
  Press(Key::Return);
  EXPECT_EQ(field->text, "a\nb\nb\ncc\nd");
  field->SetText("一二三四五六七八九十一二三");
  field->SetCaretPosition(0);
  EXPECT_EQ(Shown(), "一二三四五六七八九十") << "two full lines of five";
}

}  // namespace
}  // namespace platform
