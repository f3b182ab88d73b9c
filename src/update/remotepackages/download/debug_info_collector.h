// Gathers the report of queues and downloads as indented text, two spaces for each level.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace RemotePackage {

class DebugInfoCollector {
 public:
  void IncIndentLevel() { indentWriteFlag.push_back(false); }
  void DecIndentLevel();  // the outermost level stays
  void Write(std::string_view text);  // on a new line only when it is the first of its level
  void WriteLine(std::string_view text);
  const std::string& ToString() const { return stringBuilder; }

 private:
  std::string stringBuilder;
  std::vector<bool> indentWriteFlag{false};  // for each open level: something has been written
};

}  // namespace RemotePackage
