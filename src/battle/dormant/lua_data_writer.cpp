/*
 * Builds the text of a Lua table in one string while a tree of values reports its arrays, objects
 * and values. Open and Close put the braces and track the depth, the BeforeWrite methods put
 * commas and keys, and the Write overloads append literals. Commas depend on the index, so
 * elements must be numbered from 0.
 */
#include "battle/dormant/lua_data_writer.h"

#include <algorithm>

#include "battle/data/lua_literals.h"

namespace BattleNew::Instrction {
namespace {

// Tells whether a key can stand bare before the equals sign. A reserved word such as end can't,
// and is written as ["end"].
bool IsLuaName(std::string_view name) {
  constexpr std::string_view kReserved[] = {
      "and", "break", "do",  "else", "elseif", "end",    "false",  "for",  "function", "goto",  "if",
      "in",  "local", "nil", "not",  "or",     "repeat", "return", "then", "true",     "until", "while"};
  const auto isLetter = [](char c) { return c == '_' || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
  return !name.empty() && isLetter(name[0]) && !std::ranges::count(kReserved, name) &&
         std::ranges::all_of(name, [&](char c) { return isLetter(c) || (c >= '0' && c <= '9'); });
}

template <class T>
void Append(std::string& out, T number) {
  char digits[LuaLiteral::kMostNumber];
  out.append(digits, LuaLiteral::Put(digits, number));
}

}  // namespace

void LuaDataWriter::Clear() {
  indent = 0;
  stringBuilder.clear();
}

void LuaDataWriter::NewLine() {
  // Without the max, a negative depth would become a huge count of spaces in the cast.
  if (PrintMode) stringBuilder.append("\n").append(4 * std::size_t(std::max(indent, 0)), ' ');
}

void LuaDataWriter::Open() {
  stringBuilder += '{';
  if (PrintMode) ++indent;
}

void LuaDataWriter::Close() {
  // Lowered before the line break, so that the brace lines up with the line that opened the table.
  if (PrintMode) --indent;
  NewLine();
  stringBuilder += '}';
}

void LuaDataWriter::BeforeWriteArrayElement(int index) {
  if (index > 0) stringBuilder += ',';
  NewLine();
}

void LuaDataWriter::BeforeWriteProperty(const std::string& name, int index) {
  BeforeWriteArrayElement(index);
  if (IsLuaName(name)) {
    stringBuilder += name;
  } else {
    stringBuilder += '[';
    Write(std::string_view(name));
    stringBuilder += ']';
  }
  stringBuilder += PrintMode ? " = " : "=";
}

void LuaDataWriter::Write(std::int64_t value) { Append(stringBuilder, value); }
void LuaDataWriter::Write(std::uint64_t value) { Append(stringBuilder, value); }
void LuaDataWriter::Write(float value) { Append(stringBuilder, value); }
void LuaDataWriter::Write(double value) { Append(stringBuilder, value); }

void LuaDataWriter::Write(std::string_view value) {
  const std::size_t used = stringBuilder.size();
  // Makes room for the longest literal, lets PutText write in place, then cuts the string at the
  // end it returns. The pointer is taken after the growth, which may move the buffer.
  stringBuilder.resize(used + LuaLiteral::MostText(value.size()));
  char* start = stringBuilder.data();
  stringBuilder.resize(std::size_t(LuaLiteral::PutText(start + used, value) - start));
}

}  // namespace BattleNew::Instrction
