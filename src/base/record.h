// PlainRecord: a shared object that is nothing but its fields. Where a Shared to one stands, JSON holds the
// record itself in place of a link, and scripts may give a table with its members' names as keys. No record
// may contain one of its own class.
#pragma once

#include "base/type.h"

namespace platform {

struct PlainRecord : SharedObject {};

bool HoldsRecord(const Type& type);  // it is a Shared<T> of a PlainRecord
bool TakesTable(const Type& type);  // whether scripts may give a table: for a record or a map
void* RenewRecord(const Type& type, void* field);  // sets the field to a new record, which it returns

}  // namespace platform
