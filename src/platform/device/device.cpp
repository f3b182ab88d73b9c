#include "platform/device/device.h"

#include <fmt/core.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "base/methods.h"
#include "base/type.h"
#include "platform/device/network_interfaces.h"

namespace platform {
namespace {

// Returns a system file's first line or, with a `key`, what follows the colon in the line that begins with
// it.
std::string SystemValue(const std::string& path, std::string_view key = {}) {
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    if (key.empty()) return line;
    if (line.starts_with(key)) return line.substr(std::min(line.find(':'), line.size() - 2) + 2);
  }
  return {};
}

BatteryStatus ParseBatteryStatus(std::string_view told) {
  using enum BatteryStatus;
  constexpr std::pair<std::string_view, BatteryStatus> kStatuses[] = {
      {"Charging", Charging}, {"Discharging", Discharging}, {"Not charging", NotCharging}, {"Full", Full}};
  const auto known = std::ranges::find(kStatuses, told, &std::pair<std::string_view, BatteryStatus>::first);
  return known == std::end(kStatuses) ? Unknown : known->second;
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
                                                                      {"vi", Vietnamese},
                                                                      {"C", English},  // no language set
                                                                      {"POSIX", English}};
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* locale = std::getenv(variable);
    if (!locale || !*locale) continue;
    for (const auto& [beginning, language] : kLocales)
      if (std::string_view(locale).starts_with(beginning)) return language;
    return Unknown;
  }
  return English;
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
  return facts;
}

DeviceFacts& Device() {
  static DeviceFacts facts = ReadDeviceFacts();
  return facts;
}

Reachability NetworkReach() {
  if (Device().reachability) return *Device().reachability;
  const std::string way = InterfaceToInternet();
  if (way.empty()) return Reachability::NotReachable;
  constexpr std::string_view kCarriers[] = {"ww", "rmnet", "ccmni", "ppp"};  // how modem interfaces are named
  const bool byModem =
      std::ranges::any_of(kCarriers, [&](std::string_view beginning) { return way.starts_with(beginning); });
  return byModem ? Reachability::CarrierNetwork : Reachability::LocalNetwork;
}

Battery ReadBattery() {
  if (Device().battery) return *Device().battery;
  std::error_code none;
  for (const auto& supply : std::filesystem::directory_iterator("/sys/class/power_supply", none)) {
    const std::string folder = supply.path().string() + "/", percent = SystemValue(folder + "capacity");
    const bool isOwn = SystemValue(folder + "scope") != "Device";  // the device's battery, not a mouse's
    if (!isOwn || percent.empty() || SystemValue(folder + "type") != "Battery") continue;
    return {float(std::atoi(percent.c_str())) / 100, ParseBatteryStatus(SystemValue(folder + "status"))};
  }
  return {};
}

std::vector<std::string> OwnAddresses() {
  if (Device().addresses) return *Device().addresses;
  std::vector<std::string> addresses;
  for (const NetworkInterface& own : NetworkInterfaces()) {
    for (const std::string& address : own.ipv4)
      if (!address.starts_with("127.")) addresses.push_back(address);
  }
  return addresses;
}

DeviceRequests& Requests() {
  static DeviceRequests requests;
  return requests;
}

DESCRIBE_ENUM(BatteryStatus, Unknown, Charging, Discharging, NotCharging, Full)

// What scripts see: CS.platform.Application.Quit().
struct Application {};
DESCRIBE(Application) { METHOD("Quit", &RequestQuit); }

}  // namespace platform
