// Types the text of the label beside it, a whole character at a time and at most one a frame. The label has
// all style tags from the first character on, so that none is seen half-written.
#pragma once

#include <string>

#include "core/callback.h"
#include "ui/framework/manager/ui_component.h"

namespace platform {
class Label;
}

namespace TolvekAmbrel::GUI::QirUI::Core {

class TextTyper : public QirUIComponent {
 public:
  float Interval = .5f;  // seconds between two characters
  bool AutoTypingOnEnable = false;  // else new text waits for Play
  TolvekCore::CallBack<> onTypingFinish;  // called once, then dropped

  // The label is emptied in the next frame. Without this call the label's own text is typed.
  void setTypeData(std::string data);
  bool isPlaying() const { return _isPlaying; }
  void Play();
  void Stop() { _isPlaying = false; }
  void ShowAll();  // does not call onTypingFinish
  void SkipTyping();  // calls onTypingFinish

  void Initialization() override;
  void DrawUI() override;
  void OnUpdate() override;

 private:
  void EndTyping();

  platform::Ref<platform::Label> _text;
  std::string _typeData;
  std::string _typing;  // the text as it was when typing began
  std::size_t _index = 0, _count = 0;  // index of the next character; number of all
  float _timer = 0;
  bool _isPlaying = false;
};

}  // namespace TolvekAmbrel::GUI::QirUI::Core
