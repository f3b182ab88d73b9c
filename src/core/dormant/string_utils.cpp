/*
 * Matches texts against regular expressions and wildcards, checks URLs and takes queries apart.
 * Regular expressions go through Regex, which compiles UTF-8 patterns, and Search, which widens
 * the text and looks for a match anywhere in it; patterns that need the whole text carry their own
 * "^" and "$". The two fixed URL patterns are compiled once, on first use, while patterns from
 * callers are compiled on each call that gets as far as searching.
 */
#include "core/dormant/string_utils.h"

#include <regex>

namespace TolvekCore::StringUtils {
namespace {

// The library's default matcher recurses for each character and overflows the stack on long texts.
#ifdef __GLIBCXX__
constexpr auto kSyntax = std::regex_constants::ECMAScript | std::regex_constants::__polynomial;
#else
constexpr auto kSyntax = std::regex_constants::ECMAScript;
#endif

// Turns each UTF-16 unit into one wchar_t, so a character made of two units also counts as two for
// a "." in a pattern.
std::wstring Wide(std::u16string_view units) { return {units.begin(), units.end()}; }

bool Search(std::string_view text, const std::wregex& pattern) {
  return std::regex_search(Wide(platform::ToUtf16(text)), pattern);
}
// With the __polynomial flag, a pattern that contains back-references throws std::regex_error.
std::wregex Regex(std::string_view pattern) { return std::wregex(Wide(platform::ToUtf16(pattern)), kSyntax); }

std::u16string Escaped(std::u16string_view text) {
  std::u16string escaped;
  for (const char16_t unit : text) {
    if (std::u16string_view(u"\\^$.|?*+()[]{}").find(unit) != std::u16string_view::npos) escaped += u'\\';
    escaped += unit;
  }
  return escaped;
}

}  // namespace

bool RegexMatch(std::string_view str, std::string_view pattern) {
  // Equal texts match before anything is compiled: "a+b" matches itself, though as an expression
  // it would not. For the same reason a malformed pattern throws only if neither text is empty and
  // they differ.
  if (str == pattern) return true;
  return !str.empty() && !pattern.empty() && Search(str, Regex(pattern));
}

bool IsUrl(std::string_view str) {
  static const std::wregex url = Regex(R"(^[A-Za-z]+://\w+(-\w+)*(\.\w+(-\w+)*)*(\?\S*)?$)");
  return Search(str, url);
}

bool WildcardMatch(std::string_view str, std::string_view pattern) {
  if (str == pattern) return true;
  const std::vector<std::string_view> parts = Split(pattern, "*");
  if (str.empty() || parts.size() == 1 || !str.starts_with(parts.front())) return false;
  // Removing the matched start keeps parts from overlapping: "aba" does not match "ab*ba", as only
  // "a" is left for "ba".
  str.remove_prefix(parts.front().size());
  for (std::size_t i = 1; i + 1 < parts.size(); ++i) {
    // The leftmost place leaves the most text for the parts that follow, so no other place has to
    // be tried.
    const std::size_t at = str.find(parts[i]);
    if (at == str.npos) return false;
    str.remove_prefix(at + parts[i].size());
  }
  return str.ends_with(parts.back());
}

// A part of `pattern` may stand for itself or be covered by a "*" of `str`; at both ends, where the texts
// line up, a "*" may also cover only some of it.
bool WildcardMatchTwoWay(std::string_view str, std::string_view pattern) {
  if (str == pattern) return true;
  if (str.empty() || pattern.empty()) return false;
  // From here on one side may have no "*" and is then the plain text for the other. Below these
  // two lines both hold one, so the searches for "*" succeed.
  if (str.find('*') == str.npos) return WildcardMatch(str, pattern);
  if (pattern.find('*') == pattern.npos) return WildcardMatch(pattern, str);

  const std::u16string text = platform::ToUtf16(str), wanted = platform::ToUtf16(pattern);
  const std::size_t first = wanted.find(u'*'), last = wanted.rfind(u'*');
  const std::u16string starOr = u"(\\*|";
  std::u16string regex;
  if (first > 0) {
    // Units in front of the first "*" of both texts must agree; the rest may be covered by the "*"
    // of str. For "ab*" and "abc*" this builds "^ab(\*|c)", which matches.
    const std::size_t common = std::min(text.find(u'*'), first);
    regex = u"^" + Escaped(wanted.substr(0, common));
    if (common < first) regex += starOr + Escaped(wanted.substr(common, first - common)) + u")";
  }
  // Stands for the first "*" of the pattern. If the pattern begins with it, there is no "^" and
  // the match may start anywhere.
  regex += u".*?";
  for (std::size_t at = first + 1; at < last;) {
    const std::size_t end = wanted.find(u'*', at);
    // Neighbouring stars enclose an empty part, which is skipped.
    if (end > at) regex += starOr + Escaped(wanted.substr(at, end - at)) + u").*?";
    at = end + 1;
  }
  if (last + 1 < wanted.size()) {
    std::size_t at = last + 1;
    const std::size_t behindStar = text.size() - text.rfind(u'*') - 1;
    if (behindStar < wanted.size() - at) {
      regex += starOr + Escaped(wanted.substr(at, behindStar)) + u")";
      at += behindStar;
    }
    regex += starOr + Escaped(wanted.substr(at)) + u")$";
  }
  return Search(str, std::wregex(Wide(regex), kSyntax));
}

std::vector<std::pair<platform::Text, std::string>> QueryToCollection(std::string_view query) {
  std::vector<std::pair<platform::Text, std::string>> all;
  if (query.starts_with('?')) query.remove_prefix(1);
  if (query.empty()) return all;
  for (const std::string_view part : Split(query, "&")) {
    // Only the first "=" separates: "a=b=c" gives the name "a" and the value "b=c". Order and
    // repeated names are kept.
    const std::size_t equals = part.find('=');
    if (equals == part.npos)
      all.emplace_back(platform::Text(), part);
    else
      all.emplace_back(part.substr(0, equals), part.substr(equals + 1));
  }
  return all;
}

}  // namespace TolvekCore::StringUtils

namespace Engine::Ambrel::StringHelper {

using namespace TolvekCore::StringUtils;

bool RegexMatch(std::string_view input, std::string_view pattern) {
  // Trimming serves the test only; the search sees the input with its white space.
  return !TolvekCore::Trim(input).empty() && Search(input, Regex(pattern));
}

bool CheckIsUrl(std::string_view url) {
  static const std::wregex pattern = [] {
    // Covers 0 to 255 without leading zeros, so "256" and "01" are no parts of an address.
    const std::string number = R"((25[0-5]|2[0-4]\d|1\d\d|[1-9]?\d))";
    const std::string address = "(" + number + R"(\.){3})" + number;
    const std::string domain =
        R"(([\w-]+\.)+(com|edu|gov|int|mil|net|org|biz|arpa|info|name|pro|aero|coop|museum|[A-Za-z]{2}))";
    const std::string host = "(" + address + "|localhost|" + domain + ")";
    return Regex(R"(^(https?|ftp)://([^\s/@]+@)?)" + host + R"((:\d+)?([/?#]\S*)?$)");
  }();
  return Search(url, pattern);
}

}  // namespace Engine::Ambrel::StringHelper
