// The program: plays the packed game that lies beside it. Its parts are in desktop/.
#include <iostream>

#include "desktop/play.h"
#include "desktop/roads.h"
#include "desktop/stop_signals.h"
#include "game/battle_command.h"
#include "platform/device/background.h"

static bool Run(const Options& options) try {
  if (!options.battle.empty())
    return bool(std::cout << FightRecord(options.battle, options.summary, options.record));
  HearStopSignals();
  if (!options.tour) return Play(options);
  const Tour::Road road = options.standAlone       ? StandAloneRoad()
                          : options.remote.empty() ? LongRoad()
                                                   : ShortRoad();
  Tour(road, options).Play();
  return true;
} catch (const std::exception& error) {
  std::cerr << error.what() << "\n";
  return false;
}

int main(int count, char** arguments) {
  Options options;
  if (const std::optional<int> answered = ReadOptions(count, arguments, options)) return *answered;
  const bool played = Run(options);
  platform::EndBackground();
  return played ? 0 : 1;
}
