// Deletes folders of any size without waiting for the disk, which may need seconds. They may hold another
// user's files, as after the game once ran as root: those can't be deleted, but the folder around them can be
// renamed.
#pragma once

#include <string>

namespace platform {

// Afterwards there is no such folder: it is now "FOLDER.deleted-by-game1" or so, which a worker deletes. What
// stays, because the program ends or may not delete it, is tried again by the next call. Throws when the
// folder can't be renamed; then nothing has changed. For any thread.
void DeleteFolder(const std::string& folder);

// Deletes what an earlier run of the program has left like that in `place`. May take seconds.
void DeleteLeftovers(const std::string& place);

// Returns when the worker has finished. For who finds the disk full.
void AwaitDeletions();

// For a folder that can be fetched anew: calls DeleteFolder, but only when we may not write to the folder or
// one below it. Logs a failure.
void DeleteIfReadOnly(const std::string& folder);

}  // namespace platform
