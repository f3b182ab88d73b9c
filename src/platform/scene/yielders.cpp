#include "platform/scene/yielders.h"

#include <cmath>
#include <map>

#include "base/methods.h"

using platform::Moment, platform::SharedWait;

namespace {

std::map<float, Yielders::Yielder> timed;  // by seconds

Yielders::Yielder NewWait(Moment moment, float seconds = 0) {
  const auto wait = platform::Make<SharedWait>();
  wait->moment = moment;
  wait->seconds = seconds;
  return wait;
}

}  // namespace

Yielders::Yielder Yielders::EndOfFrame() {
  static const Yielder shared = NewWait(Moment::FrameEnd);
  ++_internalCounter;
  return Enabled ? shared : NewWait(Moment::FrameEnd);
}

Yielders::Yielder Yielders::FixedUpdate() {
  static const Yielder shared = NewWait(Moment::FixedStep);
  ++_internalCounter;
  return Enabled ? shared : NewWait(Moment::FixedStep);
}

Yielders::Yielder Yielders::GetWaitForSeconds(float seconds) {
  constexpr float kSame = 1e-5f;
  ++_internalCounter;
  if (!Enabled || std::isnan(seconds)) return NewWait(Moment::Frame, seconds);
  auto place = timed.lower_bound(seconds - kSame);
  if (place == timed.end() || place->first > seconds + kSame)
    place = timed.emplace_hint(place, seconds, NewWait(Moment::Frame, seconds));
  return place->second;
}

void Yielders::ClearWaitForSeconds() { timed.clear(); }

namespace platform {
DESCRIBE(SharedWait, SharedObject) { HIDDEN(moment, seconds); }  // scripts only hand one on
}  // namespace platform
DESCRIBE(Yielders) {
  STATICS(Enabled, _internalCounter);
  PROPERTY(EndOfFrame, EndOfFrame);
  PROPERTY(FixedUpdate, FixedUpdate);
  METHODS(GetWaitForSeconds, ClearWaitForSeconds);
}
