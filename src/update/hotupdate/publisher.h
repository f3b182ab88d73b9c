// The other end of the hot update, for the pack tool and for tests: a version as the update server holds it.
#pragma once

#include <map>
#include <string>

namespace Engine::Bundle::Update {

using FilesByName = std::map<std::string, std::string, std::less<>>;

// `bundleSet`: "database.bundle", "version.txt" and "bundles/NAME.bundle". The result offers it to the builds
// with that key. Throws for a version that the client would refuse.
FilesByName ServerFilesOf(const FilesByName& bundleSet, const std::string& token);

}  // namespace Engine::Bundle::Update
