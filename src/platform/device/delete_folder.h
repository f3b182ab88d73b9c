// Deleting a folder that may hold another user's files, as after one start as root: those can't be deleted,
// but the folder around them can be renamed.
#pragma once

#include <string>

namespace platform {

// From then on there is no such folder. What can't be deleted stays beside it, as "FOLDER.old1" and so on,
// and is tried again with the next. Throws when it can't be renamed either; then nothing has changed. For any
// thread.
void DeleteFolder(const std::string& folder);

bool IsReadOnlyFolder(const std::string& folder);  // false when there is none

}  // namespace platform
