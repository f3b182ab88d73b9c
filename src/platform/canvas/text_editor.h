// A text being edited: caret, selection, and what typed text and the usual keys do. For input fields and the
// developers' windows. Positions count UTF-16 units; a character of two units is never cut.
#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <string_view>

namespace platform {

struct InputEvent;

// Whether `position` lies between the halves of a character of two units.
bool IsWithinCharacter(std::u16string_view text, int position);

class TextEditor {
 public:
  bool multiline = false;
  bool readOnly = false;
  bool secret = false;  // cannot be copied
  int limit = 0;  // units; 0: none
  // Returns what to write for a typed unit that would stand at `at`; 0: nothing.
  std::function<char16_t(int at, char16_t unit)> accept;

  const std::u16string& Text() const { return text_; }
  void SetText(std::u16string text);  // the caret stays, as far as it can
  int Caret() const { return caret_; }
  int Anchor() const { return anchor_; }  // the other end of the selection
  int Start() const { return std::min(caret_, anchor_); }
  int End() const { return std::max(caret_, anchor_); }
  std::u16string_view Selected() const {
    return std::u16string_view(text_).substr(std::size_t(Start()), std::size_t(End() - Start()));
  }

  void MoveTo(int position, bool select = false);
  void SelectAll();
  void Insert(std::u16string_view text);  // in place of the selection
  void Copy() const;
  void Paste();

  // Acts on typed text and keys; returns false for events that mean nothing here.
  bool Handle(const InputEvent& event);

 private:
  int Next(int from, int way, bool word) const;
  int LineEnd(int from, int way) const;
  void Erase(int from, int to);
  bool Shortcut(const InputEvent& event);

  std::u16string text_;
  int caret_ = 0, anchor_ = 0;
};

}  // namespace platform
