/*
 * Gives each Object a slot in one global table and an id from a rising counter, and takes the slot
 * back when the object ends. A reference holds both numbers and counts as null once the slot's id
 * differs, which is why slots can be reused at once. Free slots form a list through their `copy`
 * field, headed by `freeSlot`.
 */
#include "base/object.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

#include "base/living_objects.h"
#include "base/script_words.h"

namespace platform {

Slots::Slot Slots::table[Slots::kMax];
void (*gravedigger)(Object*) = nullptr;

namespace {
std::uint32_t freeSlot = 0, usedSlots = 1;  // slot 0 means null
std::int32_t lastId = 0;
}  // namespace

Object::Object() {
  // The slot freed last is taken first: after 5 and then 7 are freed, new objects get 7, then 5.
  if (freeSlot) {
    slot_ = freeSlot;
    freeSlot = Slots::table[slot_].copy;
  } else if (usedSlots < Slots::kMax) {
    slot_ = usedSlots++;
  } else {
    throw std::length_error("too many objects");
  }
  id_ = ++lastId;
  Slots::table[slot_] = {this, id_, 0};
}

void Object::Retire() {
  // Bury retires an object before its destructor does so again; without this check the slot would
  // enter the free list twice.
  if (!id_) return;
  Slots::table[slot_] = {nullptr, 0, freeSlot};
  freeSlot = slot_;
  id_ = 0;
}

std::vector<Ref<Object>> LivingObjects() {
  std::vector<Ref<Object>> living;
  for (std::uint32_t slot = 1; slot < usedSlots; ++slot)
    if (Object* object = Slots::table[slot].object) living.push_back(object);
  return living;
}

std::string ReadableName(const std::type_info& type) {
  // The demangled name is allocated with malloc, hence std::free; on failure it is null and the
  // raw name is returned.
  const std::unique_ptr<char, void (*)(void*)> name(
      abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
  return name ? name.get() : type.name();
}

void ThrowNull(const std::type_info& type) {
  throw NullReference("null reference: none used as " + WithDots(ReadableName(type)));
}

void Bury(Object* object) {
  object->Retire();
  if (gravedigger)
    gravedigger(object);
  else
    delete object;
}

}  // namespace platform
