#include "net/terms/record.h"

#include "base/methods.h"

using platform::Field, platform::Kind, platform::Text, platform::Type;

namespace {

void Read(const ErlType& term, const Type& type, void* value);
ErlType Written(const Type& type, const void* value);

void ReadRecord(const ErlType& tuple, const Type& type, void* record) {
  int position = 0;
  for (const Field& field : type.fields) Read(tuple[position++], *field.type, field.In(record));
}

void Read(const ErlType& term, const Type& type, void* value) {
  if (type.kind == Kind::I32) {
    *static_cast<std::int32_t*>(value) = term.ValueInt();
  } else if (type.kind == Kind::I64) {
    *static_cast<std::int64_t*>(value) = term.ValueLong();
  } else if (type.kind == Kind::Text) {
    *static_cast<Text*>(value) = term.ValueString();
  } else if (type.kind == Kind::Array) {
    const int count = term.Length();
    auto* slot = static_cast<char*>(type.resize(value, count, nullptr));
    for (int i = 0; i < count; ++i, slot += type.element->size) Read(term[i], *type.element, slot);
  } else if (term.Length() > 0) {
    ReadRecord(term, *type.element, RenewRecord(type, value));
  }
}

ErlArray WrittenRecord(const Type& type, const void* record) {
  ErlArray tuple;
  for (const Field& field : type.fields) tuple.Add(Written(*field.type, field.In(record)));
  return tuple;
}

ErlType Written(const Type& type, const void* value) {
  if (type.kind == Kind::I32) return ErlInt(*static_cast<const std::int32_t*>(value));
  if (type.kind == Kind::I64) return ErlLong(*static_cast<const std::int64_t*>(value));
  if (type.kind == Kind::Text) return ErlString(*static_cast<const Text*>(value));
  if (type.kind == Kind::Array) {
    const platform::Items slots = type.items(const_cast<void*>(value));
    const auto* slot = static_cast<const char*>(slots.data);
    ErlArray tuple;
    for (int i = 0; i < slots.size; ++i, slot += type.element->size) tuple.Add(Written(*type.element, slot));
    return tuple;
  }
  const platform::Object* record = GetObject(type, value);
  return record ? WrittenRecord(*type.element, record) : ErlArray();
}

}  // namespace

ErlKVMessage ErlRecord::ToErlKVMessage() const {
  ErlKVMessage message;
  for (const Field& field : TypeOf(*this).fields)
    message.addValue(field.name, Written(*field.type, field.In(this)));
  return message;
}

ErlArray ErlRecord::ToErlArray() const { return WrittenRecord(TypeOf(*this), this); }

void ErlRecord::Deserialize(const ErlType& erlType) { ReadRecord(erlType, TypeOf(*this), this); }

DESCRIBE(ErlRecord, platform::PlainRecord) {
  INTERFACES(TolvekCore::IErlMessage);
  METHODS(ToErlKVMessage, ToErlArray, Deserialize);
}
