#include "net/terms/secrets.h"

#include <algorithm>

namespace {

// Both give the place behind what begins at `at`.
std::size_t SkipText(std::string_view source, std::size_t at) {
  for (++at; at < source.size() && source[at] != '"'; ++at) at += source[at] == '\\';
  return std::min(at + 1, source.size());
}
std::size_t SkipExpression(std::string_view source, std::size_t at) {
  for (int depth = 0; at < source.size();) {
    const char c = source[at];
    if (depth == 0 && (c == ',' || c == '}')) break;
    depth += (c == '{') - (c == '}');
    at = c == '"' ? SkipText(source, at) : at + 1;
  }
  return at;
}

}  // namespace

std::string Secrets::LeaveOut(std::string_view luaSource) {
  std::string out;
  std::size_t taken = 0;
  for (std::size_t at = 0; at < luaSource.size();) {
    if (!luaSource.substr(at).starts_with("{\"")) {
      at = luaSource[at] == '"' ? SkipText(luaSource, at) : at + 1;
      continue;
    }
    const std::size_t key = at + 2;
    at = SkipText(luaSource, at + 1);
    if (!luaSource.substr(at).starts_with(',') || !IsSecret(luaSource.substr(key, at - 1 - key))) continue;
    out.append(luaSource, taken, at + 1 - taken).append("\"").append(kShown).append("\"");
    at = taken = SkipExpression(luaSource, at + 1);
  }
  return out.append(luaSource, taken);
}
