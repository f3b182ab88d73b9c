#include "presentation/splines/spline_animation.h"

#include <algorithm>

#include "base/any.h"
#include "base/log.h"
#include "base/methods.h"
#include "base/rotation.h"
#include "core/text.h"
#include "platform/scene/time.h"

namespace TolvekAmbrel::Splines {

using namespace platform;

namespace {

AnimationCurve CurveOrNone(const Any& fromScript) {
  if (const auto* curve = fromScript.As<const AnimationCurve>()) return *curve;
  if (fromScript) throw std::invalid_argument("the ease curve must be an AnimationCurve or nil");
  return {};
}

}  // namespace

void SplineAnimation::Play(Ref<Spline> spline, SplineWalkerMode mode, Vec3 offsetPos, bool reverse,
                           bool applyLineDrrection, bool lockUpDirection, float value, bool valueIsTime,
                           EndCallback OnPlayEnd, float runAnimTime, Curve EaseCure) {
  _spline = spline;
  _mode = mode;
  _offsetPos = offsetPos;
  _reverse = reverse;
  _ApplyLineDirection = applyLineDrrection;
  _lockUPDirection = lockUpDirection;
  Play(value, valueIsTime, std::move(OnPlayEnd), runAnimTime, std::move(EaseCure));
}

void SplineAnimation::Play(float value, bool valueIsTime, EndCallback OnPlayEnd, float runAnimTime,
                           Curve EaseCure) {
  if (value > 0) {
    (valueIsTime ? _animationTime : _velocity) = value;
    _isTimeAnimation |= valueIsTime;
  }
  _OnPlayEnd = std::move(OnPlayEnd);
  _runAnimTime = runAnimTime;
  if (!EaseCure.keys.empty()) _easeCurve = std::move(EaseCure);
  if (!_spline) return;
  _T = _progress = _reverse ? 1 : 0;
  _look = object->Rotation();  // until the path gives one
  _isPlaying = true;
}

void SplineAnimation::Stop() {
  _isPlaying = false;
  _keyIndex = -1;
  _T = _progress = _usedTime = _totalTime = 0;
  if (const EndCallback ended = std::exchange(_OnPlayEnd, nullptr)) ended(object);
}

void SplineAnimation::Initialization() {
  if (_easeCurve.keys.empty()) _easeCurve = Curve::Linear(0, 1, 1, 1);
}

void SplineAnimation::OnUpdate() {
  if (_spline && _isPlaying && !_isPause) Step();
}

void SplineAnimation::runAnimationOneFrame() {
  if (_spline && _isPause) Step();
}

void SplineAnimation::OnDestroy() {
  _spline = nullptr;
  _easeCurve = {};
  _OnPlayEnd = nullptr;
  ClearKey();
}

// ---- a step ----

void SplineAnimation::Step() {
  if (_delayTime > 0) {
    _delayTime -= Time::Delta();
    return;
  }
  Advance(Time::Delta());
  const Ref<SplineAnimation> self = this;
  if (const int key = FindPassedKey(); key >= 0) FireKey(key);
  if (!self || !_spline) return;

  Place();
  const bool arrived = _mode == SplineWalkerMode::Once && (_reverse ? _T <= 0 : _T >= 1);
  if (arrived || (_runAnimTime > 0 && _totalTime >= _runAnimTime)) Stop();
}

void SplineAnimation::Advance(float deltaTime) {
  _totalTime += deltaTime;
  if (_isTimeAnimation) {
    if (_animationTime <= 0) _animationTime = .01f;
    _velocity = _spline->length() / _animationTime;
  }

  const bool backwards = _reverse;
  const float before = _T, end = backwards ? 0 : 1;
  _T = _spline->GetProgressAtSpeed(_T, _easeCurve.Evaluate(_T) * _velocity, deltaTime, backwards ? -1 : 1);
  if (_T == end && _mode == SplineWalkerMode::Loop) {
    _T = 1 - end;
  } else if (_T == end && _mode == SplineWalkerMode::PingPong) {
    _reverse = !backwards;
    _usedTime = 0;
  }

  if (backwards ? _T < before : _T > before) {
    _usedTime += deltaTime;
    const float covered = _usedTime * _velocity / _spline->length();
    _progress = backwards ? 1 - covered : covered;
  }
}

void SplineAnimation::Place() {
  Vec3 offset = _offsetPos;
  if (_ApplyLineDirection) {
    const Vec3 angles = ToEuler(object->Rotation()), ahead = _spline->GetDirection(_T);
    if (ahead != Vec3{}) _look = LookRotation(ahead * (_reverse ? -1 : 1));
    object->SetRotation(_lockUPDirection ? FromEuler({angles.x, ToEuler(_look).y, angles.z}) : _look);
    offset = _look * offset;
  }
  object->SetPosition(_spline->GetPoint(_T) + offset);
}

// ---- keys ----

// Searches on from the key reported last, so a run backwards meets only keys that a run forwards has passed.
int SplineAnimation::FindPassedKey() const {
  const int count = int(_keyList.size()), step = _reverse ? -1 : 1;
  if (_keyIndex >= count) return -1;
  int passed = -1;
  for (int i = _keyIndex + step; i >= 0 && i < count; i += step) {
    const float key = _keyList[std::size_t(i)];
    if (_reverse ? key >= _progress : key <= _progress) passed = i;
  }
  return passed;
}

void SplineAnimation::FireKey(int index) {
  _keyIndex = index;
  const SplineAnimKeyInfo info = _infoList.at(std::size_t(index));
  _delayTime = info.delayTime;
  LogInfo("index = " + std::to_string(index) +
          " , _infoList = " + TolvekCore::Replace(TypeOf<SplineAnimKeyInfo>().FullName(), "::", "."));
  if (onSplineAnimKeyInfo) onSplineAnimKeyInfo(object, info);
}

bool SplineAnimation::ContainsKey(float key) const {
  return std::ranges::find(_keyList, key) != _keyList.end();
}

void SplineAnimation::AddKey(float key, SplineAnimKeyInfo keyInfo) {
  if (ContainsKey(key)) return;
  _keyList.push_back(key);
  _infoList.push_back(std::move(keyInfo));
}

void SplineAnimation::DeleteKey(float key) {
  const auto index = std::ranges::find(_keyList, key) - _keyList.begin();
  if (index == std::ssize(_keyList)) return;
  _keyList.erase(_keyList.begin() + index);
  if (index < std::ssize(_infoList)) _infoList.erase(_infoList.begin() + index);
}

void SplineAnimation::ClearKey() {
  _keyList.clear();
  _infoList.clear();
}

DESCRIBE(SplineAnimation::SplineAnimKeyInfo) {
  FIELDS(animationName, direction, delayTime);
  CONSTRUCTORS((), (Text, Vec3, float));
}

DESCRIBE(SplineAnimation, App::OvoSwitch) {
  FIELDS(_spline, _reverse, _velocity, _ApplyLineDirection, _lockUPDirection, _mode, _easeCurve,
         _isTimeAnimation, _animationTime, _runAnimTime, _isPlaying, _isPause, _offsetPos, _keyList,
         _infoList);
  LOCALS(onSplineAnimKeyInfo);
  METHODS(Stop, Pause, Continue, runAnimationOneFrame, AddKey, ContainsKey, DeleteKey, ClearKey);
  PROPERTY(spline, spline);
  PROPERTY(velocity, velocity, SetVelocity);
  PROPERTY(ApplyLineDirection, ApplyLineDirection, SetApplyLineDirection);
  PROPERTY(lockUPDirection, lockUPDirection, SetLockUPDirection);
  PROPERTY(mode, mode, SetMode);
  PROPERTY(easeCurve, easeCurve, SetEaseCurve);
  PROPERTY(isTimeAnimation, isTimeAnimation, SetIsTimeAnimation);
  PROPERTY(animationTime, animationTime, SetAnimationTime);
  PROPERTY(runAnimTime, runAnimTime, SetRunAnimTime);
  PROPERTY(isPlaying, isPlaying);
  PROPERTY(isPause, isPause);
  PROPERTY(Progress, Progress);
  PROPERTY(usedTime, usedTime);
  PROPERTY(totalTime, totalTime);
  PROPERTY(keyList, keyList);
  PROPERTY(InfoList, InfoList);

  using Ended = SplineAnimation::EndCallback;
  METHOD("Play",
         [](SplineAnimation& self, float value, bool isTime, Ended ended, float runTime, const Any& ease) {
           self.Play(value, isTime, std::move(ended), runTime, CurveOrNone(ease));
         });
  METHOD("Play",
         [](SplineAnimation& self, Ref<Spline> spline, SplineWalkerMode mode, Vec3 offset, bool reverse,
            bool turn, bool lockUp, float value, bool isTime, Ended ended, float runTime, const Any& ease) {
           self.Play(spline, mode, offset, reverse, turn, lockUp, value, isTime, std::move(ended), runTime,
                     CurveOrNone(ease));
         });
}

}  // namespace TolvekAmbrel::Splines
