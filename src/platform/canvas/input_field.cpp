#include "platform/canvas/input_field.h"

#include <cmath>

#include "base/methods.h"
#include "base/utf.h"
#include "platform/canvas/event_system.h"
#include "platform/input/input.h"
#include "platform/input/text_entry.h"
#include "platform/scene/time.h"

namespace platform {

// Draws caret, selection and the line under what an input method composes, behind the text. Lies where the
// text lies.
class InputCaret : public Graphic {
 public:
  InputCaret() { raycastTarget = false; }
  Ref<InputField> field;

 protected:
  void Populate(UiMesh& mesh) override;
};

// Positions are indices into `shown`: the typed text, masked if secret, with what is being composed.
struct InputField::Editing {
  TextEditor editor;
  std::u16string shown;
  int first = 0;  // index of the first unit that the label shows
  Vec2 room;  // the label's size when `first` was chosen
  int caret = 0, selectionStart = 0, selectionEnd = 0, composedStart = 0, composedEnd = 0;
  double movedAt = 0;  // when the caret last moved
  bool caretSeen = false;
  std::optional<Rect> followed;  // the label's rectangle that the caret last took; others may move the caret
};

InputField::InputField() : editing_(std::make_unique<Editing>()) {
  editing_->editor.accept = [this](int at, char16_t unit) { return Validate(at, unit); };
}
InputField::~InputField() = default;

// ---- what may be written ----

namespace {

bool IsDigit(char16_t c) { return c >= '0' && c <= '9'; }
bool IsLetter(char16_t c) { return (c | 32) >= 'a' && (c | 32) <= 'z' && c < 128; }

char16_t InNumber(std::u16string_view text, int at, char16_t unit, bool decimal) {
  const bool behindSign = at > 0 || text.find('-') == text.npos;
  if (IsDigit(unit)) return behindSign ? unit : 0;
  if (unit == '-') return at == 0 && behindSign ? unit : 0;
  return decimal && unit == '.' && behindSign && text.find('.') == text.npos ? unit : 0;
}

char16_t InName(std::u16string_view text, int at, char16_t unit) {
  const char16_t before = at > 0 ? text[std::size_t(at) - 1] : ' ';
  if (IsLetter(unit)) return before == ' ' || before == '\'' ? unit & ~32 : unit | 32;
  if (unit == ' ' || unit == '\'') return before == ' ' || before == '\'' ? 0 : unit;
  return unit >= 128 ? unit : 0;
}

char16_t InAddress(std::u16string_view text, int at, char16_t unit) {
  if (IsLetter(unit) || IsDigit(unit)) return unit;
  if (unit == '@') return text.find('@') == text.npos ? unit : 0;
  if (unit == '.') return at > 0 && text[std::size_t(at) - 1] != '.' ? unit : 0;
  return std::u16string_view(u"!#$%&'*+-/=?^_`{|}~").find(unit) != text.npos ? unit : 0;
}

}  // namespace

char16_t InputField::Validate(int at, char16_t unit) const {
  const std::u16string& now = editing_->editor.Text();
  if (onValidateInput) {
    unit = onValidateInput(ToUtf8(now), at, unit);
    if (!unit) return 0;
  }
  switch (contentType) {
    case ContentType::Standard:
    case ContentType::Password:
      return unit;
    case ContentType::IntegerNumber:
    case ContentType::DecimalNumber:
      return InNumber(now, at, unit, contentType == ContentType::DecimalNumber);
    case ContentType::Alphanumeric:
      return IsLetter(unit) || IsDigit(unit) ? unit : 0;
    case ContentType::Name:
      return InName(now, at, unit);
    case ContentType::EmailAddress:
      return InAddress(now, at, unit);
    case ContentType::Pin:
      return IsDigit(unit) ? unit : 0;
  }
  return unit;
}

// ---- the text ----

void InputField::SetText(std::string_view value, bool tell) {
  if (text == value) return;
  text = value;
  TextEditor& editor = editing_->editor;
  editor.SetText(ToUtf16(text));
  if (!focused_) editor.MoveTo(int(editor.Text().size()));
  ShowText();
  if (tell && onValueChanged) onValueChanged(text);
}

int InputField::CaretPosition() const { return editing_->editor.Caret(); }
void InputField::SetCaretPosition(int position) {
  editing_->editor.MoveTo(position);
  ShowText();
}

namespace {

// The whole text in the label's width; valid until the next call.
const TextGenerator& LayOut(const Label& label, std::u16string_view text, bool multiline) {
  static TextGenerator generator;
  TextSettings settings = label.GenerationSettings({multiline ? label.object->Size().x : 0, 0});
  settings.wrap = multiline;
  generator.Generate(ToUtf8(text), settings);
  return generator;
}

int NextLine(const TextGenerator& layout, int line) {  // its first character, or the end of the text
  const bool last = line + 1 >= int(layout.lines.size());
  return last ? int(layout.quads.size()) : layout.lines[std::size_t(line) + 1].first;
}

// The part [first, end) of the text that fits into the label and holds the caret, moved as little as
// possible.
std::pair<int, int> Window(const Label& label, const std::u16string& text, int caret, int first,
                           bool multiline) {
  const TextGenerator& layout = LayOut(label, text, multiline);
  const Vec2 room = label.object->Size() * label.PixelsPerUnit();
  const int size = int(text.size());
  if (multiline) {
    const int count = int(layout.lines.size()), now = layout.LineOf(caret);
    const int fit =
        int(std::min(std::max(1.f, room.y / layout.lines[0].height + .01f), float(layout.lines.size())));
    const int top =
        std::clamp(std::clamp(layout.LineOf(first), now - fit + 1, now), 0, std::max(0, count - fit));
    const int end = NextLine(layout, top + fit - 1);
    return {layout.lines[std::size_t(top)].first,
            end < size && text[std::size_t(end) - 1] == '\n' ? end - 1 : end};
  }
  const auto x = [&](int i) { return layout.characters[std::size_t(i)].cursor.x; };
  first = std::min(first, caret);
  while (first < caret && x(caret) - x(first) > room.x) ++first;
  while (first > 0 && x(size) - x(first - 1) <= room.x) --first;
  if (IsWithinCharacter(text, first)) ++first;  // half a character would take room, too
  int end = std::max(first, caret);
  while (end < size && x(end + 1) - x(first) <= room.x) ++end;
  return {first, end};
}

}  // namespace

void InputField::ShowText() {
  Editing& e = *editing_;
  const TextEditor& editor = e.editor;
  const std::u16string composed = focused_ ? ToUtf16(Input::CompositionText()) : u"";
  const int length = int(composed.size());
  e.shown = IsSecret() ? std::u16string(editor.Text().size(), '*') : editor.Text();
  e.shown.insert(std::size_t(editor.Caret()), composed);
  e.composedStart = editor.Caret();
  e.composedEnd = e.caret = editor.Caret() + length;
  e.selectionStart = length ? 0 : editor.Start();
  e.selectionEnd = length ? 0 : editor.End();
  e.movedAt = Time::Real();
  if (placeholder) placeholder->SetEnabled(e.shown.empty());
  if (!textComponent) return;
  e.room = textComponent->object->Size();
  if (!textComponent->font) return;

  const auto [first, end] =
      Window(*textComponent, e.shown, focused_ ? e.caret : 0, e.first, lineType != LineType::SingleLine);
  e.first = first;
  textComponent->SetText(ToUtf8(e.shown.substr(std::size_t(first), std::size_t(end - first))));
  if (caret_) caret_->SetVerticesDirty();
}

void InputField::TakeEdited() {
  std::string now = ToUtf8(editing_->editor.Text());
  ShowText();
  if (now == text) return;
  text = std::move(now);
  if (onValueChanged) onValueChanged(text);
}

// ---- the caret ----

void InputCaret::Populate(UiMesh& mesh) {
  const Label* label = field ? field->textComponent.Get() : nullptr;
  if (!label || !label->font || !field->IsFocused()) return;
  const InputField::Editing& e = *field->editing_;
  const TextGenerator& layout = label->Layout();
  const float unit = 1 / label->PixelsPerUnit();
  const int last = int(layout.characters.size()) - 1;
  const auto add = [&](int from, int to, float thick, Color shade) {  // thick 0: as high as the line
    from = std::clamp(from - e.first, 0, last);
    to = std::clamp(to - e.first, 0, last);
    for (int line = layout.LineOf(from); from < to; from = NextLine(layout, line++)) {
      const auto& [first, top, height, lowered] = layout.lines[std::size_t(line)];
      const TextGenerator::Character& end =
          layout.characters[std::size_t(std::min(to, NextLine(layout, line))) - 1];
      const float left = layout.characters[std::size_t(from)].cursor.x, right = end.cursor.x + end.width;
      mesh.AddQuad(
          {left * unit, (top - height) * unit, (right - left) * unit, thick > 0 ? thick : height * unit},
          {0, 0, 1, 1}, ToColor32(shade));
    }
  };
  add(e.selectionStart, e.selectionEnd, 0, field->selectionColor);
  add(e.composedStart, e.composedEnd, 1, label->color);
  if (!e.caretSeen) return;
  const int at = std::clamp(e.caret - e.first, 0, last);
  const TextGenerator::Line& line = layout.lines[std::size_t(layout.LineOf(at))];
  const float x = std::round(layout.characters[std::size_t(at)].cursor.x) * unit;
  mesh.AddQuad({x, (line.top - line.height) * unit, field->caretWidth, line.height * unit}, {0, 0, 1, 1},
               ToColor32(field->caretColor));
}

// Others find the caret's object by its name, beside the text.
void InputField::PlaceCaret() {
  if (!textComponent) return;
  if (!caret_) {
    const Ref<SceneObject> parent = textComponent->object->Parent();
    const std::string name = object->name + " Input Caret";
    Ref<SceneObject> place = parent ? parent->Child(name) : nullptr;  // a copied field has one already
    if (!place) place = SceneObject::Create(name, parent);
    place->layer = object->layer;
    caret_ = place->GetOrAdd<InputCaret>();
    caret_->field = this;
    editing_->followed.reset();
    place->SetSiblingIndex(textComponent->object->SiblingIndex());
  }
  const Rect& rect = *textComponent->object->GetRect();
  if (std::exchange(editing_->followed, rect) != rect) caret_->object->SetRect(rect);
}

void InputField::OnLateFrame() {
  Editing& e = *editing_;
  if (textComponent && textComponent->object->Size() != e.room) ShowText();
  if (!focused_) return;
  const double blinks = (Time::Real() - e.movedAt) * caretBlinkRate;
  const bool seen = e.selectionStart == e.selectionEnd && blinks - std::floor(blinks) < .5;
  if (std::exchange(e.caretSeen, seen) != seen && caret_) caret_->SetVerticesDirty();
}

// ---- editing ----

void InputField::OnEnable() {
  Selectable::OnEnable();
  editing_->editor.SetText(ToUtf16(text));
  PlaceCaret();
  ShowText();
}
void InputField::OnDisable() {
  DeactivateInputField();
  Selectable::OnDisable();
}
void InputField::OnAnimated() {
  Selectable::OnAnimated();
  editing_->editor.SetText(ToUtf16(text));
  ShowText();
}

void InputField::ActivateInputField() {
  if (focused_ || !IsRunning() || !IsInteractable()) return;
  const Ref<EventSystem> system = EventSystem::Current();
  if (system && system->Selected() != object) return system->SetSelected(object);  // OnSelect calls again
  focused_ = true;
  original_ = text;
  TextEditor& editor = editing_->editor;
  editor.multiline = lineType == LineType::MultiLineNewline;
  editor.readOnly = readOnly;
  editor.secret = IsSecret();
  editor.limit = characterLimit;
  editor.MoveTo(int(editor.Text().size()));
  PlaceCaret();
  ShowText();
  const Ref<Canvas> canvas = object->GetInParents<Canvas>();
  if (readOnly || !canvas) return;
  const Area area = LocalArea(*object);
  const Ref<Camera> camera = canvas->EventCamera();
  const auto pixel = [&](Vec2 corner) {
    const Vec3 world = object->World() * Vec3{corner.x, corner.y},
               screen = camera ? camera->WorldToScreen(world) : world;
    return Vec2{screen.x, screen.y};
  };
  BeginTextEntry(pixel(area.Min()), pixel(area.Max()));
}

void InputField::DeactivateInputField() {
  if (!std::exchange(focused_, false)) return;
  EndTextEntry();
  editing_->editor.MoveTo(editing_->editor.Caret());
  ShowText();
  if (onEndEdit) onEndEdit(text);
}

void InputField::Press(const InputEvent& event) {
  TextEditor& editor = editing_->editor;
  const bool isKey = event.kind == InputEvent::KeyDown;
  if (isKey && event.key == Key::Back) Input::Take(Key::Back);  // it ends typing, and closes nothing else
  if (isKey && !Input::CompositionText().empty()) return;  // the input method has the keys
  if (isKey && event.key == Key::Back) {
    SetText(original_);
    return DeactivateInputField();
  }
  if (isKey && event.key == Key::Return && lineType != LineType::MultiLineNewline) {
    if (onSubmit) onSubmit(text);
    return DeactivateInputField();
  }
  if (isKey && lineType != LineType::SingleLine && (event.key == Key::Up || event.key == Key::Down))
    return editor.MoveTo(LineBeside(editor.Caret(), event.key == Key::Up ? -1 : 1), event.shift);
  editor.Handle(event);
}

int InputField::LineBeside(int position, int way) const {
  if (!textComponent) return position;
  const TextGenerator& layout = LayOut(*textComponent, editing_->shown, true);
  const int line = layout.LineOf(position) + way;
  if (line < 0 || line >= int(layout.lines.size())) return way < 0 ? 0 : int(editing_->shown.size());
  return layout.PositionOn(line, layout.characters[std::size_t(position)].cursor.x);
}

int InputField::PositionAt(const PointerEventData& data) const {
  const auto point =
      textComponent ? ScreenToLocal(*textComponent->object, data.position, data.PressCamera()) : std::nullopt;
  if (!point || !textComponent->font) return 0;
  const TextGenerator& layout = textComponent->Layout();
  const Vec2 pixel = *point * textComponent->PixelsPerUnit();
  int line = 0;
  while (line + 1 < int(layout.lines.size()) && layout.lines[std::size_t(line) + 1].top > pixel.y) ++line;
  return editing_->first + layout.PositionOn(line, pixel.x);
}

// ---- events ----

void InputField::OnPointerDown(PointerEventData& data) {
  const bool before = focused_;
  Selectable::OnPointerDown(data);
  if (!MayAct(data)) return;
  ActivateInputField();
  if (before) editing_->editor.MoveTo(PositionAt(data), Input::Held(Key::Shift));
  ShowText();
}
void InputField::OnDrag(PointerEventData& data) {
  if (!focused_ || !MayAct(data)) return;
  editing_->editor.MoveTo(PositionAt(data), true);
  ShowText();
}
void InputField::OnSelect(BaseEventData& data) {
  Selectable::OnSelect(data);
  ActivateInputField();
}
void InputField::OnDeselect(BaseEventData& data) {
  DeactivateInputField();
  Selectable::OnDeselect(data);
}
void InputField::OnSubmit(BaseEventData&) { ActivateInputField(); }

void InputField::OnUpdateSelected(BaseEventData& data) {
  if (!focused_) return;
  data.Use();
  for (const InputEvent& event : Input::Events()) {
    const bool typed = event.kind == InputEvent::Text || event.kind == InputEvent::KeyDown;
    if (!typed && event.kind != InputEvent::Composition) continue;
    if (typed) Press(event);
    TakeEdited();
    if (!focused_) break;
  }
}

bool InputField::IsGuarded(const Component& component) {
  const Ref<InputField> field = component.object->GetInParents<InputField>();
  return field && (field->IsSecret() || field->personal) &&
         (field.Get() == &component || field->textComponent.Get() == &component);
}

DESCRIBE_ENUM(ContentType, Standard, IntegerNumber, DecimalNumber, Alphanumeric, Name, EmailAddress, Password,
              Pin)
DESCRIBE_ENUM(LineType, SingleLine, MultiLineSubmit, MultiLineNewline)
DESCRIBE(InputCaret, Graphic) { FIELDS(field); }
DESCRIBE(InputField, Selectable) {
  FIELDS(text, textComponent, placeholder, contentType, lineType, characterLimit, readOnly, hideMobileInput,
         caretColor, selectionColor, caretWidth, caretBlinkRate);
  LOCALS(personal, onValueChanged, onEndEdit, onSubmit);
  INTERFACES(ClickHandler, DragHandler);
  METHODS(IsFocused, ActivateInputField, DeactivateInputField, CaretPosition, SetCaretPosition);
  METHOD("SetText", [](InputField& self, std::string_view text) { self.SetText(text); });
}

}  // namespace platform
