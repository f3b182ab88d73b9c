// Which files of a list are there. One counts only when it has its listed length and MD5. It is read for that
// once: what was found right is remembered with its time of change, in a record beside the files.
#pragma once

#include <string>

#include "sdk/client/download/download_task.h"

namespace VandSpace {

struct ListedFiles {
  DownloadBeans missing;  // in the list's order; there may be something else in their place
  std::string record;  // to be kept where it was found
  bool recordIsNew = false;
};

// For a worker: it may have to read every file.
ListedFiles FindListed(const DownloadBeans& list, const std::string& recordPath);

}  // namespace VandSpace
