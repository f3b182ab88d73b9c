// A field to type in. It edits the text of a label, shows the part round the caret when there is no room for
// all, and works with input methods and the on-screen keyboard.
#pragma once

#include "platform/canvas/label.h"
#include "platform/canvas/selectable.h"
#include "platform/canvas/text_editor.h"

namespace platform {

class InputCaret;

enum class ContentType : int {
  Standard,
  IntegerNumber,
  DecimalNumber,
  Alphanumeric,
  Name,  // words begin with a capital
  EmailAddress,
  Password,
  Pin
};
enum class LineType : int {
  SingleLine,
  MultiLineSubmit,  // wraps; the return key ends editing
  MultiLineNewline
};

class InputField : public Selectable, public ClickHandler, public DragHandler {
 public:
  InputField();
  ~InputField() override;

  std::string text;
  Ref<Label> textComponent;
  Ref<Graphic> placeholder;
  ContentType contentType = ContentType::Standard;
  LineType lineType = LineType::SingleLine;
  int characterLimit = 0;  // in UTF-16 units; 0: none
  bool readOnly = false;
  bool personal = false;  // such as a phone number: developers' tools don't show it
  bool hideMobileInput = true;  // a phone's keyboard shows no input line of its own
  Color caretColor{.2f, .2f, .2f, 1}, selectionColor{.66f, .81f, 1, .75f};
  float caretWidth = 1, caretBlinkRate = .85f;  // in units; blinks per second

  Delegate<void(const std::string&)> onValueChanged, onEndEdit, onSubmit;
  // Returns what to write for a typed unit that would stand at `index` of the text; 0: nothing.
  Delegate<char16_t(const std::string& text, int index, char16_t unit)> onValidateInput;

  // Whether tools must mask this component's texts: true for a field with something secret or personal, and
  // for its label.
  static bool IsGuarded(const Component& component);

  void SetText(std::string_view value, bool tell = true);
  bool IsFocused() const { return focused_; }  // it accepts input
  void ActivateInputField();
  void DeactivateInputField();
  int CaretPosition() const;
  void SetCaretPosition(int position);

  void OnEnable() override;
  void OnDisable() override;
  void OnAnimated() override;
  void OnLateFrame() override;
  void OnPointerDown(PointerEventData& data) override;
  void OnPointerClick(PointerEventData&) override {}  // keeps the click from objects above
  void OnDrag(PointerEventData& data) override;
  void OnSelect(BaseEventData& data) override;
  void OnDeselect(BaseEventData& data) override;
  void OnUpdateSelected(BaseEventData& data) override;
  void OnSubmit(BaseEventData& data) override;

 private:
  friend class InputCaret;
  struct Editing;  // the editor, and what is shown of its text

  bool IsSecret() const { return contentType == ContentType::Password || contentType == ContentType::Pin; }
  char16_t Validate(int at, char16_t unit) const;
  void TakeEdited();
  void ShowText();
  void PlaceCaret();
  int PositionAt(const PointerEventData& data) const;
  int LineBeside(int position, int way) const;
  void Press(const InputEvent& event);

  std::unique_ptr<Editing> editing_;
  Ref<InputCaret> caret_;
  bool focused_ = false;
  std::string original_;  // `text` when editing began
};

}  // namespace platform
