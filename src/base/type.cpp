#include "base/type.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>

#include "base/numbers.h"
#include "base/script_words.h"

namespace platform {

#define PX_MAKE(T) template Type typeOf<T>;
PX_EACH(PX_MAKE, PX_COMMON_TYPES)
#undef PX_MAKE

namespace {

const Type* first = nullptr;

// Run-time classes by the address of their type_info, which is constant and unique: a hash table with open
// addressing, half full at most.
struct RuntimeClass {
  const std::type_info* rtti;
  const Type* type;
};
constinit RuntimeClass classes[8192]{};
std::size_t Start(const std::type_info* rtti) {
  return (reinterpret_cast<std::uintptr_t>(rtti) * 0x9E3779B97F4A7C15u) >> 51;
}

void Chain(Type& type) {
  type.described = true;
  type.next = std::exchange(first, &type);
}

}  // namespace

bool Register(const Description& d) {
  Type& type = d.type;
  type.base = d.base;
  type.size = d.size;
  type.construct = d.construct;
  type.destroy = d.destroy;
  type.copy = d.copy;
  type.object = d.object;
  type.add = d.add;
  type.written = d.written;
  Chain(type);
  d.body();
  for (auto list : {type.fields, type.locals, type.hidden})
    for (Field& field : list) field.kind = field.type->kind;
  static std::size_t known = 0;
  if (2 * ++known > std::size(classes)) throw std::length_error("too many classes for their table");
  std::size_t i = Start(&d.rtti);
  while (classes[i].rtti) i = (i + 1) % std::size(classes);
  classes[i] = {&d.rtti, &type};
  return true;
}

void Range::Check(double number, std::string_view name) const {
  if (Has(number)) return;
  std::string text(name);
  PutNumber(text += " must be from ", least);
  PutNumber(text += " to ", most);
  throw std::out_of_range(PutNumber(text += ", not ", number));
}

void SetRange(Type& type, std::string_view name, const Range& range) {
  for (auto list : {type.fields, type.locals}) {
    const auto field = std::ranges::find(list, name, &Field::name);
    if (field == list.end() || !field->type->IsNumber()) continue;
    field->range = &range;
    return;
  }
  throw std::logic_error(std::string(type.FullName()) + " has listed no number " + std::string(name));
}

Type& NamespaceType(const char* name) {
  static auto& all = *new std::unordered_map<std::string_view, Type>;  // never freed, like other descriptions
  const auto [known, isNew] = all.try_emplace(name, Type{.pretty = name, .kind = Kind::Struct});
  if (isNew) Chain(known->second);
  return known->second;
}

Enumeration::Enumeration(Type& type, std::span<const Constant> constants) {
  type.constants = constants;
  Chain(type);
}

const Type& TypeOf(const Object& object) {
  if (const Type* type = FindType(object)) return *type;
  throw std::logic_error(ReadableName(typeid(object)) + " has no DESCRIBE");
}

const Type* FindType(const Object& object) {
  const std::type_info* rtti = &typeid(object);
  for (std::size_t i = Start(rtti); classes[i].rtti; i = (i + 1) % std::size(classes))
    if (classes[i].rtti == rtti) return classes[i].type;
  return nullptr;
}

std::string_view Type::FullName() const { return FullNameIn(pretty); }
std::string_view Type::Name() const { return NameIn(pretty); }

void* Type::Cast(void* object, const Type& to) const {
  for (const Type* type = this; type; type = type->base)
    if (type == &to) return object;
  for (const Type* type = this; type; type = type->base) {
    for (const Interface& interface : type->interfaces)
      if (interface.type == &to) return static_cast<char*>(object) + interface.offset;
  }
  return nullptr;
}

Object* Type::Make(SceneObject* place) const {
  if (add) return add(place);
  if (!construct) throw std::logic_error("cannot be made by name: " + std::string(FullName()));
  void* memory = ::operator new(size);
  construct(memory);
  return static_cast<Object*>(memory);
}

const Field* Type::FindField(std::string_view name) const {
  for (const Type* type = this; type; type = type->base) {
    for (auto list : {type->fields, type->locals}) {
      for (const Field& field : list)
        if (name == field.name) return &field;
    }
  }
  return nullptr;
}

const Constant* Type::FindConstant(std::string_view name) const {
  const auto found = std::ranges::find(constants, name, &Constant::name);
  return found == constants.end() ? nullptr : &*found;
}

const Constant* Type::FindConstant(std::int64_t value) const {
  const auto found = std::ranges::find(constants, value, &Constant::value);
  return found == constants.end() ? nullptr : &*found;
}

const Type* Type::Find(std::string_view fullName) {
  static const std::unordered_map<std::string_view, const Type*> names = [] {  // threads may call this
    std::unordered_map<std::string_view, const Type*> all;
    for (const Type* type = first; type; type = type->next) all.emplace(type->FullName(), type);
    return all;
  }();
  const auto found = names.find(fullName);
  return found == names.end() ? nullptr : found->second;
}

const Type* Type::First() { return first; }

Object* GetObject(const Type& pointer, const void* field) {
  if (pointer.kind == Kind::Ref) return static_cast<const Ref<Object>*>(field)->Get();
  if (pointer.kind == Kind::Shared) return static_cast<const Shared<SharedObject>*>(field)->Get();
  void* raw = *static_cast<void* const*>(field);
  return raw && pointer.element->object ? pointer.element->object(raw) : static_cast<Object*>(raw);
}

void SetObject(const Type& pointer, void* field, Object* object) {
  void* cast = nullptr;
  if (object) {
    const Type* type = FindType(*object);
    cast = type ? type->Cast(object, *pointer.element) : nullptr;
    if (!cast) {
      throw std::runtime_error(ScriptName(*pointer.element) + " expected, got " +
                               WithDots(ReadableName(typeid(*object))));
    }
    // A Shared would count its holders and free it with the last, though it belongs to a region.
    if (pointer.kind == Kind::Shared && object->Keeper() != object) {
      throw std::invalid_argument("a " + ScriptName(*type) +
                                  " ends with what it belongs to: it cannot be kept here");
    }
  }
  if (pointer.kind == Kind::Ref)
    *static_cast<Ref<Object>*>(field) = object;
  else if (pointer.kind == Kind::Shared)
    *static_cast<Shared<SharedObject>*>(field) = Shared<SharedObject>(static_cast<SharedObject*>(object));
  else
    *static_cast<void**>(field) = cast;
}

std::string_view FunctionName(std::string_view pretty) {
  static constexpr std::string_view kNameless = "(anonymous namespace)";
  std::size_t depth = 0, begin = 0, end = 0;
  for (; end < pretty.size(); ++end) {
    if (pretty.substr(end).starts_with(kNameless)) end += kNameless.size();
    if (pretty[end] == '(') break;
    if (pretty[end] == '<') ++depth;
    if (pretty[end] == '>') --depth;
    if (!depth && std::strchr(" &*", pretty[end])) begin = end + 1;
  }
  return pretty.substr(begin, end - begin);
}

std::string CheckFields(const Type& type) {
  if (type.kind != Kind::Struct || !type.construct || type.read) return "";

  // Constructs over two fill patterns. A byte that keeps both is padding or has no initialiser.
  std::vector<std::uint8_t> a(type.size), b(type.size);
  void* place = ::operator new(type.size);
  for (auto [fill, copy] : {std::pair{0xAA, &a}, {0x55, &b}}) {
    std::memset(place, fill, type.size);
    type.construct(place);
    std::memcpy(copy->data(), place, type.size);
    type.destroy ? type.destroy(place) : static_cast<Object*>(place)->~Object();
  }
  ::operator delete(place);

  std::vector<const Field*> owner(type.size);
  static const Field head{"(object)", &TypeOf<int>(), 0};
  if (type.Is(TypeOf<Object>())) std::fill_n(owner.begin(), sizeof(Object), &head);
  if (type.Is(TypeOf<SharedObject>()))
    std::fill_n(owner.begin() + sizeof(Object), sizeof(std::int32_t), &head);
  for (const Type* part = &type; part; part = part->base) {
    for (const Interface& i : part->interfaces) std::fill_n(owner.begin() + i.offset, i.type->size, &head);
    for (auto list : {part->fields, part->locals, part->hidden}) {
      for (const Field& field : list) {
        if (field.type->kind == Kind::Struct && !field.type->described)
          return std::string(field.type->FullName()) + " is not described";
        std::fill_n(owner.begin() + field.offset, field.type->size, &field);
      }
    }
  }
  for (std::uint32_t i = 0; i < type.size; ++i) {
    const bool written = a[i] != 0xAA || b[i] != 0x55;
    const std::string where = std::string(type.FullName()) + " at byte " + std::to_string(i);
    if (written && !owner[i])
      return where + ": a member is missing from its list (HIDDEN takes what only C++ sees)";
    if (!written && owner[i] && owner[i]->kind != Kind::None && owner[i]->kind <= Kind::F64)
      return where + ": " + owner[i]->name + " has no initialiser";
  }
  return "";
}

DESCRIBE(Object) {}
DESCRIBE(SharedObject, Object) {}

}  // namespace platform
