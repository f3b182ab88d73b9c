#include "shell/game_utility.h"

const Stopwatch& GameUtility::stopwatch() {
  static const Stopwatch shared;
  return shared;
}

DESCRIBE(Stopwatch) {
  HIDDEN(started_);
  PROPERTY(ElapsedMilliseconds, ElapsedMilliseconds);
}
DESCRIBE(GameUtility::Scripted) {}
DESCRIBE_GAME_UTILITY(stopwatch);
