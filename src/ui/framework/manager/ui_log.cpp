/*
 * Filters UI messages by level and sends them to the logger given to `init`, or to the engine's
 * log when there is none. Each level has one constant channel that joins its mask bit to a logger
 * method and to the engine's log kind and prefix. `Level` and the logger are read at each call, so
 * a change applies from the next message on.
 */
#include "ui/framework/manager/ui_log.h"

#include "base/log.h"
#include "base/methods.h"
#include "core/log.h"

using platform::LogKind, platform::Shared, TolvekCore::Log;

namespace TolvekAmbrel::GUI::QirUI::Debug {
namespace {

struct Channel {
  std::uint32_t mask;
  void (ILogInterface::*write)(std::string_view);
  LogKind kind;
  const char* prefix;

  // Level Warning is 12, so Info (12 & 2 = 0) is dropped and Error (12 & 8 = 8) passes.
  bool IsOn() const { return std::uint32_t(UiLog::Level) & mask; }
  void Write(Shared<ILogInterface> logger, std::string_view message) const {
    if (!IsOn()) return;
    // Only the engine's log gets the prefix; a logger receives the bare message.
    logger ? ((*logger).*write)(message) : platform::WriteLog(kind, prefix + std::string(message));
  }
};
constexpr Channel kDebug{UiLog::LEVEL_MASK_DEBUG, &ILogInterface::Debug, LogKind::Log, "Debug : "},
    kInfo{UiLog::LEVEL_MASK_INFO, &ILogInterface::Info, LogKind::Log, "Info : "},
    kWarning{UiLog::LEVEL_MASK_WARNING, &ILogInterface::Warning, LogKind::Warning, "Waining : "},
    kError{UiLog::LEVEL_MASK_ERROR, &ILogInterface::Error, LogKind::Error, "*** Error : "};

}  // namespace

void QNLoggerBridge::Debug(std::string_view message) { Log::Debug(message); }
void QNLoggerBridge::Info(std::string_view message) { Log::Info(message); }
void QNLoggerBridge::Warning(std::string_view message) { Log::Warning(message); }
void QNLoggerBridge::Error(std::string_view message) { Log::Error(message); }

Shared<ILogInterface> UiLog::_logger;

void UiLog::init(Shared<ILogInterface> logger, bool /*useException*/) { _logger = std::move(logger); }

void UiLog::Debug(std::string_view message) { kDebug.Write(_logger, message); }
void UiLog::Info(std::string_view message) { kInfo.Write(_logger, message); }
void UiLog::Warning(std::string_view message) { kWarning.Write(_logger, message); }
void UiLog::Error(std::string_view message) { kError.Write(_logger, message); }

void UiLog::Error(std::string_view prefixMessage, const std::exception_ptr& ex) {
  // With errors switched off, `ex` is neither logged nor rethrown.
  if (!kError.IsOn()) return;
  if (!ex) throw platform::NullReference("null reference: exception");
  try {
    std::rethrow_exception(ex);
  } catch (const std::exception& error) {
    Error(std::string(prefixMessage) + error.what());
    // A bare throw passes on the original exception with its full type, where throwing `error`
    // would cut it down to std::exception.
    if (UseExceptionOnError) throw;
  }
}

DESCRIBE(ILogInterface, platform::SharedObject) { METHODS(Debug, Info, Warning, Error); }
DESCRIBE(QNLoggerBridge, ILogInterface) { CONSTRUCTORS(()); }
DESCRIBE_ENUM(UiLog::LogLevel, All, Debug, Info, Warning, Error, Off)
DESCRIBE(UiLog) {
  STATICS(LEVEL_MASK_DEBUG, LEVEL_MASK_INFO, LEVEL_MASK_WARNING, LEVEL_MASK_ERROR, Level,
          UseExceptionOnError);
  METHODS(init, Debug, Info, Warning);
  // Error is overloaded, so a lambda picks the form with one argument.
  METHOD("Error", [](std::string_view message) { UiLog::Error(message); });
}

}  // namespace TolvekAmbrel::GUI::QirUI::Debug
