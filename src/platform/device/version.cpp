/*
 * Turns text into a Version and back, one number at a time between the dots; absent parts keep
 * their -1, which ToString leaves out.
 */
#include "platform/device/version.h"

#include <charconv>

#include "base/methods.h"
#include "base/trim.h"

namespace platform {
namespace {

bool ReadPart(std::string_view text, int& part) {
  text = TrimBlanks(text);
  // from_chars would accept a minus, and "-1" would then pass for an absent part. Empty text,
  // trailing characters and numbers too large for an int are refused below.
  if (text.starts_with('-')) return false;
  const char* end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, part);
  return error == std::errc() && stop == end;
}

}  // namespace

std::optional<Version> Version::TryParse(std::string_view text) {
  Version version;
  for (int* part : {&version.Major, &version.Minor, &version.Build, &version.Revision}) {
    const std::size_t dot = text.find('.');
    if (!ReadPart(text.substr(0, dot), *part)) break;
    // The last part ends the text: "1.2" returns at Minor, while "7" ends at Major and is refused.
    // "1.2.3.4.5" still has a dot after Revision, so the loop runs out.
    if (dot == text.npos) return part == &version.Major ? std::nullopt : std::optional(version);
    text.remove_prefix(dot + 1);
  }
  return std::nullopt;
}

Version Version::Parse(std::string_view text) {
  if (const std::optional<Version> version = TryParse(text)) return *version;
  throw std::invalid_argument("not a version number: " + std::string(text));
}

std::string Version::ToString() const {
  std::string text = std::to_string(Major);
  for (const int part : {Minor, Build, Revision})
    if (part >= 0) text += "." + std::to_string(part);
  return text;
}

DESCRIBE(Version) {
  FIELDS(Major, Minor, Build, Revision);
  METHODS(Parse, ToString);
}

}  // namespace platform
