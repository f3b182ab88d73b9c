// The engine log: five kinds of entries, written to the console and passed to listeners. Any thread may log.
// The game's own logger, core/log.h, writes into it.
#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace platform {

enum class LogKind : std::uint8_t { Error, Assert, Warning, Log, Exception };

struct LogEntry {
  LogKind kind;
  std::string message;
  std::string stack;
};

void WriteLog(LogKind kind, std::string_view message, std::string_view stack = {});
inline void LogInfo(std::string_view message) { WriteLog(LogKind::Log, message); }
inline void LogWarning(std::string_view message) { WriteLog(LogKind::Warning, message); }
inline void LogError(std::string_view message) { WriteLog(LogKind::Error, message); }
void LogException(std::string_view where = {});  // the exception being handled

// Runs code whose exceptions must not reach the caller: they are logged. Returns false when there was one.
template <class F>
bool Guarded(F&& body, std::string_view where = {}) {
  try {
    body();
    return true;
  } catch (...) {
    LogException(where);
    return false;
  }
}

// Calls `listen` for each entry until destroyed. On::MainThread: entries of other threads arrive with the
// next PumpLog. On::LoggingThread: at once, on the thread that logs; must not wait for other threads.
class LogListener {
 public:
  enum class On { MainThread, LoggingThread };
  using Listen = std::function<void(const LogEntry&)>;
  explicit LogListener(Listen listen, On on = On::MainThread);
  ~LogListener();
  LogListener(const LogListener&) = delete;
  LogListener& operator=(const LogListener&) = delete;

 private:
  friend struct LogState;
  Listen listen_;
  On on_;
};

bool OnMainThread();
void PumpLog();  // main thread, once a frame
void SetConsoleLog(bool on);  // tests that provoke errors keep the console clean

}  // namespace platform
