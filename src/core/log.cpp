#include "core/log.h"

#include <cstdio>
#include <stdexcept>

namespace TolvekCore {
namespace {

// "at Game::Unit.Hurt( in battle/unit.cpp:12)"
void AppendCaller(std::string& message, const std::source_location& caller) {
  const std::string_view function = platform::FunctionName(caller.function_name());
  const auto split = function.rfind("::");
  message += "at ";
  if (split != function.npos) message.append(function.substr(0, split)) += '.';
  message.append(function.substr(split == function.npos ? 0 : split + 2)) += "( in ";
  const std::string_view file = caller.file_name();
  const auto source = file.rfind("src/");
  message.append(file.substr(source == file.npos ? 0 : source + 4)) += ':';
  message += std::to_string(caller.line()) + ")\n";
}

}  // namespace

void Log::Write(Channel channel, std::string_view prefix, const std::source_location& caller,
                PieceList pieces) {
  LoggerUtility* logger = _logger;
  if (!logger) return;
  std::string message(prefix);
  for (const Piece& piece : pieces) piece.AppendTo(message);
  message += '\n';
  AppendCaller(message, caller);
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

void Log::Fail(const Piece& info) {
  std::string message;
  info.AppendTo(message);
  throw std::runtime_error(message);
}

void ConsoleLogger::Debug(const std::string& message) { std::puts(message.c_str()); }
void ConsoleLogger::Info(const std::string& message) { std::puts(message.c_str()); }
void ConsoleLogger::Warning(const std::string& message) { std::puts(message.c_str()); }
void ConsoleLogger::Error(const std::string& message) { std::puts(message.c_str()); }

}  // namespace TolvekCore

DESCRIBE_ENUM(TolvekCore::Log::LogLevel, All, Debug, Info, Warning, Error, Off)
