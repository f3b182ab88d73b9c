// Values written and read one by one, by their types, and plain streams of bytes.
#pragma once

#include <span>

#include "core/serialize.h"
#include "core/text_encoding.h"

namespace TolvekCore::IO::SerializeUtils {

// Stored by type: numbers, bool, Decimal and texts as they are; char16_t in UTF-8; platform::Array after a
// presence byte and a count; Shared<T> of an ISerializeable after a presence byte, read into a new T. Any
// other type throws a std::logic_error with its name.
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

}  // namespace TolvekCore::IO::SerializeUtils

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
