// The UI framework's logger. By default it writes to the engine's log; the application gives it a bridge to
// the game's log when it starts.
#pragma once

#include <cstdint>
#include <exception>
#include <string_view>

#include "base/type.h"

namespace TolvekAmbrel::GUI::QirUI::Debug {

class ILogInterface : public platform::SharedObject {
 public:
  virtual void Debug(std::string_view message) = 0;
  virtual void Info(std::string_view message) = 0;
  virtual void Warning(std::string_view message) = 0;
  virtual void Error(std::string_view message) = 0;
};

class QNLoggerBridge : public ILogInterface {  // to TolvekCore::Log, whose own level applies too
 public:
  void Debug(std::string_view message) override;
  void Info(std::string_view message) override;
  void Warning(std::string_view message) override;
  void Error(std::string_view message) override;
};

class UiLog {
 public:
  static constexpr std::uint32_t LEVEL_MASK_DEBUG = 1, LEVEL_MASK_INFO = 2, LEVEL_MASK_WARNING = 4,
                                 LEVEL_MASK_ERROR = 8;
  enum class LogLevel : std::uint32_t {
    All = 0xFFFFFFFF,
    Debug = 15,
    Info = 14,
    Warning = 12,
    Error = 8,
    Off = 0
  };
  static inline LogLevel Level = LogLevel::All;
  static inline bool UseExceptionOnError = true;

  // Null: the engine's log again. `useException` is ignored.
  static void init(platform::Shared<ILogInterface> logger, bool useException);

  static void Debug(std::string_view message);
  static void Info(std::string_view message);
  static void Warning(std::string_view message);
  static void Error(std::string_view message);
  static void Error(std::string_view prefixMessage, const std::exception_ptr& ex);  // then may rethrow `ex`

 private:
  static platform::Shared<ILogInterface> _logger;
};

}  // namespace TolvekAmbrel::GUI::QirUI::Debug
