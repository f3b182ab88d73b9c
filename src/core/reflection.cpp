#include "core/reflection.h"

#include <algorithm>
#include <functional>

#include "base/json.h"
#include "base/script_words.h"
#include "core/decimal.h"
#include "core/reflected_places.h"
#include "core/text.h"

using namespace reflected;
using platform::Method;
using platform::Property;
using platform::Variable;

namespace {

const Variable* FindVariable(const Type& type, std::string_view name) {  // of the class itself
  if (!type.script) return nullptr;
  const auto& all = type.script->variables;
  const auto found = std::ranges::find(all, name, &Variable::name);
  return found == all.end() ? nullptr : &*found;
}

// A function that takes its object as first parameter serves as a method too.
bool TakesObject(const Method& method, const Type& type) {
  if (method.self) return true;
  const platform::Parameter& first = method.signature->parameters[0];
  return first.reference && type.Is(*first.type->element);
}

// A method of objects or, if `isStatic`, of the class itself, which inherits none.
const Method* FindMethod(const Type& type, std::string_view name, bool isStatic) {
  for (const Type* part = &type; part; part = isStatic ? nullptr : part->base) {
    if (!part->script) continue;
    for (const Method& method : part->script->methods) {
      if (method.name != name || TakesObject(method, type) == isStatic) continue;
      if (method.overload) throw std::runtime_error("several methods are called " + std::string(name));
      return &method;
    }
  }
  return nullptr;
}

}  // namespace

namespace QirRefExtends {

Any GetPublicField(Object& obj, std::string_view fieldName) {
  const Place object = Place::Of(&obj);
  const Field* field = object.type->FindField(fieldName);
  return field ? object.Member(*field).Get() : Any();
}

Any GetPublicStaticField(Object& obj, std::string_view fieldName) {
  const Variable* variable = FindVariable(*Place::Of(&obj).type, fieldName);
  return variable ? Place::Of(*variable).Get() : Any();
}

bool SetPublicField(Object& obj, std::string_view fieldName, const Any& value) {
  const Place object = Place::Of(&obj);
  const Field* field = object.type->FindField(fieldName);
  if (field) Member{.field = field}.Set(object, value);
  return field;
}

bool SetPublicStaticField(Object& obj, std::string_view fieldName, const Any& value) {
  const Variable* variable = FindVariable(*Place::Of(&obj).type, fieldName);
  if (variable) Place::Of(*variable).Assign(value);
  return variable;
}

Any InvokePublicMethod(Object& obj, std::string_view MethodName, std::span<Any> parameters) {
  const Place object = Place::Of(&obj);
  const Method* method = FindMethod(*object.type, MethodName, false);
  if (!method) return {};
  if (method->self) return Call(*method, object, parameters);
  std::vector<Any> all{&obj};
  all.insert(all.end(), parameters.begin(), parameters.end());
  const Any result = Call(*method, object, all);
  std::copy(all.begin() + 1, all.end(), parameters.begin());
  return result;
}

Any InvokePublicStaticMethod(Object& obj, std::string_view MethodName, std::span<Any> parameters) {
  const Place object = Place::Of(&obj);
  const Method* method = FindMethod(*object.type, MethodName, true);
  return method ? Call(*method, object, parameters) : Any();
}

std::map<std::string_view, const Field*> GetAllSerializeFields(const Type& t) {
  std::map<std::string_view, const Field*> fields;
  for (const Field* field : Engine::Ambrel::ReflectHelper::GetSerializedFields(&t))
    fields.emplace(field->name, field);
  return fields;
}

std::map<std::string_view, const Property*> GetAllSerializeProperties(const Type& t) {
  std::map<std::string_view, const Property*> properties;
  VisitMembers(t, [&](std::string_view name, const Member& member) {
    if (member.property && !member.IsReadOnly()) properties.emplace(name, member.property);
    return false;
  });
  return properties;
}

const Field* GetSerializeField(const Type& t, std::string_view name) {
  const auto fields = GetAllSerializeFields(t);
  const auto found = fields.find(name);
  return found == fields.end() ? nullptr : found->second;
}

const Property* GetSerializePropertie(const Type& t, std::string_view name) {
  const auto properties = GetAllSerializeProperties(t);
  const auto found = properties.find(name);
  return found == properties.end() ? nullptr : found->second;
}

}  // namespace QirRefExtends

