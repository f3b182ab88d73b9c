#include "platform/device/browser.h"

#include <spawn.h>
#include <strings.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>
#include <vector>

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
  if (strncasecmp(url.c_str(), "http://", 7) && strncasecmp(url.c_str(), "https://", 8))
    return LogWarning("not opened, since it is no http or https address: " + Secrets::Mask(url));
  otherBrowser ? otherBrowser(url) : StartOpener(url);
}

}  // namespace platform
