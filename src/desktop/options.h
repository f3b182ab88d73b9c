// What the command line asks of the program. `./run --help` tells each.
#pragma once

#include <climits>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

struct Options {
  static constexpr int kToTheResult = INT_MAX;  // frames

  int frames = -1;  // without end
  std::string picture;  // file for what the last frame shows
  std::optional<std::string> tour;  // folder for its pictures; empty for none
  std::string host;  // of the game server; empty for our own
  int port = 0;
  std::string remote;  // the version to play from its package server; empty: the bundles are shipped
  std::string sdkServer;  // empty for our own
  bool standAlone = false, debug = false;
  bool update = false;
  std::string updateServer;  // empty for our own
  std::string debugger;  // host of the desktop tool; empty for none
  std::string battle, summary;  // files: a record to fight in place of playing, and for its trace
  std::string record;  // folder for that battle's view stream and text report
  std::string watch, replay;  // files: a record to be shown in place of the town

  const std::string& Shown() const { return watch.empty() ? replay : watch; }
};

// Also points the program's folders where the line says. Gives an exit code when the line has been answered
// already, with the help or a complaint.
std::optional<int> ReadOptions(int count, char** arguments, Options& options);

// Where the build leaves games and servers' files.
std::filesystem::path BesideProgram(std::string_view name);
std::string PackedDemo(const std::string& remote);  // its folder; `remote` as above
