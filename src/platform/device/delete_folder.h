// Deleting a folder that may hold another user's files, as after one start as root: those can't be deleted,
// but the folder around them can be renamed.
#pragma once

#include <string>

namespace platform {

// From then on there is no such folder. What can't be deleted stays beside it, as "FOLDER.old1" and so on,
// and is tried again with the next. Throws when it can't be renamed either; then nothing has changed. For any
// thread.
void DeleteFolder(const std::string& folder);

// For what can be fetched anew: does the same, but only when we may not put files into the folder, or into
// one anywhere below it. When it can't be renamed, as on a read-only volume, it stays, which is logged.
void DeleteIfReadOnly(const std::string& folder);

}  // namespace platform
