#include "update/remotepackages/download/debug_info_collector.h"

namespace RemotePackage {

void DebugInfoCollector::DecIndentLevel() {
  if (indentWriteFlag.size() > 1) indentWriteFlag.pop_back();
}

void DebugInfoCollector::Write(std::string_view text) {
  if (!indentWriteFlag.back()) WriteLine({});
  stringBuilder += text;
}

void DebugInfoCollector::WriteLine(std::string_view text) {
  const std::size_t indentLevel = indentWriteFlag.size() - 1;
  indentWriteFlag.back() = true;
  stringBuilder.append("\n").append(2 * indentLevel, ' ').append(text);
}

}  // namespace RemotePackage
