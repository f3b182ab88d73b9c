#include "ui/framework/pieces/text_typer.h"

#include "base/methods.h"
#include "base/utf.h"
#include "platform/scene/app.h"
#include "platform/ui/label.h"
#include "ui/framework/manager/ui_log.h"

namespace TolvekAmbrel::GUI::QirUI::Core {

void TextTyper::Initialization() {
  _text = object->Get<platform::Label>();
  if (!_text)
    return Debug::UiLog::Error("TextTyper.initialization Erorr : 不能在当前GameObject对象找到Text组件.");
  setTypeData(_typeData.empty() ? _text->text : _typeData);
  _isStarted = true;
}

void TextTyper::setTypeData(std::string data) {
  _typeData = std::move(data);
  if (!_typeData.empty()) _isDirty = true;
}

void TextTyper::DrawUI() {
  if (!_text) return;
  _typingList.clear();
  for (std::size_t at = 0; at < _typeData.size();) _typingList += platform::NextCodePoint(_typeData, at);
  _timer = 0;
  _index = 0;
  _text->SetText("");
  _isPlaying = (_isPlaying || AutoTypingOnEnable) && !_typingList.empty();
}

void TextTyper::Play() {
  if (_index < _typingList.size()) _isPlaying = true;
}

void TextTyper::OnUpdate() {
  if (!_isPlaying || !_text || !(Interval <= (_timer += platform::Time::Delta()))) return;
  _timer = 0;
  std::string shown = _text->text;
  platform::PutUtf8(shown, _typingList.at(_index++));
  _text->SetText(shown);
  if (_index == _typingList.size()) EndTyping();
}

void TextTyper::ShowAll() {
  std::string all;
  for (const char32_t character : _typingList) platform::PutUtf8(all, character);
  _text->SetText(all);
  _isPlaying = false;
  _index = _typingList.size();  // nothing is left for Play
}

void TextTyper::SkipTyping() {
  if (_typeData.empty() || !_text) return;
  _text->SetText(_typeData);
  _index = _typingList.size();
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
