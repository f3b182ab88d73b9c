#include "platform/device/browser.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <string_view>
#include <vector>

#include "base/any_case.h"
#include "base/log.h"
#include "base/secrets.h"

namespace platform {
namespace {

void StartOpener(std::string url) {  // without a shell: the address is one argument, whatever it holds
  static std::vector<pid_t> started;
  std::erase_if(started, [](pid_t opener) { return waitpid(opener, nullptr, WNOHANG) != 0; });
  char program[] = "xdg-open";
  char* const arguments[] = {program, url.data(), nullptr};
  pid_t opener = 0;
  const int error = posix_spawnp(&opener, program, nullptr, nullptr, arguments, environ);
  error ? LogWarning(std::string("no browser: ") + std::strerror(error)) : started.push_back(opener);
}

}  // namespace

void OpenInBrowser(const std::string& url) {
  constexpr std::string_view kOpened[] = {"http://", "https://", "market://"};
  if (std::ranges::none_of(kOpened, [&](std::string_view scheme) {
        return EqualsInAnyCase(url.substr(0, scheme.size()), scheme);
      }))
    return LogMasked("not opened, since it is no address of the web or a store: " + url, LogKind::Warning);
  otherBrowser ? otherBrowser(url) : StartOpener(url);
}

}  // namespace platform
