// The game as a package of the phone, and the phone's installer, which replaces it. All through java.h: main
// thread only, and failures throw JavaError.
#pragma once

#include <optional>
#include <string>

namespace platform {

int PackageVersionCode();
std::optional<std::string> ExternalStoragePath();  // none while it isn't mounted

// Whether that file is an intact package of this application, from the signer of the installed one.
bool IsOwnPackage(const std::string& path);
void InstallPackage(const std::string& path);  // the system then asks the player, and ends this program

}  // namespace platform
