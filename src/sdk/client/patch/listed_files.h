// Finds which files of a list are missing: all that don't have their listed length and MD5. Each file is read
// only once for its MD5: a record beside the files names the good ones, with their time of change.
#pragma once

#include <string>

#include "sdk/client/download/download_task.h"

namespace VandSpace {

struct ListedFiles {
  DownloadBeans missing;  // in the list's order; there may be something else in their place
  std::string record;  // new content for `recordPath`
  bool recordIsNew = false;
};

// For a worker: it may have to read every file.
ListedFiles FindListed(const DownloadBeans& list, const std::string& recordPath);

}  // namespace VandSpace
