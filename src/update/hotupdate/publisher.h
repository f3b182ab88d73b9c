// Makes the files of an update server that offers one version. Used by the pack tool and by tests.
#pragma once

#include <string>

#include "platform/device/archive.h"

namespace Engine::Bundle::Update {

// `bundleSet`: "database.bundle", "version.txt" and "bundles/NAME.bundle". `token`: the key of the builds
// that get the offer. Throws for a version that the client would refuse.
platform::FilesByName ServerFilesOf(const platform::FilesByName& bundleSet, const std::string& token);

}  // namespace Engine::Bundle::Update
