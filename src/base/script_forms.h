// What scripts and inspectors can do with a described member, found from its type. A plain pointer is valid
// only inside its region (base/object.h): scripts hold the keeper of what it points to, and may set it only
// to objects of the same region.
#pragma once

#include <string>
#include <vector>

#include "base/type.h"

namespace platform {

bool IsObjectClass(const Type& type);  // or an interface of objects

// Whether there are plain pointers in a value, at any depth, and where they point; null ones included.
bool HoldsPointers(const Type& type);
void GatherPointers(const Type& type, const void* value, std::vector<Object*>& targets);

bool IsAssignable(const Type& type);  // false for views, and for what cannot be copied
// Throws unless `value` may be assigned to the field. `region`: the keeper of the field's object.
void CheckAssignment(const Field& field, const void* value, const SharedObject* region);

// A member that is described but could not work in a script, and why. Empty when all is well. A test runs
// this over all classes.
std::string CheckScriptForms(const Type& type);

}  // namespace platform
