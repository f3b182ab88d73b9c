// The options of the command line. `./run --help` explains each.
#pragma once

#include <climits>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

struct Options {
  static constexpr int kToTheResult = INT_MAX;  // `frames` until the result is shown

  int frames = -1;  // after the start; -1: without end
  std::string picture;  // file for what the last frame shows
  std::optional<std::string> tour;  // folder for its pictures; "": no pictures
  std::string host;  // the game server's; empty for our own
  int port = 0;
  std::string remote;  // the version to play from its package server; empty: the bundles are shipped
  std::string sdkServer;  // empty for our own
  bool standAlone = false, debug = false;
  bool update = false;
  std::string updateServer;  // empty for our own
  std::string debugger;  // host of the desktop tool; empty for none
  std::string battle, summary;  // files: a record to fight in place of playing, and its summary
  std::string record;  // folder for that battle's view stream and text report
  std::string watch, replay;  // files: a record to be shown in place of the town

  const std::string& Shown() const { return watch.empty() ? replay : watch; }
};

// Reads the command line, and sets the program's folders by it. Returns an exit code after printing help or
// an error.
std::optional<int> ReadOptions(int count, char** arguments, Options& options);

// Beside the program, where the build leaves games and servers' files.
std::filesystem::path BesideProgram(std::string_view name);
std::string PackedDemo(const std::string& remote);  // its folder; `remote` as in Options
