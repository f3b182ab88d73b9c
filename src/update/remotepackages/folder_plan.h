// Several files of a folder change as one. What they will hold is written down in one atomic step, carried
// out, and removed; each step can be repeated. So wherever the program dies, the next start finds the old
// files, or a plan that leads to the new ones. What the disk refuses throws std::system_error.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>

namespace RemotePackage {

struct FolderPlan {  // all names are relative to the folder, without any "." or ".." step
  std::map<std::string, std::string> files;  // their new bytes
  std::optional<std::set<std::string>> kept;  // with it, every other file below the folder is deleted

  // On a full disk the files that are to go make room for the plan itself.
  void Write(const std::string& folder) const;

  // The plan that is written down, if any. Gives how many files it has deleted. When it throws, the plan
  // stays.
  static int CarryOut(const std::string& folder);
};

}  // namespace RemotePackage
