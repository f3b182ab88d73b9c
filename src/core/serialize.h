// The little-endian binary form of configuration rows, battle records and view streams, value by value.
// Classes described with their fields need none of this: base/codec.h writes and reads them whole, in the
// same form. A writer (or a stream written to) is the std::string that grows, a reader platform::Reader,
// which throws EndOfData when the data ends early. A text that may be absent is absent when its view has no
// data.
#pragma once

#include <span>

#include "base/codec.h"
#include "core/text_encoding.h"

namespace TolvekCore {

// A record that writes itself and reads exactly what it wrote: its base class first, then its fields in
// declaration order.
struct ISerializeable {
  virtual ~ISerializeable() = default;
  virtual void Serialize(std::string& writer) const = 0;
  virtual void Deserialize(platform::Reader& reader) = 0;
};

namespace IO::SerializeUtils {

inline void WriteVariable(std::string& writer, std::int32_t value) {
  platform::PutVarint(writer, std::uint32_t(value));
}
inline void WriteVariable(std::string& writer, std::int64_t value) {
  platform::PutVarint64(writer, std::uint64_t(value));
}
inline std::int32_t ReadVariableInt32(platform::Reader& reader) { return std::int32_t(reader.Varint()); }
inline std::int64_t ReadVariableInt64(platform::Reader& reader) { return std::int64_t(reader.Varint64()); }

// By type: numbers, bool, Decimal and texts as they are; char16_t in UTF-8; platform::Array behind a presence
// byte and a count; Shared<T> of an ISerializeable behind a presence byte, read into a new T. Any other type
// throws a std::logic_error with its name.
void WriteObject(std::string& writer, const platform::Type& type, const void* value);
void ReadObject(platform::Reader& reader, const platform::Type& type, void* value);

template <class T>
void Write(std::string& writer, const T& value) {
  WriteObject(writer, platform::TypeOf<T>(), &value);
}
template <class T>
T ReadObject(platform::Reader& reader) {
  T value{};
  ReadObject(reader, platform::TypeOf<T>(), &value);
  return value;
}

void WriteNullableString(std::string& writer, std::string_view value);

// Texts and arrays that may be absent.
template <class T>
T ReadNullable(platform::Reader& reader) {
  T value;
  platform::Read(reader, platform::TypeOf<T>(), &value);
  return value;
}
inline auto ReadNullableString(platform::Reader& reader) { return ReadNullable<platform::Text>(reader); }
inline auto ReadInt32Array(platform::Reader& reader) {
  return ReadNullable<platform::Array<std::int32_t>>(reader);
}
inline auto ReadInt64Array(platform::Reader& reader) {
  return ReadNullable<platform::Array<std::int64_t>>(reader);
}
inline auto ReadSingleArray(platform::Reader& reader) { return ReadNullable<platform::Array<float>>(reader); }
inline auto ReadDoubleArray(platform::Reader& reader) {
  return ReadNullable<platform::Array<double>>(reader);
}
inline auto ReadStringArray(platform::Reader& reader) {
  return ReadNullable<platform::Array<std::string>>(reader);
}

}  // namespace IO::SerializeUtils
}  // namespace TolvekCore

// The same numbers and varints on a plain stream of bytes, as the side tables of asset archives and stored
// battles have them. What differs: only the byte 1 reads as true, and an absent text has the length -1.
namespace Engine::Ambrel::StreamUtils {

using platform::Reader;
using TolvekCore::TextEncoding;
using TolvekCore::IO::SerializeUtils::ReadVariableInt32;
using TolvekCore::IO::SerializeUtils::ReadVariableInt64;
using TolvekCore::IO::SerializeUtils::WriteVariable;

template <class T>
  requires std::is_arithmetic_v<T>
void Write(std::string& stream, T value) {
  platform::Put(stream, value);
}
void Write(std::string& stream, std::string_view value, TextEncoding encoding);
void Write(std::string& stream, std::string_view value);  // bytes, without their number
void Write(std::string& stream, std::string_view value, int offset, int length);

inline std::int8_t ReadSByte(Reader& stream) { return stream.Get<std::int8_t>(); }
inline std::int16_t ReadInt16(Reader& stream) { return stream.Get<std::int16_t>(); }
inline std::uint16_t ReadUInt16(Reader& stream) { return stream.Get<std::uint16_t>(); }
inline std::int32_t ReadInt32(Reader& stream) { return stream.Get<std::int32_t>(); }
inline std::uint32_t ReadUInt32(Reader& stream) { return stream.Get<std::uint32_t>(); }
inline std::int64_t ReadInt64(Reader& stream) { return stream.Get<std::int64_t>(); }
inline std::uint64_t ReadUInt64(Reader& stream) { return stream.Get<std::uint64_t>(); }
inline float ReadSingle(Reader& stream) { return stream.Get<float>(); }
inline double ReadDouble(Reader& stream) { return stream.Get<double>(); }
inline bool ReadBoolean(Reader& stream) { return stream.Get<std::uint8_t>() == 1; }
inline char16_t ReadChar(Reader& stream) { return stream.Get<char16_t>(); }
platform::Text ReadString(Reader& stream, TextEncoding encoding = TextEncoding::Utf8);
std::string ReadBytes(Reader& stream, int count);
std::string ReadBytes(Reader& stream);  // a varint tells how many
void ReadBytes(Reader& stream, std::span<char> bytes, int count);

}  // namespace Engine::Ambrel::StreamUtils
