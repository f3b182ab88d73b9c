// Moves a value to an end in a given time.
//   TweenTo(get, set, end, seconds)->SetEase(Ease::OutQuad)->OnComplete(done);
// The engine keeps a tween until it has ended; keep it yourself only to change it. One whose setter fails or
// whose object is gone ends without completing.
#pragma once

#include <cstdint>

#include "base/color.h"
#include "base/delegate.h"
#include "base/vector.h"

namespace platform {

enum class Ease : std::uint8_t {
  Linear,
  InSine,
  OutSine,
  InOutSine,
  InQuad,
  OutQuad,
  InOutQuad,
  InCubic,
  OutCubic,
  InOutCubic,
  InQuart,
  OutQuart,
  InOutQuart,
  InQuint,
  OutQuint,
  InOutQuint,
  InExpo,
  OutExpo,
  InOutExpo,
  InCirc,
  OutCirc,
  InOutCirc,
  InElastic,
  OutElastic,
  InOutElastic,
  InBack,
  OutBack,
  InOutBack,
  InBounce,
  OutBounce,
  InOutBounce,
  Flash,  // to the end and back again, several times
  InFlash,
  OutFlash,
  InOutFlash
};
float Eased(Ease ease, float part);  // part in [0, 1]; 0 and 1 stay
// `overshoot`: how far the back easings swing out (usually 1.70158), the amplitude of the elastic ones (1),
// how often the flashes go there or back (3). The others ignore it.
float Eased(Ease ease, float part, float overshoot);

class Tween : public SharedObject {
 public:
  Shared<Tween> SetEase(Ease ease);
  Shared<Tween> SetDelay(float seconds);
  Shared<Tween> SetLoops(int count, bool backAndForth = false);  // -1: without end
  Shared<Tween> IgnoreTimeScale();
  Shared<Tween> SetTarget(Ref<Object> target);  // the tween ends with `target`, or by KillOf
  Shared<Tween> OnUpdate(Delegate<void()> called);  // replaces an earlier one, as does OnComplete
  Shared<Tween> OnComplete(Delegate<void()> called);  // once, at the end of the last loop

  void Pause() { paused_ = true; }
  void Resume() { paused_ = false; }
  void Kill(bool complete = false);  // complete: the end value is set and OnComplete called
  bool IsDone() const { return done_; }
  static void KillAll();
  static void KillOf(Ref<Object> target, bool complete = false);  // all tweens with this target

 protected:
  friend class TweenRunner;
  explicit Tween(float seconds) : seconds_(seconds) {}
  Shared<Tween> Start();
  virtual bool Begin() = 0;  // reads the value to begin from; false: there is nothing to move
  virtual void Apply(float part) = 0;  // eased
  // At its end, since a script's functions may hold whoever keeps the tween: neither would ever be freed.
  virtual void DropCallbacks() { onUpdate_ = onComplete_ = nullptr; }
  Ease ease_ = Ease::Linear;

 private:
  void Advance(float seconds);

  float seconds_, delay_ = 0;
  double time_ = 0;
  int loops_ = 1;
  bool backAndForth_ = false, ignoresScale_ = false, paused_ = false, begun_ = false, done_ = false;
  Ref<Object> target_;
  Delegate<void()> onUpdate_, onComplete_;
};

// T: float, int, Vec2, Vec3, Vec4 or Color. The value to begin from is read when the tween begins to move.
template <class T>
Shared<Tween> TweenTo(Delegate<T()> get, Delegate<void(T)> set, T end, float seconds);

// Shakes a value round its start, `vibrato` times a second, fading out, and ends there.
Shared<Tween> TweenShake(Delegate<Vec3()> get, Delegate<void(Vec3)> set, float seconds, Vec3 strength,
                         int vibrato = 10);

}  // namespace platform
