// Shows a web page or a store's page outside the game, in the system's browser. Main thread only.
#pragma once

#include <functional>
#include <string>

namespace platform {

// Returns at once. Opens only http, https and market:// addresses: servers choose them, and the system would
// also start programs and open files. Refusals and failures are logged.
void OpenInBrowser(const std::string& url);

inline std::function<void(const std::string& url)> otherBrowser;  // replaces the browser when set

}  // namespace platform
