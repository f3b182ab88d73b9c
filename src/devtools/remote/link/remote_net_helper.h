// What the whole remote debugger shares: its port, the names of its files, and its clock with the written
// forms of a time. For any thread.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/clock.h"

namespace RemoteNetDebug {

// A duration in steps of 100 ns, or a local time as such steps since the year 1 began.
using Ticks = std::int64_t;
inline constexpr Ticks kTicksPerMillisecond = 10'000, kTicksPerSecond = 1000 * kTicksPerMillisecond;

Ticks LocalNow();
Ticks StopwatchTicks();  // for durations: never goes back
Ticks ToTicks(const platform::DateTime& time);
platform::DateTime ToDateTime(Ticks time);  // kept within the years 1 to 9999

// Written forms of a time; the same whatever the device's language.
struct DateTexts {
  static std::string Day(Ticks time);  // 2024-03-07
  static std::string General(Ticks time);  // 03/07/2024 09:05:03
  static std::string Full(Ticks time);  // Thursday, 07 March 2024 09:05:03
  static std::optional<Ticks> Parse(std::string_view text);  // reads what General or Full wrote
};

struct RemoteNetHelper {
  static constexpr int NetMonitorPort = 1089;  // of the desktop tool
  static constexpr int SocketSize = 409600;  // the device's receive buffer

  static constexpr std::string_view ExtendTXT = ".txt", ExtendBYTES = ".bytes";
  static constexpr std::string_view LogStartNameWith = "Log_", NetLogStartNameWith = "NetLog_",
                                    SDKLogStartNameWith = "SDKLog_";  // text files
  static constexpr std::string_view NetStartNameWith = "Net_", SDKStartNameWith = "SDK_";  // binary files
  static constexpr std::string_view PhoneSaveDirectorName = "AmbrelLogs",
                                    AmbrelEditorSaveDirectorName = "AmbrelLogs";

  // Keys of the log writer's preferences.
  static constexpr std::string_view kWriteKey = "RemoteNet_LocalFileWriteKellibox",
                                    kSizeLimitKey = "RemoteNet_FileSizeLimitKellibox",
                                    kSaveDelayKey = "RemoteNet_SaveLogTimeKellibox";

  static constexpr DateTexts FormatInfo{};
  // "[09:05:03.042]", or "24-03-07 09:05:03:0421".
  static std::string FormatDateTime(Ticks dateTime, bool isShortTime);

  static std::optional<std::string> GetLocalIPAdress();  // this machine's first
  // Rich text that highlights every `searchValue`, whatever its case.
  static std::string TryWrapSearchTextText(std::string_view text, std::string_view searchValue);
};

struct NetHelper : RemoteNetHelper {  // its older name
  static constexpr int ThreadSleepTime = 40;  // milliseconds for which a transport gathers what it sends
};

}  // namespace RemoteNetDebug
