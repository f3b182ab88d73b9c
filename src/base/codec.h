// The binary form of every described type: fields in declared order, the base class first, without tags.
//   number: its bytes      std::string: varint length, characters      std::vector: int32 count, elements
//   Text, Array: a presence byte first      link to an object: presence byte, int32 group, int64 id
#pragma once

#include "base/bytes.h"
#include "base/type.h"

namespace platform {

// Finds the object that stored data refers to.
struct Links {
  // A row; `group` is the hash of its class name.
  virtual Object* Find(std::int32_t /*group*/, std::int64_t /*id*/) { return nullptr; }
  // The object with the name that JSON gives it.
  virtual Object* Find(const Type& /*wanted*/, std::string_view /*name*/) { return nullptr; }
};

// The id by which stored data names an object; null when its class has none.
const std::int64_t* StoredId(const Object& object);

void Read(Reader& in, const Type& type, void* value);  // `value` is constructed already
void ReadFields(Reader& in, const Type& type, void* record);  // field by field, without `type.read`
void Write(std::string& out, const Type& type, const void* value);
void WriteFields(std::string& out, const Type& type, const void* record);

template <class T>
T FromBytes(std::string_view bytes) {
  T value{};
  Reader in(bytes);
  Read(in, TypeOf<T>(), &value);
  return value;
}
template <class T>
std::string ToBytes(const T& value) {
  std::string out;
  Write(out, TypeOf<T>(), &value);
  return out;
}

}  // namespace platform
