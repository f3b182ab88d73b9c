/*
 * Tells from a field's type whether it holds a plain record or a map, and puts a new record into
 * such a field.
 */
#include "base/record.h"

namespace platform {

bool HoldsRecord(const Type& type) {
  return type.kind == Kind::Shared && type.element->Is(TypeOf<PlainRecord>());
}

bool TakesTable(const Type& type) {
  return HoldsRecord(type) || (type.kind == Kind::Shared && type.element->map);
}

// The type must be one that HoldsRecord accepts, since neither cast is checked.
void* RenewRecord(const Type& type, void* field) {
  auto* record = static_cast<SharedObject*>(type.element->Make());
  *static_cast<Shared<SharedObject>*>(field) = Shared(record);
  return record;
}

DESCRIBE(PlainRecord, SharedObject) {}

}  // namespace platform
