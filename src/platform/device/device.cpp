#include "platform/device/device.h"

#include <fmt/core.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>

#include "base/methods.h"
#include "platform/device/socket.h"

namespace platform {
namespace {

// Of a file of the system: its first line, or what follows the colon in the line that begins with `key`.
std::string SystemValue(const char* path, std::string_view key = {}) {
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    if (key.empty()) return line;
    if (line.starts_with(key)) return line.substr(std::min(line.find(':'), line.size() - 2) + 2);
  }
  return {};
}

SystemLanguage ReadLanguage() {
  using enum SystemLanguage;
  constexpr std::pair<std::string_view, SystemLanguage> kLocales[] = {{"zh_CN", ChineseSimplified},
                                                                      {"zh_TW", ChineseTraditional},
                                                                      {"zh_HK", ChineseTraditional},
                                                                      {"zh", Chinese},
                                                                      {"en", English},
                                                                      {"fr", French},
                                                                      {"de", German},
                                                                      {"ja", Japanese},
                                                                      {"ko", Korean},
                                                                      {"ru", Russian},
                                                                      {"th", Thai},
                                                                      {"vi", Vietnamese}};
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* locale = std::getenv(variable);
    if (!locale || !*locale) continue;
    for (const auto& [beginning, language] : kLocales) {
      if (std::string_view(locale).starts_with(beginning)) return language;
    }
    break;
  }
  return Unknown;
}

}  // namespace

DeviceFacts ReadDeviceFacts() {
  utsname system{};
  uname(&system);
  DeviceFacts facts;
  facts.name = system.nodename;
  facts.model = fmt::format("{} {}", system.sysname, system.machine);
  facts.operatingSystem = fmt::format("{} {}", system.sysname, system.release);
  // The machine's own id is not to be shown to others: ours is derived from it.
  const std::string machine = facts.appIdentifier + SystemValue("/etc/machine-id") + facts.name;
  facts.uniqueId = fmt::format("{:016x}", std::hash<std::string>()(machine));

  facts.processorType = SystemValue("/proc/cpuinfo", "model name");
  if (facts.processorType.empty()) facts.processorType = system.machine;
  facts.processorCount = int(sysconf(_SC_NPROCESSORS_ONLN));
  facts.processorMegahertz = std::atoi(SystemValue("/proc/cpuinfo", "cpu MHz").c_str());
  facts.memoryMegabytes = int(sysconf(_SC_PHYS_PAGES) * sysconf(_SC_PAGESIZE) >> 20);

  facts.language = ReadLanguage();
  const std::string percent = SystemValue("/sys/class/power_supply/BAT0/capacity");
  if (!percent.empty()) facts.battery = float(std::atoi(percent.c_str())) / 100;
  return facts;
}

DeviceFacts& Device() {
  static DeviceFacts facts = ReadDeviceFacts();
  return facts;
}

std::vector<std::string> OwnAddresses() {
  if (Device().addresses) return *Device().addresses;
  std::vector<std::string> addresses;
  for (const EndPoint& own : ResolveHost(Device().name, 0)) {
    if (own.family == AddressFamily::InterNetwork) addresses.push_back(own.Address());
  }
  return addresses;
}

DeviceRequests& Requests() {
  static DeviceRequests requests;
  return requests;
}

// What scripts see: CS.platform.Application.Quit().
struct Application {};
DESCRIBE(Application) { METHOD("Quit", &RequestQuit); }

}  // namespace platform
