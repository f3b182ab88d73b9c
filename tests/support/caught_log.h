// Collects what is logged while it lives, and keeps it off the console.
#pragma once

#include <string>
#include <vector>

#include "base/log.h"

class CaughtLog {
 public:
  CaughtLog() { platform::SetConsoleLog(false); }
  ~CaughtLog() { platform::SetConsoleLog(true); }

  std::vector<platform::LogEntry> entries;
  std::string Text() const {  // the messages, a line each
    std::string text;
    for (const platform::LogEntry& entry : entries) text += entry.message + "\n";
    return text;
  }
  int Count(platform::LogKind kind) const {
    int count = 0;
    for (const platform::LogEntry& entry : entries) count += entry.kind == kind;
    return count;
  }

 private:
  platform::LogListener listener_{[this](const platform::LogEntry& entry) { entries.push_back(entry); }};
};
