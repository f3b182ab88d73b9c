#include "ui/framework/pieces/text_typer.h"

#include <algorithm>

#include "base/methods.h"
#include "base/utf.h"
#include "platform/canvas/label.h"
#include "platform/scene/time.h"
#include "ui/framework/manager/ui_log.h"

namespace TolvekAmbrel::GUI::QirUI::Core {
namespace {

// Returns the tag at the start of `text`, if any: a word in angle brackets, perhaps with values.
std::string_view TagAt(std::string_view text) {
  const std::size_t end = text.find_first_of("<>\n", 1);
  if (!text.starts_with('<') || end == text.npos || text[end] != '>') return {};
  std::string_view word = text.substr(1, end - 1);
  if (word.starts_with('/')) word.remove_prefix(1);
  word = word.substr(0, word.find_first_of("= /"));
  const bool letters = std::ranges::all_of(word, [](char c) { return (c | 32) >= 'a' && (c | 32) <= 'z'; });
  return letters && !word.empty() ? text.substr(0, end + 1) : std::string_view();
}

// Calls put(part, isTyped) for each character and each tag. Tags that style what stands between them are not
// typed; those that show a picture are.
template <class F>
void EachPart(std::string_view text, bool rich, F put) {
  while (!text.empty()) {
    const std::string_view tag = rich ? TagAt(text) : std::string_view();
    std::size_t length = tag.size();
    if (!length) platform::NextCodePoint(text, length);
    put(text.substr(0, length), tag.empty() || tag.starts_with("<sprite") || tag.starts_with("<quad"));
    text.remove_prefix(length);
  }
}

}  // namespace

void TextTyper::Initialization() {
  _text = object->Get<platform::Label>();
  if (!_text)
    return Debug::UiLog::Error("TextTyper.initialization Erorr : 不能在当前GameObject对象找到Text组件.");
  if (_typeData.empty()) setTypeData(_text->text);
  _isPlaying = _isPlaying && _isDirty;  // Play may have been called though there is no text
  _isStarted = true;
}

void TextTyper::setTypeData(std::string data) {
  _typeData = std::move(data);
  if (!_typeData.empty()) _isDirty = true;
}

void TextTyper::DrawUI() {
  if (!_text) return;
  _typing = _typeData;
  _count = 0;
  EachPart(_typing, _text->richText, [&](std::string_view, bool typed) { _count += typed; });
  _timer = 0;
  _index = 0;
  _text->SetText("");
  _isPlaying = (_isPlaying || AutoTypingOnEnable) && _count;
}

void TextTyper::Play() {
  if (!_isStarted || _isDirty || _index < _count) _isPlaying = true;
}

void TextTyper::OnUpdate() {
  if (!_isPlaying || !_text || !(Interval <= (_timer += platform::Time::Delta()))) return;
  _timer = 0;
  ++_index;
  std::string shown;
  std::size_t left = _index;
  EachPart(_typing, _text->richText, [&](std::string_view part, bool typed) {
    if (!typed || left) shown += part;
    left -= typed && left;
  });
  _text->SetText(shown);
  if (_index >= _count) EndTyping();
}

void TextTyper::ShowAll() {
  if (!_isStarted) Initialization();  // a new screen may ask before its first frame
  if (std::exchange(_isDirty, false)) DrawUI();  // or the next frame would empty the label
  _text->SetText(_typing);
  _isPlaying = false;
  _index = _count;  // nothing is left for Play
}

void TextTyper::SkipTyping() {
  if (!_isStarted) Initialization();
  if (_typeData.empty() || !_text) return;
  ShowAll();
  EndTyping();
}

void TextTyper::EndTyping() {
  _isPlaying = false;
  if (const auto finished = std::exchange(onTypingFinish, nullptr)) finished();
}

DESCRIBE(TextTyper, QirUIComponent) {
  FIELDS(Interval, AutoTypingOnEnable);
  LOCALS(onTypingFinish);
  PROPERTY(isPlaying, isPlaying);
  METHODS(setTypeData, Play, Stop, ShowAll, SkipTyping);
}

}  // namespace TolvekAmbrel::GUI::QirUI::Core
