// Reads and writes configuration rows, battle records and view streams value by value, in little-endian form.
// Described classes need none of this: base/codec.h handles them whole, in the same form. A writer is the
// std::string that grows, a reader platform::Reader, which throws EndOfData when the data ends early. A
// std::string_view with null data() is written as an absent text.
#pragma once

#include "base/codec.h"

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

void WriteNullableString(std::string& writer, std::string_view value);

// Reads a Text or an Array, which may be absent.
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
