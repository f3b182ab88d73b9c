#include "sdk/client/log.h"

#include <fmt/core.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <mutex>

#include "base/clock.h"
#include "base/date_text.h"
#include "base/files.h"
#include "base/log.h"
#include "base/secrets.h"

namespace VandSpace {
namespace {

using platform::LogKind;

struct Look {
  LogKind kind;
  std::string_view color;
};
Look LookOf(Log::LogType type) {
  constexpr Look kLooks[] = {{LogKind::Log, "#ffffff"},
                             {LogKind::Log, "green"},
                             {LogKind::Warning, "yellow"},
                             {LogKind::Error, "#ff0000"},
                             {LogKind::Error, "#ff0000"}};
  return kLooks[std::size_t(type) < std::size(kLooks) ? std::size_t(type) : 0];
}

std::recursive_mutex lockObj;  // a listener of the engine log may log

void AppendToFile(std::string_view line) {
  const std::string path = Log::LogFilePath();
  if (std::ofstream(path, std::ios::app | std::ios::binary) << line << std::flush) return;
  platform::LogWarning(fmt::format("Write Log Failured\n{}\n{}", std::strerror(errno), path));
}

}  // namespace

void Log::Write(std::string_view log, LogType logType, LogDevice logDevice) {
  if (!Passes(logType)) return;
  const std::lock_guard lock(lockObj);
  const std::string line = fmt::format("[{}] {}\r\n", CurrentTimeStr(), Secrets::Mask(log));
  const Look look = LookOf(logType);
  if (logDevice != File)
    platform::WriteLog(look.kind, fmt::format("{}<color={}>{}</color>", VAND_SDK_TAG, look.color, line));
  if (logDevice != Console) AppendToFile(line);
}

void Log::Write(const std::exception& log, LogType logType, LogDevice) {
  if (Passes(logType)) platform::WriteLog(LookOf(logType).kind, Secrets::Mask(log.what()));
}

std::string Log::LogFilePath(LogType) {
  const std::string folder = platform::GetFolders().data + "/Log";
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  if (error) platform::LogWarning(fmt::format("Create Directory Failured\n{}\n{}", error.message(), folder));
  return folder + "/" + LogFileName() + ".txt";
}

std::string Log::LogFileName() {
  const platform::DateTime now = platform::LocalTime(platform::UnixMilliseconds());
  return fmt::format("{:04}{:02}{:02}{:02}", now.year, now.month, now.day, now.hour);
}

std::string Log::CurrentTimeStr() {
  const platform::DateTime now = platform::LocalTime(platform::UnixMilliseconds());
  return platform::DateText(now) + " " + platform::TimeText(now);
}

}  // namespace VandSpace
