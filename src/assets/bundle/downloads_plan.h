// The one way in which the downloaded set changes. What is to be done is written down in one atomic step,
// carried out, and removed; each of its steps can be repeated. So wherever the program dies, the next start
// finds the old set, or a plan that leads to the new one. What the disk refuses throws std::system_error.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace Engine::Bundle {

struct DownloadsPlan {  // all names are relative to the persistent folder
  struct Move {
    std::string from, to;
  };
  std::vector<Move> moves;
  std::vector<std::string> deletions;
  std::string splitBundleInfo;

  // Nothing has changed until it is carried out. Whoever made the files to be moved has flushed them.
  void Write() const;
  static void WriteClearing();  // a plan that deletes the whole set, in place of any other
  static void CarryOut();  // the plan that is written down, if any; when this throws, the plan stays

  // At a start, before anything reads the set. A plan that fails gives way to a clearing. So does a set whose
  // database or version text has changed since it was installed, or that was made for another packaged game.
  // True when there was a set and it had to go. Logs, never throws.
  static bool Recover();

  // What carries out a plan may hold up many frames. It runs here, on a worker, in the order of asking: also
  // when whoever has asked for it is gone.
  static void AddWork(std::function<void()> work);
  static void ClearNow();  // after the work that was asked for, for which it waits; main thread
};

}  // namespace Engine::Bundle
