// Shows a web page or a store's page outside the game, in the system's browser. Main thread only.
#pragma once

#include <functional>
#include <string>

namespace platform {

// Does not wait for it. Only http, https and a store's market: servers choose these addresses, and the system
// would also start programs and open files. What is refused or fails is logged.
void OpenInBrowser(const std::string& url);

inline std::function<void(const std::string& url)> otherBrowser;  // a port's or a test's

}  // namespace platform
