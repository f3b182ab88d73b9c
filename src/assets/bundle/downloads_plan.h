// The downloaded set (bundles, database and version text) changes only by a plan, which is written in one
// atomic step, carried out, and deleted; carrying it out can be repeated, also by two programs at once. So
// wherever the program dies, the next start finds the old set, or a plan that leads to the new one. Disk
// errors throw std::system_error.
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

  // Only CarryOut changes the set. The files to be moved must have been flushed.
  void Write() const;
  static void WriteClearing();  // a plan that deletes the whole set, in place of any other
  static void CarryOut();  // the plan that is written down, if any; when this throws, the plan stays

  // Called at a start, before anything reads the set: carries out a plan that was left. Clears the set if
  // that fails, if its database or version text has changed since it was installed, or if it was made for
  // another packaged game. True when there was a set and it was cleared. Logs, never throws.
  static bool Recover();

  // Runs `work`, which carries out a plan and may take many frames, on a worker. Keeps the order of the
  // calls, and goes on when the caller is gone.
  static void AddWork(std::function<void()> work);
  static void ClearNow();  // waits for added work, then clears the set; main thread
};

}  // namespace Engine::Bundle
