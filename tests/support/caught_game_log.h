// Collects what the game's logger writes while it lives, without the lists of calls that led there.
#pragma once

#include <algorithm>
#include <string>
#include <utility>

#include "core/log.h"

class CaughtGameLog : TolvekCore::LoggerUtility {
 public:
  CaughtGameLog() { TolvekCore::Log::Init(this); }
  ~CaughtGameLog() override { TolvekCore::Log::Init(nullptr); }

  std::string text;  // "Error:no bullet 7\n"
  std::string Take() { return std::exchange(text, {}); }

 private:
  void Debug(const std::string& message) override { Add(message); }
  void Info(const std::string& message) override { Add(message); }
  void Warning(const std::string& message) override { Add(message); }
  void Error(const std::string& message) override { Add(message); }
  void Add(const std::string& message) {
    const std::size_t end = std::min(message.find("\nat "), message.find_last_not_of('\n') + 1);
    text += message.substr(0, end) + "\n";
  }
};
