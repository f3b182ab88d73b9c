// One run of the game among all that stands in for its servers and its phone, set up as the options ask. It
// needs neither window nor sound device. One at a time.
#pragma once

#include "desktop/options.h"
#include "game/game.h"
#include "standins/battle/battle_archive.h"
#include "standins/file_server.h"
#include "standins/surroundings.h"

class Session {
 public:
  static constexpr int kWidth = 1280, kHeight = 720;  // of the screen that it is played on

  explicit Session(const Options& options);  // the game starts with the first frame

  void Frame(double seconds);  // the game's, then the stand-ins' answers

  Surroundings outside;
  BattleArchive archive;
  FileServer updates, site;  // servers for `--update` and for `--remote`
  Game game;
};
