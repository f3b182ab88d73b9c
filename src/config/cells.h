// Tab-separated tables: their lines as cells, and cells as values: numbers, in which "_" may stand for the
// minus sign; true or 1; members of enumerations; and lists with a separator for each depth, so that 1+2|3
// are two lists.
#pragma once

#include <functional>

#include "base/type.h"

namespace TolvekCore {

// Every line's cells. Lines end with CR LF; empty ones don't count.
std::vector<std::vector<std::string>> TableLines(std::string_view text);

struct CellForm {
  std::string_view separators = "+|`";  // from the innermost list outwards
  // In lists of lists, a bad item makes its inner list absent, instead of failing the cell.
  bool keepsGoodLists = false;
  // Strict numbers and flags: no "_" for minus, no 1 for true, and an empty text is no number.
  bool plain = false;
  // Reads the other types: links and varying numbers. Returns false when `text` holds no such value.
  std::function<bool(std::string_view text, const platform::Type& type, void* value)> readOther;

  // False when `text` holds no such value; `value` is then unspecified. An unknown enumeration member throws.
  bool Read(std::string_view text, const platform::Type& type, void* value) const;
};

}  // namespace TolvekCore
