// Deletes a folder that may hold another user's files, as after the game once ran as root: those can't be
// deleted, but the folder around them can be renamed.
#pragma once

#include <string>

namespace platform {

// Afterwards there is no such folder. What can't be deleted stays beside it, as "FOLDER.old1" and so on, and
// the next call tries it again. Throws when the folder can't be renamed; then nothing has changed. For any
// thread.
void DeleteFolder(const std::string& folder);

// For a folder that can be fetched anew: calls DeleteFolder, but only when we may not write to the folder or
// one below it. Logs a failure.
void DeleteIfReadOnly(const std::string& folder);

}  // namespace platform
