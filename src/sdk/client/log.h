// The SDK's own log. Errors always pass, all else only with the SDK's debug switch. Secrets are masked here,
// so callers may log whole addresses and replies. For any thread; it never throws.
#pragma once

#include <atomic>
#include <exception>
#include <string>
#include <string_view>

namespace VandSpace {

class Log {
 public:
  enum class LogType { Info, Trace, Warn, Error, Fatal };
  enum class LogDevice { Console, File, ConsoleAndFile };
  using enum LogDevice;
  static constexpr std::string_view VAND_SDK_TAG = "VandSDKLog:";

  // `log` is a text or an exception.
  static void i(const auto& log, LogDevice logDevice = Console) { Write(log, LogType::Info, logDevice); }
  static void t(const auto& log, LogDevice logDevice = Console) { Write(log, LogType::Trace, logDevice); }
  static void w(const auto& log, LogDevice logDevice = Console) { Write(log, LogType::Warn, logDevice); }
  static void e(const auto& log, LogDevice logDevice = Console) { Write(log, LogType::Error, logDevice); }
  static void f(const auto& log, LogDevice logDevice = Console) { Write(log, LogType::Fatal, logDevice); }

  static void Write(std::string_view log, LogType logType, LogDevice logDevice);
  static void Write(const std::exception& log, LogType logType, LogDevice);  // the text alone, to the console
  static void EnableLog(bool flag) { enable = flag; }

  static std::string LogFilePath(LogType logType = LogType::Info);  // of this hour; makes its folder
  static std::string LogFileName();
  static std::string CurrentTimeStr();

 private:
  static bool Passes(LogType logType) { return enable || logType == LogType::Error; }
  static inline std::atomic<bool> enable = false;
};

}  // namespace VandSpace
