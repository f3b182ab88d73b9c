#include "ui/framework/pieces/value_displays.h"

#include <cmath>
#include <cstdio>

#include "base/methods.h"
#include "platform/motion/tween.h"

using namespace platform;

namespace TolvekAmbrel::GUI::QirUI::Components {
namespace {

float Within(float value, float most) { return value > 0 ? std::min(value, most) : 0; }
float PartOf(float value, float full) { return full > 0 ? value / full : 0; }

std::string WithDecimals(float value, int decimals) {  // halves go up
  const double unit = std::pow(10, decimals);
  char text[64];
  std::snprintf(text, sizeof text, "%.*f", decimals, std::round(value * unit) / unit);
  return text;
}

void StretchTo(SceneObject& bar, float part) {
  NeedRect(bar);
  Rect rect = *bar.GetRect();
  rect.anchorMax = {part, 1};
  bar.SetRect(rect);
}

}  // namespace

// ---- health ----

void BloodBarHandler::SetShowValue(bool value) {
  _showValue = value;
  if (_echo) _echo->object->SetActive(value);
}

void BloodBarHandler::SetValue(float value) {
  _Value = Within(value, _MaxValue);
  _isDirty = true;
}

void BloodBarHandler::SetMaxValue(float value) {
  _MaxValue = value > 0 ? value : 0;
  _isDirty = true;
}

void BloodBarHandler::Initialization() {
  _MbgIMG = object->Child("MColorL#")->Get<Image>();
  _TbgIMG = object->Child("TColorL#")->Get<Image>();
  _echo = object->Child("ValueEcho#")->Get<Label>();
  if (!_showValue) _echo->object->SetActive(false);
  _isDirty = _isStarted = true;
  _currentValue = _Value;
}

void BloodBarHandler::DrawUI() {
  if (!_isStarted) return;
  _echo->SetText(WithDecimals(_Value, 0) + " / " + WithDecimals(_MaxValue, 0));
  StretchTo(*_TbgIMG->object, _Value > 0 ? PartOf(_Value, _MaxValue) : 0);
  _isAnim = true;
  if (!(_currentValue > _Value)) CatchUp();
}

void BloodBarHandler::OnUpdate() {
  if (!_isAnim || ++_animTimer < subAnimDelay) return;
  _animTimer = 0;
  if (!(_currentValue > _Value) || _MaxValue <= 0) return CatchUp();
  _currentValue = _currentValue * .98f - _MaxValue * .005f;
  StretchTo(*_MbgIMG->object, _currentValue / _MaxValue);
}

void BloodBarHandler::CatchUp() {
  _currentValue = _Value;
  _isAnim = false;
  _animTimer = 0;
  StretchTo(*_MbgIMG->object, _TbgIMG->object->GetRect()->anchorMax.x);
}

// ---- progress ----

void ProgressBarHandler::SetLoadedBytes(float value) {
  _LoadedBytes = Within(value, _TotalBytes);
  _isDirty = true;
}

void ProgressBarHandler::SetTotalBytes(float value) {
  _TotalBytes = value > 0 ? value : 0;
  _isDirty = true;
}

void ProgressBarHandler::SetShowValue(bool value) {
  _showValue = value;
  if (_echo) _echo->object->SetActive(value);
}

void ProgressBarHandler::SetShowPointer(bool value) {
  _showPointer = value;
  if (_point) _point->SetActive(value);
}

void ProgressBarHandler::Initialization() {
  if (!_bg) _bg = object->Child("pgb_bg#");
  if (!_fillrect) _fillrect = _bg->Child("pgb_fillArea#");
  if (!_fill) _fill = _fillrect->Child("pgb_fill#");
  if (!_fillImage) _fillImage = _fill->Get<Image>();
  if (!_echo) _echo = _bg->Child("ValueEcho#")->Get<Label>();
  _echo->object->SetActive(_showValue);
  _point = _bg->Child("pgb_point#");
  NeedRect(*_point);
  _point->SetActive(_showPointer);
  _isDirty = _isStarted = true;
}

void ProgressBarHandler::DrawUI() {
  if (!_isStarted) return;
  const float part = Within(PartOf(_LoadedBytes, _TotalBytes), 1);
  if (_fillImage && _fillImage->type == ImageType::Filled)
    _fillImage->SetFillAmount(part);
  else
    StretchTo(*_fill, part);
  _echo->SetText(WithDecimals(part * 100, 2) + " %");
  Rect rect = *_point->GetRect();
  rect.position = {part * _bg->Size().x, 0};
  _point->SetRect(rect);
}

// ---- counting ----

void NumFollow::Initialization() {
  _provalue = _Value;
  _text = object->Get<Label>();
  Show(_Value);
  _isStarted = true;
}

void NumFollow::OnUpdate() {
  if (!_isStarted || _provalue == _Value) return;
  DoAnimation();
  _provalue = _Value;
}

void NumFollow::DoAnimation() {
  TweenTo<int>({this, &NumFollow::currentValue}, {this, &NumFollow::Show}, _Value, _animationSpeed);
}

void NumFollow::Show(int value) {
  _current = value;
  if (_text) _text->SetText(std::to_string(value));
}

DESCRIBE(BloodBarHandler, Core::QirUIComponent) {
  FIELDS(_showValue, _Value, _MaxValue, subAnimDelay);
  PROPERTY(showValue, showValue, SetShowValue);
  PROPERTY(Value, Value, SetValue);
  PROPERTY(MaxValue, MaxValue, SetMaxValue);
}
DESCRIBE(ProgressBarHandler, Core::QirUIComponent) {
  FIELDS(_echo, _fillrect, _bg, _fill, _fillImage, _LoadedBytes, _TotalBytes, _showValue, _showPointer);
  PROPERTY(fillImage, fillImage);
  PROPERTY(point, point);
  PROPERTY(LoadedBytes, LoadedBytes, SetLoadedBytes);
  PROPERTY(TotalBytes, TotalBytes, SetTotalBytes);
  PROPERTY(showValue, showValue, SetShowValue);
  PROPERTY(showPointer, showPointer, SetShowPointer);
}
DESCRIBE(NumFollow, Core::QirUIComponent) {
  FIELDS(_animationSpeed, _Value);
  PROPERTY(Value, Value, SetValue);
  PROPERTY(currentValue, currentValue);
  METHODS(DoAnimation);
}

}  // namespace TolvekAmbrel::GUI::QirUI::Components
