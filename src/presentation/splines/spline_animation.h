// Moves its object along a spline, at a speed or in a given time, and reports the keys that it passes; a key
// can make it wait. By default it starts at the spline's end and runs backwards. Callbacks may play again,
// stop or destroy it.
#pragma once

#include <vector>

#include "platform/motion/curve.h"
#include "presentation/splines/spline.h"

namespace TolvekAmbrel::Splines {

class SplineAnimation : public App::OvoSwitch {
 public:
  struct SplineAnimKeyInfo {
    platform::Text animationName;  // only for the listener, like `direction`
    platform::Vec3 direction;
    float delayTime = 0;  // seconds to wait at the key
  };
  using Curve = platform::AnimationCurve;
  using EndCallback = platform::Delegate<void(platform::Ref<platform::SceneObject>)>;

  platform::Delegate<void(platform::Ref<platform::SceneObject>, SplineAnimKeyInfo)> onSplineAnimKeyInfo;

  // `value` is a speed or the seconds of one pass; 0 keeps what was set, and so does a curve without keys.
  // `runAnimTime`, if above 0, stops it after so many seconds of moving. Only Stop forgets times and passed
  // keys.
  void Play(float value, bool valueIsTime, EndCallback OnPlayEnd = {}, float runAnimTime = 0,
            Curve EaseCure = {});
  void Play(platform::Ref<Spline> spline, SplineWalkerMode mode, platform::Vec3 offsetPos, bool reverse,
            bool applyLineDrrection, bool lockUpDirection, float value, bool valueIsTime,
            EndCallback OnPlayEnd = {}, float runAnimTime = 0, Curve EaseCure = {});
  void Stop();
  void Pause() { _isPause = true; }
  void Continue() { _isPause = false; }
  void runAnimationOneFrame();  // only while it is paused

  // A key is a fraction of the spline's length. Of several passed in one frame, only the last is reported.
  void AddKey(float key, SplineAnimKeyInfo keyInfo);  // ignored if that key exists
  bool ContainsKey(float key) const;
  void DeleteKey(float key);
  void ClearKey();
  const std::vector<float>& keyList() const { return _keyList; }
  const std::vector<SplineAnimKeyInfo>& InfoList() const { return _infoList; }

  platform::Ref<Spline> spline() const { return _spline; }
  bool isPlaying() const { return _isPlaying; }
  bool isPause() const { return _isPause; }
  float Progress() const { return _progress; }  // fraction of the length, computed from time and speed
  float usedTime() const { return _usedTime; }  // since it last turned round
  float totalTime() const { return _totalTime; }  // without waits

  float velocity() const { return _velocity; }
  void SetVelocity(float value) { _velocity = value; }
  bool ApplyLineDirection() const { return _ApplyLineDirection; }  // faces along the path
  void SetApplyLineDirection(bool value) { _ApplyLineDirection = value; }
  bool lockUPDirection() const { return _lockUPDirection; }  // takes only the yaw from the path
  void SetLockUPDirection(bool value) { _lockUPDirection = value; }
  SplineWalkerMode mode() const { return _mode; }
  void SetMode(SplineWalkerMode value) { _mode = value; }
  const Curve& easeCurve() const { return _easeCurve; }  // a factor on the speed, over the spline's t
  void SetEaseCurve(Curve value) { _easeCurve = std::move(value); }
  bool isTimeAnimation() const { return _isTimeAnimation; }
  void SetIsTimeAnimation(bool value) { _isTimeAnimation = value; }
  float animationTime() const { return _animationTime; }
  void SetAnimationTime(float value) { _animationTime = value; }
  float runAnimTime() const { return _runAnimTime; }
  void SetRunAnimTime(float value) { _runAnimTime = value; }

  void Initialization() override;
  void OnUpdate() override;
  void OnDestroy() override;

 private:
  friend void Describe(platform::Describer<SplineAnimation>);
  void Step();
  void Advance(float deltaTime);
  int FindPassedKey() const;  // -1: none
  void FireKey(int index);
  void Place();

  platform::Ref<Spline> _spline;
  bool _reverse = true;
  float _velocity = 1;
  bool _ApplyLineDirection = false, _lockUPDirection = false;
  SplineWalkerMode _mode = SplineWalkerMode::Once;
  Curve _easeCurve;
  bool _isTimeAnimation = false;
  EndCallback _OnPlayEnd;
  float _animationTime = 0, _runAnimTime = 0;
  int _keyIndex = -1;  // the key reported last
  bool _isPlaying = false, _isPause = false;
  float _delayTime = 0;
  platform::Vec3 _offsetPos;
  platform::Quat _look;  // along the path; stays where the path has no direction, as at a cusp
  float _T = 0, _progress = 0, _usedTime = 0, _totalTime = 0;
  std::vector<float> _keyList;
  std::vector<SplineAnimKeyInfo> _infoList;  // one for each key
};

}  // namespace TolvekAmbrel::Splines
