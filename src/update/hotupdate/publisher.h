// The other end of the hot update, for the pack tool and for tests: a version as the update server holds it.
#pragma once

#include <string>

#include "platform/device/archive.h"

namespace Engine::Bundle::Update {

// `bundleSet`: "database.bundle", "version.txt" and "bundles/NAME.bundle". The result offers it to the builds
// with that key. Throws for a version that the client would refuse.
platform::FilesByName ServerFilesOf(const platform::FilesByName& bundleSet, const std::string& token);

}  // namespace Engine::Bundle::Update
