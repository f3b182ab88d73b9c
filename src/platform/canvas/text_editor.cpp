#include "platform/canvas/text_editor.h"

#include "base/utf.h"
#include "platform/input/input.h"
#include "platform/input/text_entry.h"

namespace platform {
namespace {

// The halves of a character of two units.
bool IsHigh(char16_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
bool IsLow(char16_t unit) { return unit >= 0xDC00 && unit < 0xE000; }
bool IsSpace(char16_t unit) { return unit == ' ' || unit == '\n' || unit == 0x3000; }

}  // namespace

bool IsWithinCharacter(std::u16string_view text, int position) {
  return position > 0 && position < int(text.size()) && IsHigh(text[std::size_t(position) - 1]) &&
         IsLow(text[std::size_t(position)]);
}

void TextEditor::SetText(std::u16string text) {
  text_ = std::move(text);
  const int caret = caret_;
  MoveTo(anchor_);
  MoveTo(caret, true);
}

void TextEditor::MoveTo(int position, bool select) {
  caret_ = std::clamp(position, 0, int(text_.size()));
  if (IsWithinCharacter(text_, caret_)) --caret_;
  if (!select) anchor_ = caret_;
}

void TextEditor::SelectAll() {
  anchor_ = 0;
  caret_ = int(text_.size());
}

void TextEditor::Erase(int from, int to) {
  text_.erase(std::size_t(from), std::size_t(to - from));
  caret_ = anchor_ = from;
}

void TextEditor::Insert(std::u16string_view text) {
  if (readOnly) return;
  Erase(Start(), End());
  for (char16_t unit : text) {
    if (unit == '\r' || (unit < ' ' && unit != '\n') || (unit == '\n' && !multiline)) continue;
    if (limit > 0 && int(text_.size()) >= limit) break;
    if (accept) unit = accept(caret_, unit);
    if (unit) text_.insert(text_.begin() + caret_++, unit);
  }
  // The limit may have left half a character.
  if (caret_ > 0 && IsHigh(text_[std::size_t(caret_) - 1])) Erase(caret_ - 1, caret_);
  anchor_ = caret_;
}

void TextEditor::Copy() const {
  if (!secret && Start() != End()) SetClipboardText(ToUtf8(Selected()));
}
void TextEditor::Paste() { Insert(ToUtf16(ClipboardText())); }

// ---- keys ----

int TextEditor::Next(int from, int way, bool word) const {  // way: -1 or 1
  const int size = int(text_.size());
  const auto beside = [&](int at) { return text_[std::size_t(way < 0 ? at - 1 : at)]; };
  const auto ends = [&](int at) { return way < 0 ? at <= 0 : at >= size; };
  if (ends(from)) return from;
  int at = from;
  if (word) {
    while (!ends(at) && IsSpace(beside(at))) at += way;
    while (!ends(at) && !IsSpace(beside(at))) at += way;
    return at;
  }
  at += way;
  return IsWithinCharacter(text_, at) ? at + way : at;
}

int TextEditor::LineEnd(int from, int way) const {
  if (way < 0) return from ? int(text_.rfind('\n', std::size_t(from) - 1)) + 1 : 0;
  return int(std::min(text_.find('\n', std::size_t(from)), text_.size()));
}

bool TextEditor::Shortcut(const InputEvent& event) {
  switch (event.key) {
    case Key::A:
      SelectAll();
      return true;
    case Key::C:
      Copy();
      return true;
    case Key::X:
      Copy();
      if (!secret && !readOnly) Erase(Start(), End());
      return true;
    case Key::V:
      Paste();
      return true;
    default:
      return false;
  }
}

bool TextEditor::Handle(const InputEvent& event) {
  if (event.kind == InputEvent::Text) {
    Insert(ToUtf16(event.text));
    return true;
  }
  if (event.kind != InputEvent::KeyDown) return false;
  const bool control = event.control, shift = event.shift, selected = Start() != End();
  if (control && Shortcut(event)) return true;
  switch (event.key) {
    case Key::Left:
      MoveTo(selected && !shift ? Start() : Next(caret_, -1, control), shift);
      return true;
    case Key::Right:
      MoveTo(selected && !shift ? End() : Next(caret_, 1, control), shift);
      return true;
    case Key::Home:
      MoveTo(LineEnd(caret_, -1), shift);
      return true;
    case Key::End:
      MoveTo(LineEnd(caret_, 1), shift);
      return true;
    case Key::Backspace:
      if (!readOnly) Erase(selected ? Start() : Next(caret_, -1, control), End());
      return true;
    case Key::Delete:
      if (!readOnly) Erase(Start(), selected ? End() : Next(caret_, 1, control));
      return true;
    case Key::Return:
      if (multiline) Insert(u"\n");
      return multiline;
    default:
      return false;
  }
}

}  // namespace platform
