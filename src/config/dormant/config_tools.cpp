/*
 * Copies values between memory and a byte buffer with the help of a runtime type description, and
 * parses short texts of keys and values into maps. Writing and reading test a type in the same
 * order and call themselves for the items of a list. The bytes don't say which type they hold, so
 * a value has to be read with the type it was written with, and in the same sequence. The
 * functions on nested types only walk the description and touch no data.
 */
#include "config/dormant/config_tools.h"

#include <algorithm>
#include <stdexcept>

#include "core/text.h"

namespace TolvekCore::ConfigTools {

using platform::Kind;

namespace {

bool IsNumber(const Type& t) { return t.kind == Kind::Bool || t.IsNumber(); }

// Peels off layers of `kind` and counts them in `depth`. A list of lists of int gives int and
// depth 2; a type of another kind comes back itself with depth 0.
const Type& Inside(const Type& t, Kind kind, int& depth) {
  const Type* type = &t;
  for (depth = 0; type->kind == kind; ++depth) type = type->element;
  return *type;
}

// Parses "a:1|b:2": `makeValue` turns the text after a key into its value.
template <class Value, class F>
std::optional<std::map<std::string, Value>> Pairs(std::string_view text, F makeValue) {
  if (text.empty()) return std::nullopt;
  std::map<std::string, Value> pairs;
  for (const std::string_view part : Split(text, "|")) {
    const std::vector<std::string_view> pair = Split(part, ":");
    // The size is tested first, as pair[1] exists only then. emplace keeps an earlier entry and
    // reports false for a repeated key, which is how duplicates are found.
    if (pair.size() < 2 || !pairs.emplace(pair[0], makeValue(pair[1])).second)
      throw std::invalid_argument("no new pair of key and value: " + std::string(part));
  }
  return pairs;
}
// The lambda holds only a view of the separator, so that text must outlive it; the callers pass
// literals. The items are copied into strings, so the map doesn't depend on the parsed text.
auto SplitAt(std::string_view separator) {
  return [separator](std::string_view text) {
    const std::vector<std::string_view> items = Split(text, separator);
    return std::vector<std::string>(items.begin(), items.end());
  };
}

}  // namespace

void WriteSimpleBuffer(const Type& t, const void* value, ByteBuffer& buffer) {
  if (t.kind == Kind::Array) {
    const platform::Items items = t.items(const_cast<void*>(value));
    // The count takes 16 bits, so 65535 items are the limit. The test comes before this list's
    // count is written, but an enclosing list may already have written bytes when it throws.
    if (items.size > UINT16_MAX) throw std::length_error("list too long for a record");
    buffer.writeShort(items.size);
    for (int i = 0; i < items.size; ++i) {
      WriteSimpleBuffer(*t.element, static_cast<char*>(items.data) + std::size_t(i) * t.element->size,
                        buffer);
    }
  } else if (!t.constants.empty()) {
    // An enumeration takes four bytes in the record whatever its size in memory. Zeroing first
    // matters since memcpy fills just t.size bytes, the low ones on a little-endian machine.
    std::int64_t number = 0;
    std::memcpy(&number, value, t.size);
    buffer.writeInt(std::int32_t(number));
  } else if (IsNumber(t)) {
    char bytes[8];
    const auto* begin = static_cast<const char*>(value);
    // Turns little-endian memory into big-endian bytes: the 32-bit number 1 goes from 01 00 00 00
    // to 00 00 00 01.
    std::reverse_copy(begin, begin + t.size, bytes);
    buffer.writeBytes({bytes, t.size});
  } else if (t.kind == Kind::String) {
    buffer.writeUTF(*static_cast<const std::string*>(value));
  } else if (t.kind == Kind::Text) {
    buffer.writeUTF(*static_cast<const platform::Text*>(value));
  }
}

void ReadSimpleBuffer(const Type& t, void* value, ByteBuffer& buffer) {
  if (t.kind == Kind::Array) {
    const int count = buffer.readUnsignedShort();
    // The list gets its full length before its items are read, because each one is read straight
    // into its place.
    auto* item = static_cast<char*>(t.resize(value, count, nullptr));
    for (int i = 0; i < count; ++i)
      ReadSimpleBuffer(*t.element, item + std::size_t(i) * t.element->size, buffer);
  } else if (!t.constants.empty()) {
    const std::int64_t number = buffer.readInt();
    std::memcpy(value, &number, t.size);
  } else if (t.kind == Kind::Bool) {
    *static_cast<bool*>(value) = buffer.readBoolean();
  } else if (IsNumber(t)) {
    auto* begin = static_cast<char*>(value);
    buffer.read({begin, t.size}, 0, int(t.size));
    // The bytes arrived big-endian in the value's own memory, so they are turned round in place.
    std::reverse(begin, begin + t.size);
  } else if (t.kind == Kind::String) {
    *static_cast<std::string*>(value) = buffer.readUTF().View();
  } else if (t.kind == Kind::Text) {
    *static_cast<platform::Text*>(value) = buffer.readUTF();
  }
}

const Type& GetArrayElementType(const Type& t) {
  int depth;
  return Inside(t, Kind::Array, depth);
}
int GetArrayDimension(const Type& t) {
  int depth;
  Inside(t, Kind::Array, depth);
  return depth;
}
int GetGenericDimension(const Type& t) {
  int depth;
  Inside(t, Kind::List, depth);
  return depth;
}
const Type& GetGenericElementType(const Type& t) {
  int depth;
  return Inside(t, Kind::List, depth);
}

std::optional<std::map<std::string, std::string>> getDic(std::string_view scriptArgss) {
  return Pairs<std::string>(scriptArgss, [](std::string_view text) { return std::string(text); });
}
std::optional<std::map<std::string, std::vector<std::string>>> getDicAr(std::string_view scriptArgss) {
  return Pairs<std::vector<std::string>>(scriptArgss, SplitAt("+"));
}
std::optional<std::map<std::string, std::vector<std::string>>> getSDicAr(std::string_view scriptArgss) {
  return Pairs<std::vector<std::string>>(scriptArgss, SplitAt("~"));
}

}  // namespace TolvekCore::ConfigTools
