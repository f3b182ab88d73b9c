#include "base/log.h"

#include <algorithm>
#include <cstdio>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "base/script_words.h"

namespace platform {

struct LogState {
  std::recursive_mutex mutex;  // a listener may log
  std::vector<LogListener*> listeners;
  std::vector<LogEntry> waiting;  // of other threads, for the main thread's listeners
  const std::thread::id mainThread = std::this_thread::get_id();
  bool console = true;

  std::vector<LogListener*> Listeners() {
    std::lock_guard lock(mutex);
    return listeners;
  }
  bool Listens(const LogListener* listener, LogListener::On on) {
    std::lock_guard lock(mutex);
    return std::ranges::find(listeners, listener) != listeners.end() && listener->on_ == on;
  }

  // Listeners on the main thread are made and destroyed there, so they are called without the lock: one may
  // wait for a thread that logs. The others are called under the lock, which keeps them from being destroyed
  // meanwhile; they must not wait.
  void Tell(const LogEntry& entry, LogListener::On on) {
    for (LogListener* listener : Listeners()) {
      if (!Listens(listener, on)) continue;  // one listener may destroy another
      try {
        listener->listen_(entry);
      } catch (...) {  // a broken listener must not bring down whoever logs, nor log without end
      }
    }
  }
};

namespace {

LogState& State() {
  static auto* state = new LogState;  // destructors at exit may still log
  return *state;
}
[[maybe_unused]] LogState& startedOnMainThread = State();

void Print(const LogEntry& entry) {
  static constexpr const char* kPrefix[] = {"error: ", "assert: ", "warning: ", "", "exception: "};
  std::FILE* out = entry.kind == LogKind::Log ? stdout : stderr;
  std::fprintf(out, "%s%s\n", kPrefix[int(entry.kind)], entry.message.c_str());
  if (!entry.stack.empty()) std::fprintf(out, "%s\n", entry.stack.c_str());
  std::fflush(out);
}

}  // namespace

void WriteLog(LogKind kind, std::string_view message, std::string_view stack) {
  LogState& state = State();
  const LogEntry entry{kind, std::string(message), std::string(stack)};
  {
    std::lock_guard lock(state.mutex);
    if (state.console) Print(entry);
    state.Tell(entry, LogListener::On::LoggingThread);
    if (!OnMainThread()) return state.waiting.push_back(entry);
  }
  state.Tell(entry, LogListener::On::MainThread);
}

// The message of the exception being handled, and those of the ones nested in it.
static std::string CurrentMessage() {
  try {
    throw;
  } catch (const std::exception& error) {
    const std::string what = ErrorText(error);
    try {
      std::rethrow_if_nested(error);
    } catch (...) {
      return what + (what.empty() ? "" : ": ") + CurrentMessage();
    }
    return what;
  } catch (...) {
    return "unknown exception";
  }
}

void LogException(std::string_view where) {
  const std::string what = CurrentMessage();
  WriteLog(LogKind::Exception, where.empty() ? what : std::string(where) + ": " + what);
}

LogListener::LogListener(Listen listen, On on) : listen_(std::move(listen)), on_(on) {
  std::lock_guard lock(State().mutex);
  State().listeners.push_back(this);
}

LogListener::~LogListener() {
  std::lock_guard lock(State().mutex);
  std::erase(State().listeners, this);
}

bool OnMainThread() { return std::this_thread::get_id() == State().mainThread; }

void PumpLog() {
  LogState& state = State();
  std::vector<LogEntry> arrived;
  {
    std::lock_guard lock(state.mutex);
    arrived.swap(state.waiting);
  }
  for (const LogEntry& entry : arrived) state.Tell(entry, LogListener::On::MainThread);
}

void SetConsoleLog(bool on) {
  std::lock_guard lock(State().mutex);
  State().console = on;
}

}  // namespace platform
