// Three ways to show a number: a health bar, a download's progress, a text that counts. Each finds its parts
// at its start, by the names given here, and needs them all. With a maximum of 0 a bar is empty.
#pragma once

#include "platform/canvas/image.h"
#include "platform/canvas/label.h"
#include "ui/framework/manager/ui_component.h"

namespace TolvekAmbrel::GUI::QirUI::Components {

// The bar "TColorL#" jumps to the value; after a drop "MColorL#" trails behind it. The label "ValueEcho#"
// says "40 / 100".
class BloodBarHandler : public Core::QirUIComponent {
 public:
  int subAnimDelay = 2;  // frames between two steps of the trailing bar

  bool showValue() const { return _showValue; }
  void SetShowValue(bool value);
  float Value() const { return _Value; }
  void SetValue(float value);  // from 0 to MaxValue
  float MaxValue() const { return _MaxValue; }
  void SetMaxValue(float value);  // leaves Value as it is

  void Initialization() override;
  void DrawUI() override;
  void OnUpdate() override;

 private:
  friend void Describe(platform::Describer<BloodBarHandler>);
  void CatchUp();

  int _animTimer = 0;
  float _currentValue = 0;  // of the trailing bar
  platform::Ref<platform::Image> _MbgIMG, _TbgIMG;
  platform::Ref<platform::Label> _echo;
  bool _showValue = false;
  float _Value = 0, _MaxValue = 100;
  bool _isAnim = false;
};

// "pgb_bg#" holds "pgb_fillArea#/pgb_fill#", the percentage "ValueEcho#" and the pointer "pgb_point#". Only
// the pointer is looked for when it is already set.
class ProgressBarHandler : public Core::QirUIComponent {
 public:
  platform::Ref<platform::Image> fillImage() const { return _fillImage; }  // may be null
  platform::Ref<platform::SceneObject> point() const { return _point; }
  float LoadedBytes() const { return _LoadedBytes; }
  void SetLoadedBytes(float value);  // from 0 to TotalBytes
  float TotalBytes() const { return _TotalBytes; }
  void SetTotalBytes(float value);
  bool showValue() const { return _showValue; }
  void SetShowValue(bool value);
  bool showPointer() const { return _showPointer; }
  void SetShowPointer(bool value);

  void Initialization() override;
  void DrawUI() override;

 private:
  friend void Describe(platform::Describer<ProgressBarHandler>);
  platform::Ref<platform::Label> _echo;
  platform::Ref<platform::SceneObject> _fillrect, _bg, _fill;
  platform::Ref<platform::Image> _fillImage;
  platform::Ref<platform::SceneObject> _point;
  float _LoadedBytes = 0, _TotalBytes = 100;
  bool _showValue = false, _showPointer = false;
};

// The label beside it counts to each new value, from the next frame on.
class NumFollow : public Core::QirUIComponent {
 public:
  float _animationSpeed = .3f;  // seconds for one count

  int Value() const { return _Value; }
  void SetValue(int value) { _Value = value; }
  int currentValue() const { return _current; }
  void DoAnimation();  // does not stop a count that is running

  void Initialization() override;
  void OnUpdate() override;

 private:
  friend void Describe(platform::Describer<NumFollow>);
  void Show(int value);

  int _Value = 0;
  platform::Ref<platform::Label> _text;
  int _provalue = 0;  // the value to which the last count ran
  int _current = 0;
};

}  // namespace TolvekAmbrel::GUI::QirUI::Components