namespace Engine::Ambrel::ReflectHelper {

// ---- classes ----

const Type* GetType(std::string_view className) { return platform::TypeNamed(className); }

std::string GetClassName(const Type& type) { return platform::ScriptName(type); }

platform::Shared<platform::SharedObject> Instance(std::string_view className) {
  const Type* type = GetType(className);
  return type ? Create(*type) : nullptr;
}

std::vector<const Type*> GetAllSubTypes(const Type* type, bool includeSelf) {
  std::vector<const Type*> types;
  for (const Type* known = Type::First(); known; known = known->next)
    if (IsAssignableTo(known, type) && (includeSelf || known != type)) types.push_back(known);
  std::ranges::reverse(types);  // the newest comes first in the chain
  return types;
}

bool IsAssignableTo(const Type* type, const Type* baseType) {
  return type && baseType && type->Is(*baseType);
}

const Type& GetSubType(const Type& base, std::string_view className) {
  const Type* type = GetType(className);
  if (!IsAssignableTo(type, &base)) throw std::bad_cast();
  return *type;
}

std::vector<const Field*> GetSerializedFields(const Type* type) {
  std::vector<const Field*> fields;
  for (const Type* part = type; part; part = part->base)
    for (const Field& field : part->fields) fields.push_back(&field);
  return fields;
}

// ---- paths ----

namespace {

bool ParsePathName(std::string_view name, std::vector<PathSegment>& segments) {
  if (name.empty()) return false;
  const std::size_t open = name.rfind('[');
  if (!name.ends_with(']') || open == name.npos) {
    segments.push_back({.Name = std::string(name)});
    return true;
  }
  const auto index = TolvekCore::ParseNumber<std::int32_t>(name.substr(open + 1, name.size() - open - 2));
  if (!index) return false;
  segments.push_back({.Name = std::string(name.substr(0, open))});
  segments.push_back({.IsArray = true, .Index = *index});
  return true;
}

// Follows the path and calls use(place) with its end, if that exists. A change to the place reaches the
// object, unless a property computed the value.
void Follow(const Place& from, std::span<const PathSegment> path,
            const std::function<void(const Place&)>& use) {
  if (path.empty()) return use(from);
  const Place owner = from.Target();
  if (!owner) return;
  const PathSegment& segment = path.front();
  if (segment.IsArray) {
    const Place element = owner.Element(segment.Index);
    if (element) Follow(element, path.subspan(1), use);
    return;
  }
  const Member member = FindMember(*owner.type, segment.Name);
  if (member.field) {
    Follow(owner.Member(*member.field), path.subspan(1), use);
  } else if (member.property) {
    Any value = GetProperty(*member.property, owner);
    Follow({&platform::TypeOf<Any>(), &value}, path.subspan(1), use);
  }
}

// The type to which a segment leads from a value of `type`; null when there is none.
const Type* Next(const Type* type, const PathSegment& segment, Member& member) {
  if (!type) return nullptr;
  if (IsReference(*type)) type = type->element;
  if (segment.IsArray) return GetArrayOrListElementType(type);
  member = FindMember(*type, segment.Name);
  return member ? &member.MemberType() : nullptr;
}

}  // namespace

bool ParsePath(std::string_view path, bool ambrelSerializePath, std::vector<PathSegment>& segments) {
  segments.clear();
  const std::string plain =
      ambrelSerializePath ? TolvekCore::Replace(path, ".Array.data[", "[") : std::string(path);
  std::vector<std::string_view> names = TolvekCore::Split(plain, ".");
  if (names.size() > 1 && names.back().empty()) names.pop_back();
  return std::ranges::all_of(names, [&](std::string_view name) { return ParsePathName(name, segments); });
}

Any GetValueByPath(Object* obj, std::string_view path, bool ambrelSerializePath) {
  if (path.empty()) return obj;
  Any value;
  std::vector<PathSegment> segments;
  if (obj && ParsePath(path, ambrelSerializePath, segments))
    Follow(Place::Of(obj), segments, [&](const Place& place) { value = place.Get(); });
  return value;
}

bool SetValueByPath(Object* obj, std::string_view path, const Any& value, bool ambrelSerializePath) {
  std::vector<PathSegment> segments;
  if (!obj || !ParsePath(path, ambrelSerializePath, segments)) return false;
  const PathSegment last = segments.back();
  segments.pop_back();
  bool found = false;
  Follow(Place::Of(obj), segments, [&](const Place& place) {
    const Place owner = place.Target();
    if (!owner) return;
    if (last.IsArray) {
      const Place element = owner.Element(last.Index);
      if (element) element.Assign(value);
      found = bool(element);
    } else if (const Member member = FindMember(*owner.type, last.Name)) {
      if (!member.IsReadOnly()) member.Set(owner, value);
      found = true;
    }
  });
  return found;
}

const Type* GetTypeByPath(const Type* type, std::string_view path, bool ambrelSerializePath) {
  std::vector<PathSegment> segments;
  ParsePath(path, ambrelSerializePath, segments);
  if (segments.empty()) return nullptr;
  Member member;
  for (const PathSegment& segment : segments) type = Next(type, segment, member);
  return type && IsReference(*type) ? type->element : type;
}

const Field* GetFieldInfoByPath(const Type* type, std::string_view path) {
  std::vector<PathSegment> segments;
  if (!ParsePath(path, true, segments)) return nullptr;
  Member member;
  for (const PathSegment& segment : segments) type = Next(type, segment, member);
  return type ? member.field : nullptr;
}

// ---- kinds of types ----

bool IsList(const Type* type) { return type && type->kind == Kind::List; }
bool IsArrayOrList(const Type* type) { return type && type->items; }
const Type* GetArrayOrListElementType(const Type* type) {
  return IsArrayOrList(type) ? type->element : nullptr;
}

static bool IsDecimal(const Type* type) { return type == &platform::TypeOf<TolvekCore::Decimal>(); }

bool IsStruct(const Type* type) {
  return type && type->kind == Kind::Struct && type->described && !IsDecimal(type) &&
         !type->Is(platform::TypeOf<Object>());
}

bool IsNumeric(const Type* type) { return type && (type->IsNumber() || IsDecimal(type)); }

const platform::Constant* GetDefaultEnum(const Type* type) {
  if (!type || type->constants.empty()) return nullptr;
  return &*std::ranges::min_element(type->constants, {},
                                    [](const auto& c) { return std::uint64_t(c.value); });
}

Any GetDefaultValue(const Type* type) {
  if (!type) return {};
  if (type->kind >= Kind::String && type->kind <= Kind::Text) return "";
  const bool isValue = type->kind == Kind::Bool || type->IsNumber() || IsStruct(type);
  return isValue ? Any(*type, New(*type).get()) : Any();
}

// ---- objects ----

platform::Shared<platform::SharedObject> Create(const Type& type) {
  if (!type.Is(platform::TypeOf<platform::SharedObject>())) return {};
  return platform::Shared(static_cast<platform::SharedObject*>(type.Make()));
}

platform::Shared<platform::SharedObject> Clone(platform::SharedObject* src) {
  if (!src) return {};
  const Place from = Place::Of(src);
  const platform::Shared<platform::SharedObject> copy = Create(*from.type);
  if (!copy) return {};
  const Place to{from.type, copy.Get()};
  for (const Field* field : GetSerializedFields(from.type))
    if (field->type->copy) field->type->copy(to.Member(*field).address, from.Member(*field).address);
  return copy;
}

}  // namespace Engine::Ambrel::ReflectHelper

namespace Engine::Ambrel {

void PolymorphicHolder::Store(const platform::SharedObject* value) {
  typeString.clear();
  json.clear();
  if (!value) return;
  const Type& type = platform::TypeOf(*value);
  typeString = ReflectHelper::GetClassName(type);
  platform::WriteJson(json, type, value);
}

void PolymorphicHolder::Restore(const Type& base, platform::Shared<platform::SharedObject>& value) const {
  if (!ReflectHelper::GetType(typeString)) return;
  const Type& type = ReflectHelper::GetSubType(base, typeString);
  value = ReflectHelper::Create(type);
  platform::ReadJson(json, type, value.Get());
}

}  // namespace Engine::Ambrel
