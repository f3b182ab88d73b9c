// Changes several files of a folder as one. The plan is written in one atomic step, carried out, and deleted;
// carrying it out can be repeated. So wherever the program dies, the next start finds the old files, or a
// plan that leads to the new ones. Disk errors throw std::system_error.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>

namespace RemotePackage {

struct FolderPlan {  // all names are relative to the folder, without any "." or ".." step
  std::map<std::string, std::string> files;  // new bytes by name
  std::optional<std::set<std::string>> kept;  // if set, files neither here nor in `files` are deleted

  // On a full disk, first deletes what the plan will delete, to make room for it.
  void Write(const std::string& folder) const;

  // Carries out any written plan, and returns the number of deleted files, whose room a worker frees. When it
  // throws, the plan stays.
  static int CarryOut(const std::string& folder);
};

}  // namespace RemotePackage
