// Makes the files of an update server that offers one version, and tidies its folder. Used by the pack tool
// and by tests.
#pragma once

#include <string>
#include <vector>

#include "platform/device/archive.h"

namespace Engine::Bundle::Update {

// `bundleSet`: "database.bundle", "version.txt" and "bundles/NAME.bundle". `token`: the key of the builds
// that get the offer. Throws for a version that the client would refuse.
platform::FilesByName ServerFilesOf(const platform::FilesByName& bundleSet, const std::string& token);

// Deletes the bundles that no VERSION/database.bundle in the server's folder lists: any other version may be
// offered again, or is being downloaded. Returns their names. Deletes nothing when a database can't be read.
std::vector<std::string> DeleteUnlistedBundles(const std::string& folder);

}  // namespace Engine::Bundle::Update
