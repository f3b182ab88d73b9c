/*
 * Joins the pieces of a message into one string and passes it to the sink. The level is tested by
 * the callers in the header, so Write looks only for a sink. No lock is held, so the sink must
 * cope with calls from several threads at once.
 */
#include "core/log.h"

#include <cstdio>
#include <stdexcept>

#include "base/script_words.h"
#include "core/call_stack.h"

namespace TolvekCore {
namespace {

// The script line that has led here, if any, then the program's calls.
void AppendStack(std::string& message, const std::source_location& caller) {
  if (const std::string script = platform::ScriptPlace(); !script.empty()) message += "at " + script + '\n';
  CallStack::AppendTo(message, caller);
}

}  // namespace

void Log::Write(Channel channel, std::string_view prefix, const std::source_location& caller,
                PieceList pieces) {
  // Loaded once, so that the test and the call below see the same sink even if Init runs in
  // between.
  LoggerUtility* logger = _logger;
  if (!logger) return;
  std::string message(prefix);
  for (const Piece& piece : pieces) piece.AppendTo(message);
  message += '\n';
  AppendStack(message, caller);
  (logger->*channel)(message);
}

void Log::Write(Channel channel, std::string_view prefix, const std::exception& error, PieceList pieces) {
  LoggerUtility* logger = _logger;
  if (!logger) return;
  std::string message(prefix);
  for (const Piece& piece : pieces) piece.AppendTo(message);
  message.append("\n").append(error.what()) += '\n';
  (logger->*channel)(message);
}

void Log::Write(Channel channel, PieceList pieces) {
  std::string message;
  for (const Piece& piece : pieces) piece.AppendTo(message);
  if (LoggerUtility* logger = _logger) (logger->*channel)(message);
}

// The text is built only here, so an Assert that holds formats nothing.
void Log::Fail(const Piece& info) {
  std::string message;
  info.AppendTo(message);
  throw std::runtime_error(message);
}

// puts adds a newline of its own, so a message that ends in one leaves an empty line.
void ConsoleLogger::Debug(const std::string& message) { std::puts(message.c_str()); }
void ConsoleLogger::Info(const std::string& message) { std::puts(message.c_str()); }
void ConsoleLogger::Warning(const std::string& message) { std::puts(message.c_str()); }
void ConsoleLogger::Error(const std::string& message) { std::puts(message.c_str()); }

}  // namespace TolvekCore

DESCRIBE_ENUM(TolvekCore::Log::LogLevel, All, Debug, Info, Warning, Error, Off)
