/*
 * Splits a table into titles and rows once, then converts single cells when they are asked for. A
 * title is first resolved to a column index, the index picks a cell of the current row, and
 * CellForm parses it by the wanted type. CurrentLine is the shared state: Next must have moved it
 * onto a row before a cell is read. The static conversions need no table and use the same parser.
 */
#include "config/dormant/tab_file.h"

#include <algorithm>

#include "config/cells.h"
#include "core/log.h"

namespace TolvekCore {

using platform::Any;
using platform::Type;

TabFile::TabFile(std::string strFileName, std::string_view strContent) : FileName(std::move(strFileName)) {
  Body = TableLines(strContent);
  if (Body.size() < 3) throw std::invalid_argument("TabFile: no line of titles in " + FileName);
  // The titles are moved out before the erase, which would destroy them. Afterwards Body[0] is the
  // first row of data, matching CurrentLine 0.
  Title = std::move(Body[2]);
  Body.erase(Body.begin(), Body.begin() + 3);
}

platform::Text TabFile::getValueString(int nColIndex) const {
  // Before the first Next, -1 becomes a huge index here, so at() throws, just as it does after the
  // last row.
  const std::vector<std::string>& row = Body.at(std::size_t(CurrentLine));
  if (nColIndex >= 0 && nColIndex < int(row.size())) return row[std::size_t(nColIndex)];
  Log::LogFatal("TabFile:", FileName, " Wrong ColIndex: ", nColIndex, " At Line: ", CurrentLine);
  return {};
}

int TabFile::FindColumn(std::string_view title) const {
  // With a repeated title the leftmost column wins.
  const auto found = std::ranges::find(Title, title);
  if (found != Title.end()) return int(found - Title.begin());
  Log::LogFatal("TabFile: read data error, file:", FileName, ", colName:", title);
  return -1;
}

void TabFile::Read(int column, const Type& type, void* value) const {
  const platform::Text cell = getValueString(column);
  // Leaves `value` as the caller initialised it, which is how an empty cell gets its default.
  if (cell.empty()) return;
  if (type.kind == platform::Kind::Array) return ReadList(cell, "|+", type, value);
  if (!CellForm{.plain = true}.Read(cell, type, value))
    Log::LogFatal("TabFile: ", FileName, " Wrong Format: ", column, ":", CurrentLine);
}

void TabFile::ReadList(std::string_view text, std::string_view separator, const Type& type, void* list) {
  if (text.empty()) return;
  // Callers name the outer separator first, CellForm gets the inner one first: "|+" becomes '+',
  // '|'. `separator` must have two characters. The array has no closing zero, hence the explicit
  // length.
  const char separators[] = {separator[1], separator[0]};
  const CellForm form{.separators = {separators, 2}, .plain = true};
  if (!form.Read(text, type, list)) throw std::invalid_argument("no list of values: " + std::string(text));
}

Any TabFile::SourceValue2BaseObject(std::string_view typeName, std::string_view sourceValue) {
  if (typeName == "bool") {
    // Whatever is not one of these four spellings is true, so "2", "no" and an empty text are too.
    return Any(sourceValue != "0" && sourceValue != "false" && sourceValue != "False" &&
               sourceValue != "FALSE");
  }
  static constexpr struct {
    std::string_view name;
    const Type& type;
  } kNumbers[] = {
      {"byte", platform::TypeOf<std::uint8_t>()},  {"sbyte", platform::TypeOf<std::int8_t>()},
      {"short", platform::TypeOf<std::int16_t>()}, {"ushort", platform::TypeOf<std::uint16_t>()},
      {"int", platform::TypeOf<std::int32_t>()},   {"uint", platform::TypeOf<std::uint32_t>()},
      {"long", platform::TypeOf<std::int64_t>()},  {"ulong", platform::TypeOf<std::uint64_t>()},
      {"float", platform::TypeOf<float>()},        {"double", platform::TypeOf<double>()},
  };
  for (const auto& [name, type] : kNumbers) {
    if (name != typeName) continue;
    // Eight bytes hold the largest type of the table. The parser writes it as `type`, and Any must
    // read it with that same type.
    std::uint64_t number = 0;
    if (!CellForm{.plain = true}.Read(sourceValue, type, &number))
      throw std::invalid_argument("no " + std::string(name) + ": " + std::string(sourceValue));
    return Any(type, &number);
  }
  return Any(sourceValue);
}

}  // namespace TolvekCore
