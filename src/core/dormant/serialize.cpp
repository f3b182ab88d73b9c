/*
 * Turns typed values into bytes and back by walking a runtime description of their types.
 * WriteObject and ReadObject branch on the same kinds, call themselves for array elements and hand
 * nested records to the records' own Serialize and Deserialize. The bytes name no types, so
 * reading needs the same types in the same order as writing. The second half handles plain byte
 * streams, where a varint byte count may precede the content.
 */
#include "core/dormant/serialize.h"

#include "base/utf.h"
#include "core/decimal.h"

namespace TolvekCore::IO::SerializeUtils {
namespace {

using platform::Kind;
using platform::Type;

// Compared with reader.depth after its increase: 200 still passes, 201 throws before Deserialize
// is called, which keeps the recursion bounded.
constexpr int kDeepest = 200;  // limit for records inside records

[[noreturn]] void NotSupported(const Type& type) { throw std::logic_error(std::string(type.FullName())); }

// Signed bytes and enumerations can't be stored as numbers.
bool HasNumberForm(const Type& type) {
  return type.kind == Kind::Bool || (type.IsNumber() && type.kind != Kind::I8 && type.constants.empty());
}
// Compares addresses, so it relies on TypeOf returning the same object for the same type.
bool IsCharacter(const Type& type) { return &type == &platform::TypeOf<char16_t>(); }
bool IsDecimal(const Type& type) { return &type == &platform::TypeOf<Decimal>(); }

// Decodes one code point and takes its bytes only once it is known to fit. The bytes E2 82 AC give
// U+20AC and a size of 3; U+1F600 would need two char16_t and throws.
char16_t ReadCharacter(platform::Reader& reader) {
  const std::string_view left(reinterpret_cast<const char*>(reader.at), reader.Left());
  reader.Need(1);
  std::size_t size = 0;
  const char32_t point = platform::NextCodePoint(left, size);
  if (point > 0xFFFF) throw std::runtime_error("no single character");
  reader.Take(size);
  return char16_t(point);
}

}  // namespace

void WriteObject(std::string& writer, const Type& type, const void* value) {
  if (IsCharacter(type)) {
    platform::PutUtf8(writer, *static_cast<const char16_t*>(value));
  } else if (HasNumberForm(type) || IsDecimal(type) || type.kind == Kind::String) {
    platform::Write(writer, type, value);
  } else if (type.kind == Kind::Text) {  // an absent one is the byte 0, as an empty one is
    platform::PutString(writer, *static_cast<const platform::Text*>(value));
  } else if (type.kind == Kind::Array) {
    const platform::Items items = type.items(const_cast<void*>(value));
    // Three elements become the byte 1, a four-byte count of 3 and the elements; null data becomes
    // the single byte 0.
    writer += char(items.data != nullptr);
    if (!items.data) return;
    platform::Put(writer, std::int32_t(items.size));
    for (int i = 0; i < items.size; ++i) {
      WriteObject(writer, *type.element,
                  static_cast<char*>(items.data) + std::size_t(i) * type.element->size);
    }
  } else if (type.kind == Kind::Shared) {
    const platform::Object* object = platform::GetObject(type, value);
    // The cast yields null for an absent object and also for one that is no ISerializeable, so the
    // next line tells the two apart. The object's own class isn't stored: reading makes a
    // type.element.
    const auto* record = dynamic_cast<const ISerializeable*>(object);
    if (object && !record) NotSupported(*type.element);
    writer += char(record != nullptr);
    if (record) record->Serialize(writer);
  } else {
    NotSupported(type);
  }
}

void ReadObject(platform::Reader& reader, const Type& type, void* value) {
  if (IsCharacter(type)) {
    *static_cast<char16_t*>(value) = ReadCharacter(reader);
  } else if (HasNumberForm(type) || type.kind == Kind::String) {
    platform::Read(reader, type, value);
  } else if (IsDecimal(type)) {
    platform::Read(reader, type, value);
    if (!static_cast<Decimal*>(value)->IsValid()) throw std::runtime_error("no decimal number");
  } else if (type.kind == Kind::Text) {
    *static_cast<platform::Text*>(value) = reader.String();
  } else if (type.kind == Kind::Array) {
    // Starts from a freshly constructed array, so old elements are gone and a presence byte of 0
    // leaves it in its default state.
    type.destroy(value);
    type.construct(value);
    if (!reader.Get<std::uint8_t>()) return;
    const auto count = reader.Get<std::int32_t>();
    if (count < 0) throw platform::EndOfData();
    // Must precede the resize: a count of two billion in a 20-byte input has to fail before memory
    // is requested for it.
    reader.Need(std::size_t(count));  // every element takes at least a byte
    auto* element = static_cast<char*>(type.resize(value, count, nullptr));
    for (int i = 0; i < count; ++i, element += type.element->size) ReadObject(reader, *type.element, element);
  } else if (type.kind == Kind::Shared) {
    platform::SetObject(type, value, nullptr);
    if (!reader.Get<std::uint8_t>()) return;
    platform::Object* object = type.element->Make();
    // Stored before it is filled, so the value already refers to the object if a later step
    // throws.
    platform::SetObject(type, value, object);
    auto* record = dynamic_cast<ISerializeable*>(object);
    if (!record) NotSupported(*type.element);
    if (++reader.depth > kDeepest) throw std::runtime_error("records nested too deeply");
    record->Deserialize(reader);
    --reader.depth;
  } else {
    NotSupported(type);
  }
}

}  // namespace TolvekCore::IO::SerializeUtils

namespace Engine::Ambrel::StreamUtils {

void Write(std::string& stream, std::string_view value, TextEncoding encoding) {
  // A null data pointer means absent and gives -1; an empty text with a non-null pointer goes on
  // to be encoded. The length written below counts encoded bytes, not characters.
  if (!value.data()) return WriteVariable(stream, -1);
  const std::string bytes = Encode(value, encoding);
  WriteVariable(stream, std::int32_t(bytes.size()));
  stream += bytes;
}

void Write(std::string& stream, std::string_view value) {
  if (!value.data()) throw std::invalid_argument("value");
  stream += value;
}

void Write(std::string& stream, std::string_view value, int offset, int length) {
  if (!value.data()) throw std::invalid_argument("value");
  // The sum is taken in 64 bits, since 2147483647 + 1 would overflow an int. An offset equal to
  // the size is accepted with length 0.
  if (offset < 0 || length < 0 || std::int64_t(offset) + length > std::int64_t(value.size()))
    throw std::out_of_range("offset, length");
  stream += value.substr(std::size_t(offset), std::size_t(length));
}

platform::Text ReadString(Reader& stream, TextEncoding encoding) {
  const std::int32_t length = ReadVariableInt32(stream);
  return length < 0 ? platform::Text() : Decode(stream.Take(std::size_t(length)), encoding);
}

std::string ReadBytes(Reader& stream, int count) {
  if (count < 0) throw std::out_of_range("count");
  return std::string(stream.Take(std::size_t(count)));
}

// A negative count throws std::out_of_range here, whereas ReadString takes it for an absent text.
std::string ReadBytes(Reader& stream) { return ReadBytes(stream, ReadVariableInt32(stream)); }

void ReadBytes(Reader& stream, std::span<char> bytes, int count) {
  // Checked before Take, so a count beyond the span leaves the stream where it was.
  if (count < 0 || std::size_t(count) > bytes.size()) throw std::out_of_range("count");
  stream.Take(std::size_t(count)).copy(bytes.data(), std::size_t(count));
}

}  // namespace Engine::Ambrel::StreamUtils
