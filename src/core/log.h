// The game's logger. Errors always reach the sink, other messages only when their bit of `Level` is set.
// Those held back cost one test if you pass the pieces, not a finished text. Any thread may log.
//   Log::Error("no bullet ", id, " in ", sheet);
#pragma once

#include <atomic>
#include <cstdint>
#include <exception>
#include <initializer_list>
#include <source_location>
#include <string>
#include <string_view>

#include "core/text.h"

namespace TolvekCore {

// The sink for finished messages. Called on the thread that logs.
class LoggerUtility {
 public:
  virtual ~LoggerUtility() = default;
  virtual void Debug(const std::string& message) = 0;
  virtual void Info(const std::string& message) = 0;
  virtual void Warning(const std::string& message) = 0;
  virtual void Error(const std::string& message) = 0;
};

class ConsoleLogger : public LoggerUtility {  // a line each on standard output
 public:
  void Debug(const std::string& message) override;
  void Info(const std::string& message) override;
  void Warning(const std::string& message) override;
  void Error(const std::string& message) override;
};

class Log {
 public:
  static constexpr std::uint32_t LEVEL_MASK_DEBUG = 1, LEVEL_MASK_INFO = 2, LEVEL_MASK_WARNING = 4,
                                 LEVEL_MASK_ERROR = 8;
  enum class LogLevel : std::uint32_t {
    All = 0xFFFFFFFF,
    Debug = 0xF,
    Info = 0xE,
    Warning = 0xC,
    Error = 0x8,
    Off = 0
  };
  static inline std::atomic<LogLevel> Level = LogLevel::Off;

  // Sets the sink, which must outlive all logging. Without one, nothing is logged.
  static void Init(LoggerUtility* logger) { _logger = logger; }

  // Whether messages of this level are written: ask before work that only a message needs.
  static bool IsOn(std::uint32_t mask) {
    return std::uint32_t(Level.load(std::memory_order_relaxed)) & mask && _logger.load();
  }

  // A piece of a message: any value that has a text. The text is made only when the message is written.
  class Piece {
   public:
    Piece(const char* text) : value_(text), append_(AppendChars) {}
    template <class T>
      requires(!std::is_array_v<T> && !std::is_pointer_v<T> && !std::is_base_of_v<Piece, T>)
    Piece(const T& value) : value_(&value), append_(Append<T>) {}
    void AppendTo(std::string& message) const { append_(message, value_); }

   private:
    template <class T>
    static void Append(std::string& message, const void* value) {
      AppendText(message, *static_cast<const T*>(value));
    }
    static void AppendChars(std::string& message, const void* chars) {
      AppendText(message, static_cast<const char*>(chars));
    }
    const void* value_;
    void (*append_)(std::string& message, const void* value);
  };
  struct First : Piece {  // the first piece also notes who logs
    std::source_location caller;
    template <std::convertible_to<Piece> T>
    First(const T& piece, std::source_location where = std::source_location::current())
        : Piece(piece), caller(where) {}
  };

  template <std::convertible_to<Piece>... Pieces>
  static void Debug(First first, const Pieces&... pieces) {
    if (IsOn(LEVEL_MASK_DEBUG)) Write(&LoggerUtility::Debug, "Debug:", first.caller, {first, pieces...});
  }
  template <std::convertible_to<Piece>... Pieces>
  static void Info(First first, const Pieces&... pieces) {
    if (IsOn(LEVEL_MASK_INFO)) Write(&LoggerUtility::Info, "Info:", first.caller, {first, pieces...});
  }
  template <std::convertible_to<Piece>... Pieces>
  static void Warning(First first, const Pieces&... pieces) {
    if (IsOn(LEVEL_MASK_WARNING))
      Write(&LoggerUtility::Warning, "Waining:", first.caller, {first, pieces...});
  }
  template <std::convertible_to<Piece>... Pieces>
  static void Error(First first, const Pieces&... pieces) {
    Write(&LoggerUtility::Error, "Error:", first.caller, {first, pieces...});
  }
  template <std::convertible_to<Piece>... Pieces>
  static void LogFatal(First first, const Pieces&... pieces) {
    Write(&LoggerUtility::Error, "Fatal:", first.caller, {first, pieces...});
  }

  // With the exception's message in place of the call stack.
  template <std::convertible_to<Piece>... Pieces>
  static void Warning(const std::exception& error, const Pieces&... pieces) {
    if (IsOn(LEVEL_MASK_WARNING)) Write(&LoggerUtility::Warning, "Waining:", error, {pieces...});
  }
  template <std::convertible_to<Piece>... Pieces>
  static void Error(const std::exception& error, const Pieces&... pieces) {
    Write(&LoggerUtility::Error, "Error:", error, {pieces...});
  }
  template <std::convertible_to<Piece>... Pieces>
  static void LogFatal(const std::exception& error, const Pieces&... pieces) {
    Write(&LoggerUtility::Error, "Error:", error, {pieces...});
  }

  // Logs the pieces alone as a debug message: for traces with colour tags of their own.
  template <std::convertible_to<Piece>... Pieces>
  static void DebugColor(const Pieces&... pieces) {
    if (IsOn(LEVEL_MASK_DEBUG)) Write(&LoggerUtility::Debug, {pieces...});
  }

  // Throws std::runtime_error with the text of `info` unless the condition holds. Logs nothing.
  static void Assert(bool condition, Piece info = "") {
    if (!condition) [[unlikely]]
      Fail(info);
  }

 private:
  using Channel = void (LoggerUtility::*)(const std::string&);
  using PieceList = std::initializer_list<Piece>;
  [[gnu::cold]] static void Write(Channel channel, std::string_view prefix,
                                  const std::source_location& caller, PieceList pieces);
  [[gnu::cold]] static void Write(Channel channel, std::string_view prefix, const std::exception& error,
                                  PieceList pieces);
  [[gnu::cold]] static void Write(Channel channel, PieceList pieces);
  [[noreturn, gnu::cold]] static void Fail(const Piece& info);

  static inline std::atomic<LoggerUtility*> _logger = nullptr;
};

}  // namespace TolvekCore
