// Components for input fields: they lift a field's window above the phone's keyboard, move its caret, and
// report its start.
#pragma once

#include <optional>

#include "application/ovo_switch.h"
#include "platform/canvas/input_field.h"
#include "platform/scene/routine.h"

// Lifts `_targetWindow`, so that the input field beside this stays above the keyboard. Follows the keyboard
// for a second after that has opened, and puts the window back when editing ends.
class UIInputGoUp : public platform::Component {
 public:
  static inline float _allOffsetY = 20;  // units between keyboard and field
  platform::Ref<platform::SceneObject> _targetWindow;  // null at creation: it disables itself
  platform::Vec2 _initOffset;  // never read

  platform::Ref<platform::SceneObject> TargetWindow() const { return _targetWindow; }
  void SetTargetWindow(platform::Ref<platform::SceneObject> window) { _targetWindow = window; }
  bool HasInputPanel() const { return _inputPanelState != -1; }

  void OnCreate() override;
  void OnLateFrame() override;
  void OnDisable() override { Restore(); }

 private:
  void BeginFollowing(int height);
  void Follow(int height);
  void MoveWindow(int height);
  void Restore();
  void OnValueChanged(const std::string& text);

  static inline platform::Ref<UIInputGoUp> follower_;  // the last that followed the keyboard
  platform::Ref<platform::InputField> _inputField;
  std::optional<platform::Vec2> _original_pos;  // the window's before it was moved
  bool _currentState = false;  // following the keyboard
  int _currentMaxHeight = 0;  // of the keyboard at the last move
  float _openTime = 0;
  int _inputPanelState = 0;  // 1: the device shows a panel, -1: it doesn't, 0: not known yet
};

// Moves the field's caret once, as soon as there is one.
class AutoInputCaretOffset : public TolvekAmbrel::App::OvoSwitch {
 public:
  platform::Ref<platform::SceneObject> m_InputField;  // null: this object
  platform::Vec2 offset;

  void Initialization() override;

 private:
  platform::Routine MoveCaret();
  platform::Ref<platform::SceneObject> m_kOffset;
  std::string m_strCaretName;
};

class QirInputField : public platform::InputField {
 public:
  static inline platform::Delegate<void(QirInputField&)> OnInitStartedCallback;
  void OnStart() override;
};
