/*
 * Turns the fields of a row into one line of text with the help of their runtime types.
 * WriteLuaLine picks the cells, ItemText makes the text of a value, calling itself for list items,
 * and WriteLuaCell adds the separator and replaces what counts as empty. Lines are only appended
 * to, so the caller starts each with an empty string.
 */
#include "config/export_line.h"

#include <charconv>

#include "base/json.h"
#include "core/log.h"

namespace TolvekCore {
namespace {

using platform::Kind;
using platform::Type;

template <class T>
std::string FloatText(T number, int digits) {
  char text[64];
  // `digits` counts significant digits, and general form drops trailing zeros: 0.5 stays "0.5",
  // while 1e10 as a float becomes "1E+10".
  std::string all(text, std::to_chars(text, std::end(text), number, std::chars_format::general, digits).ptr);
  for (char& c : all)
    if (c == 'e') c = 'E';
  return all;
}

std::string ItemText(const Type& type, const void* value) {
  switch (type.kind) {
    case Kind::Bool:
      return *static_cast<const bool*>(value) ? "True" : "False";
    case Kind::F32:
      return FloatText(*static_cast<const float*>(value), 7);
    case Kind::F64:
      return FloatText(*static_cast<const double*>(value), 15);
    case Kind::String:
      return *static_cast<const std::string*>(value);
    case Kind::Text:
      return std::string(*static_cast<const platform::Text*>(value));
    case Kind::Pointer: {
      const platform::Object* row = GetObject(type, value);
      // A link to no row, or to one without a stored id, yields "0", which WriteLuaCell then shows
      // as an empty cell.
      const std::int64_t* id = row ? platform::StoredId(*row) : nullptr;
      return id ? std::to_string(*id) : "0";
    }
    case Kind::Array: {
      std::string text;
      const platform::Items items = type.items(const_cast<void*>(value));
      for (int i = 0; i < items.size; ++i) {
        if (!text.empty()) text += '+';
        // A zero within a list stays visible, since only whole cells are blanked: 0 and 5 give
        // "0+5".
        text += ItemText(*type.element, static_cast<char*>(items.data) + std::size_t(i) * type.element->size);
      }
      return text;
    }
    default:
      // Relies on the order of Kind: what stands before F32 and has no case above is written by
      // WriteJson.
      if (type.kind < Kind::F32) {
        std::string digits;
        platform::WriteJson(digits, type, value);
        return digits;
      }
      Log::Error("未找到对应的类型---", type.Name());
      return "";
  }
}

}  // namespace

void WriteLuaCell(std::string& line, const Type& type, const void* value) {
  const std::string text = ItemText(type, value);
  const bool number = type.IsNumber() || type.kind == Kind::Pointer;
  // An empty line means that no cell has been written yet. This holds because a cell adds at least
  // one character, the space.
  if (!line.empty()) line += '\t';
  line += text.empty() || (number && text == "0") ? " " : text;
}

void WriteLuaLine(std::string& line, const Config& row, const Type& part) {
  WriteLuaCell(line, platform::TypeOf<std::int64_t>(), &row.id);
  const std::span<const Column> columns = ColumnsOf(part);
  for (std::size_t i = 0; i < columns.size(); ++i) {
    // Columns and fields are matched by index, so both lists must keep the same order.
    const platform::Field& field = part.fields[i];
    if (columns[i].exportType) WriteLuaCell(line, *field.type, field.In(&row));
  }
}

}  // namespace TolvekCore
