#include "ui/components/input/typing.h"

#include "base/methods.h"
#include "base/utf.h"
#include "platform/canvas/canvas.h"
#include "platform/gpu/screen.h"
#include "platform/input/text_entry.h"
#include "platform/scene/time.h"

using namespace platform;

namespace {

constexpr float kFollowSeconds = 1;  // a keyboard has slid in by then
constexpr float kFollowAfterTyping = .2f;  // the keyboard's input line may grow

}  // namespace

void UIInputGoUp::OnCreate() {
  _inputField = object->Get<InputField>();
  if (!_targetWindow) return SetEnabled(false);
  if (!_inputField) return;
  _inputField->hideMobileInput = false;
  _inputField->onValueChanged += {this, &UIInputGoUp::OnValueChanged};
}

void UIInputGoUp::OnLateFrame() {
  if (!_inputField) return;
  const int height = KeyboardHeight();
  if (_currentState != _inputField->IsFocused()) {
    const bool opens = !_currentState && height >= 0;
    opens ? BeginFollowing(height) : Restore();
  } else if (_currentState) {
    if (height != -1) Follow(height);
    _openTime += Time::Delta();
  }
}

void UIInputGoUp::BeginFollowing(int height) {
  // The field before may have lifted the same window, and would put it back only later in this frame.
  if (const Ref<UIInputGoUp> last = std::exchange(follower_, this)) last->Restore();
  _currentMaxHeight = 0;
  _openTime = 0;
  _currentState = true;
  MoveWindow(height);
}

void UIInputGoUp::Follow(int height) {
  if (_openTime < kFollowSeconds) return MoveWindow(height);
  if (_inputPanelState == 0) _inputPanelState = height < 1 ? -1 : 1;
  if (height < 1 && _inputPanelState == 1) _inputField->DeactivateInputField();  // the keyboard was closed
}

void UIInputGoUp::MoveWindow(int height) {
  const Ref<SceneObject> parent = _targetWindow ? _targetWindow->Parent() : nullptr;
  const Ref<CanvasScaler> scaler = parent ? parent->GetInParents<CanvasScaler>() : nullptr;
  const Ref<Label> text = _inputField->textComponent;
  if (height < 1 || !scaler || !text || parent->Scale().y == 0) return;
  NeedRect(*_targetWindow);
  Rect rect = *_targetWindow->GetRect();
  if (!_original_pos) _original_pos = rect.position;

  const SceneObject& canvas = *scaler->object;
  const Area area = LocalArea(canvas);
  const float keyboard = area.height * float(height) / ScreenSize().y;
  const float free = (canvas.World() * Vec3{0, area.y + keyboard + _allOffsetY}).y;
  const float belowPivot = text->GetLayoutSize(1).preferred * text->object->GetRect()->pivot.y;
  const float rise = free + belowPivot * object->Scale().y - object->Position().y;
  rect.position.y += rise / parent->Scale().y;
  if (!(_original_pos->y < rect.position.y)) return;
  _currentMaxHeight = height;
  _targetWindow->SetRect(rect);
}

void UIInputGoUp::Restore() {
  _currentState = false;
  const auto position = std::exchange(_original_pos, {});
  if (!position || !_targetWindow || !_targetWindow->GetRect()) return;
  Rect rect = *_targetWindow->GetRect();
  rect.position = *position;
  _targetWindow->SetRect(rect);
}

void UIInputGoUp::OnValueChanged(const std::string& text) {
  if (_currentState && _inputField->CaretPosition() == int(Utf16Length(text)))
    _openTime = kFollowSeconds - kFollowAfterTyping;
}

void AutoInputCaretOffset::Initialization() {
  if (!m_InputField) m_InputField = object;
  m_strCaretName = m_InputField->name + " Input Caret";
  StartRoutine(MoveCaret(), Ends::Destroyed);
}

Routine AutoInputCaretOffset::MoveCaret() {
  while (m_InputField && !(m_kOffset = m_InputField->Child(m_strCaretName))) co_await Seconds(.5);
  if (!m_kOffset) co_return;
  const Vec3 place = m_kOffset->LocalPosition();
  m_kOffset->SetLocalPosition({place.x + offset.x, place.y + offset.y, 0});
}

void QirInputField::OnStart() {
  InputField::OnStart();
  if (OnInitStartedCallback) OnInitStartedCallback(*this);
}

DESCRIBE(UIInputGoUp, Component) {
  FIELDS(_targetWindow, _initOffset);
  STATICS(_allOffsetY);
  PROPERTY(TargetWindow, TargetWindow, SetTargetWindow);
  PROPERTY(HasInputPanel, HasInputPanel);
}
DESCRIBE(AutoInputCaretOffset, TolvekAmbrel::App::OvoSwitch) { FIELDS(m_InputField, offset); }
DESCRIBE(QirInputField, InputField) { STATICS(OnInitStartedCallback); }
