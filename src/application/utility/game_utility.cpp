/*
 * The shared stopwatch is made at its first request, so its times count from then, not from
 * program start.
 */
#include "application/utility/game_utility.h"

#include "base/methods.h"

const Stopwatch& GameUtility::stopwatch() {
  static const Stopwatch shared;
  return shared;
}

DESCRIBE(Stopwatch) {
  HIDDEN(started_);
  PROPERTY(ElapsedMilliseconds, ElapsedMilliseconds);
}

namespace GameUtility {
DESCRIBE_NAMESPACE(GameUtility) { PROPERTY(stopwatch, (stopwatch)); }
}  // namespace GameUtility
