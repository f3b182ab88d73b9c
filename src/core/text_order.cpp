/*
 * Compares code point by code point: the first difference beyond case decides, then length, then
 * the first difference in case.
 */
#include "core/text_order.h"

#include "core/text.h"

int TolvekCore::CompareTexts(std::string_view a, std::string_view b) {
  const auto lower = [](char32_t point) {
    return point > 0xFFFF ? point : char32_t(ToLower(char16_t(point)));
  };
  int byCase = 0;
  std::size_t inA = 0, inB = 0;
  while (inA < a.size() && inB < b.size()) {
    const char32_t x = platform::NextCodePoint(a, inA), y = platform::NextCodePoint(b, inB);
    if (x == y) continue;
    if (lower(x) != lower(y)) return lower(x) < lower(y) ? -1 : 1;
    // "l" is 108 and "L" is 76, so the small letter comes first.
    if (byCase == 0) byCase = x > y ? -1 : 1;
  }
  if (inA < a.size()) return 1;
  return inB < b.size() ? -1 : byCase;
}
