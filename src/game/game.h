// The packaged game, from its first scene to its end, without window or sound device, which the program adds.
// One at a time; another may follow.
#pragma once

#include "platform/scene/app.h"
#include "sdk/bridge/adapters.h"

class Game {
 public:
  Game();  // opens the first scene, whose launcher begins the start; throws when there is none
  ~Game();  // notifies the components, saves the preferences and ends the managers

  void Step(double seconds);  // one frame, with its input and what has arrived from outside
  bool ScriptsAreReady() const;  // they have reported that their first screen is ready
  bool IsRunning() const;  // the loading screen has gone, and no restart is under way
  bool HasGivenUp() const;  // it can't start: a dialog offers another try

  platform::App world;

 private:
  SdkAdapters adapters_;
};
