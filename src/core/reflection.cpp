#include "core/reflection.h"

#include <fmt/format.h>

#include <algorithm>
#include <functional>
#include <typeinfo>

#include "base/json.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "base/methods.h"
#include "base/numbers.h"
#include "base/script_forms.h"
#include "core/text.h"

using platform::Any;
using platform::Field;
using platform::Kind;
using platform::Method;
using platform::Object;
using platform::Property;
using platform::Type;
using platform::Variable;

namespace {

// ---- values ----

bool IsReference(const Type& type) {
  return type.kind == Kind::Pointer || type.kind == Kind::Ref || type.kind == Kind::Shared;
}

struct Destroyer {
  const Type* type;
  void operator()(void* value) const {
    if (type->destroy) type->destroy(value);
    ::operator delete(value);
  }
};
using Value = std::unique_ptr<void, Destroyer>;

Value New(const Type& type) {
  if (!type.construct) throw std::logic_error("not described: " + std::string(type.FullName()));
  void* memory = ::operator new(type.size);
  type.construct(memory);
  return Value(memory, {&type});
}

// Where a value lives.
struct Place {
  const Type* type = nullptr;
  void* address = nullptr;
  const Field* field = nullptr;  // that it is, or lies in
  bool readOnly = false;
  const platform::SharedObject* region = nullptr;  // the keeper of its object

  explicit operator bool() const { return address; }
  Place Member(const Field& member) const {
    return {member.type, member.In(address), &member, readOnly || member.readOnly, region};
  }

  // Changes a living place, under the rules that hold for scripts: wholly, or not at all. fill(place) makes
  // the new value out of a copy of the old one.
  template <class F>
  void Change(F fill) const {
    Field rules = field ? *field : Field{"the value"};
    rules.type = type;
    if (readOnly || !IsAssignable(*type))
      throw std::invalid_argument(std::string(rules.name) + " can only be read");
    const Value value = New(*type);
    type->copy(value.get(), address);
    fill(Place{type, value.get(), nullptr, false, region});
    CheckAssignment(rules, value.get(), region);
    type->copy(address, value.get());
  }
  void Assign(const Any& value) const {
    Change([&](const Place& fresh) { fresh.Set(value); });
  }

  Any Get() const {
    if (type->kind == Kind::Shared) return *static_cast<platform::Shared<platform::SharedObject>*>(address);
    if (IsReference(*type)) return platform::GetObject(*type, address);
    if (type->kind == Kind::Any) return *static_cast<Any*>(address);
    if (type->kind == Kind::Text) return *static_cast<platform::Text*>(address);
    const bool absent = type->kind == Kind::Array && !type->items(address).data;
    return absent || !type->construct ? Any() : Any(*type, address);
  }

  // Numbers and texts change their form; what doesn't fit throws. None makes it like new.
  void Set(const Any& value) const {
    const Type* given = value.GetType();
    if (IsReference(*type)) {
      if (given && !IsReference(*given)) throw std::bad_cast();
      platform::SetObject(*type, address, value.As<Object>());
    } else if (type->kind == Kind::Any) {
      *static_cast<Any*>(address) = value;
    } else if (!type->copy) {
      throw std::bad_cast();
    } else if (!given) {
      type->copy(address, New(*type).get());
    } else if (given == type) {
      type->copy(address, value.Address());
    } else if (type->kind == Kind::String) {
      *static_cast<std::string*>(address) = value.Get<std::string>();
    } else if (type->kind == Kind::View) {
      *static_cast<std::string_view*>(address) = value.Get<std::string_view>();
    } else if (type->kind == Kind::Text) {
      *static_cast<platform::Text*>(address) = value.Get<std::string_view>();
    } else if (type->IsNumber() && given->IsNumber()) {
      platform::VisitNumber(*type, address, [&]<class T>(T& number) {
        const T changed = value.Get<T>();
        if (std::is_integral_v<T> && double(changed) != value.Get<double>()) throw std::bad_cast();
        number = changed;
      });
    } else {
      throw std::bad_cast();
    }
  }

  // The object that is referred to, or the value itself.
  Place Target() const {
    if (type->kind == Kind::Any) {
      const Any& any = *static_cast<Any*>(address);
      return any ? Place{any.GetType(), const_cast<void*>(any.Address())}.Target() : Place();
    }
    return IsReference(*type) ? Of(platform::GetObject(*type, address)) : *this;
  }
  static Place Of(Object* object) {
    const Type* type = object ? platform::TypeOf(*object) : nullptr;
    return {type ? type : &platform::TypeOf<Object>(), object, nullptr, false,
            object ? object->Keeper() : nullptr};
  }
  static Place Of(const Variable& variable) {
    return {variable.type, variable.address, nullptr, variable.readOnly};
  }
};

Any Call(const Method& method, const Place& self, std::span<Any> parameters = {}) {
  const platform::Signature& signature = *method.signature;
  if (int(parameters.size()) != signature.count) {
    throw std::invalid_argument(fmt::format("{} takes {} arguments", method.name, signature.count));
  }
  std::vector<Value> values;
  std::vector<void*> arguments;
  for (std::size_t i = 0; i < parameters.size(); ++i) {
    const platform::Parameter& parameter = signature.parameters[i];
    arguments.push_back(values.emplace_back(New(*parameter.type)).get());
    if (parameter.in) Place{parameter.type, arguments[i]}.Set(parameters[i]);
    if (parameter.reference && !*static_cast<void**>(arguments[i])) {
      throw platform::NullReference(fmt::format("null reference: argument {} of {}", i + 1, method.name));
    }
  }

  const Type& type = *signature.result.type;
  if (type.kind == Kind::Struct && !type.construct)
    throw std::logic_error("not described: " + std::string(type.FullName()));
  std::unique_ptr<void, void (*)(void*)> memory(::operator new(type.size), ::operator delete);
  method.run(method, method.self ? self.type->Cast(self.address, *method.self) : nullptr, arguments.data(),
             memory.get());
  for (std::size_t i = 0; i < parameters.size(); ++i) {
    const platform::Parameter& parameter = signature.parameters[i];
    if (parameter.out) parameters[i] = Place{parameter.type, arguments[i]}.Get();
  }
  if (type.kind == Kind::None) return {};
  const Value result(memory.release(), {&type});
  return Place{&type, result.get()}.Get();
}

// A property's getter is a method, or a function that takes the object.
Any GetProperty(const Property& property, const Place& object) {
  if (property.get.signature->count == 0) return Call(property.get, object);
  Any self = static_cast<Object*>(object.type->Cast(object.address, platform::TypeOf<Object>()));
  return Call(property.get, object, {&self, 1});
}

// ---- members ----

// One of these, or none.
struct Member {
  const Field* field = nullptr;
  const Property* property = nullptr;
  const Variable* variable = nullptr;  // of the class

  explicit operator bool() const { return field || property || variable; }
  const Type& MemberType() const {
    return field ? *field->type : property ? *property->get.signature->result.type : *variable->type;
  }
  bool IsReadOnly() const {
    return property ? !property->set.run : variable ? variable->readOnly : field->readOnly;
  }
  void Set(const Place& object, Any value) const {
    if (property) {
      Call(property->set, object, {&value, 1});
    } else if (variable) {
      Place::Of(*variable).Assign(value);
    } else {
      object.Member(*field).Assign(value);
      if (object.type->written) object.type->written(object.address);
    }
  }
};

// Calls visit(name, member) for each, own class first, fields before properties, until it answers true.
template <class F>
void VisitMembers(const Type& type, const F& visit) {
  for (const Type* part = &type; part; part = part->base) {
    for (const auto& list : {part->fields, part->locals}) {
      for (const Field& field : list) {
        if (visit(field.name, Member{.field = &field})) return;
      }
    }
    if (!part->script) continue;
    for (const Property& property : part->script->properties) {
      if (visit(property.name, Member{.property = &property})) return;
    }
  }
}

Member FindMember(const Type& type, std::string_view name) {
  Member found;
  VisitMembers(type, [&](std::string_view known, const Member& member) {
    if (known == name) found = member;
    return known == name;
  });
  return found;
}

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

// Of an object, or of the class itself, which inherits none.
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
  for (const Field* field : Engine::Ambrel::ReflectHelper::GetSerializedFields(&t)) {
    fields.emplace(field->name, field);
  }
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

const Type* GetType(std::string_view className) {
  return Type::Find(TolvekCore::Replace(className, ".", "::"));
}

std::string GetClassName(const Type& type) { return TolvekCore::Replace(type.FullName(), "::", "."); }

platform::Shared<platform::SharedObject> Instance(std::string_view className) {
  const Type* type = GetType(className);
  return type ? Create(*type) : nullptr;
}

std::vector<const Type*> GetAllSubTypes(const Type* type, bool includeSelf) {
  std::vector<const Type*> types;
  for (const Type* known = Type::First(); known; known = known->next) {
    if (IsAssignableTo(known, type) && (includeSelf || known != type)) types.push_back(known);
  }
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
  for (const Type* part = type; part; part = part->base) {
    for (const Field& field : part->fields) fields.push_back(&field);
  }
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

Place ElementOf(const Place& list, int index) {
  const platform::Items items = list.type->items ? list.type->items(list.address) : platform::Items();
  if (index < 0 || index >= items.size) return {};
  const Type* element = list.type->element;
  return {element, static_cast<char*>(items.data) + std::size_t(index) * element->size, list.field,
          list.readOnly, list.region};
}

// Goes along the path and calls use(place) with what lies at its end; not when there is nothing. The place is
// a living one, but for what a property computed.
void Follow(const Place& from, std::span<const PathSegment> path,
            const std::function<void(const Place&)>& use) {
  if (path.empty()) return use(from);
  const Place owner = from.Target();
  if (!owner) return;
  const PathSegment& segment = path.front();
  if (segment.IsArray) {
    const Place element = ElementOf(owner, segment.Index);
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

// The type that is met when going on from a value of `type`; null when there is none.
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
  if (obj && ParsePath(path, ambrelSerializePath, segments)) {
    Follow(Place::Of(obj), segments, [&](const Place& place) { value = place.Get(); });
  }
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
      const Place element = ElementOf(owner, last.Index);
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

bool IsStruct(const Type* type) {
  return type && type->kind == Kind::Struct && type->described && !type->Is(platform::TypeOf<Object>());
}

bool IsNumeric(const Type* type) { return type && type->IsNumber(); }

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
  for (const Field* field : GetSerializedFields(from.type)) {
    if (field->type->copy) field->type->copy(to.Member(*field).address, from.Member(*field).address);
  }
  return copy;
}

namespace {

void LogFault(const std::string& message) { platform::WriteLog(platform::LogKind::Exception, message); }

// The member called so apart from "_" at its end, fields first; two of a kind throw.
Member FindForMap(const Type& type, std::string_view name) {
  std::vector<Member> fields, properties;
  const auto add = [&](std::string_view known, const Member& member) {
    if (known.substr(0, known.find_last_not_of('_') + 1) == name) {
      (member.property ? properties : fields).push_back(member);
    }
    return false;
  };
  VisitMembers(type, add);
  for (const Type* part = &type; part; part = part->base) {
    if (!part->script) continue;
    for (const Variable& variable : part->script->variables) add(variable.name, {.variable = &variable});
  }
  const std::vector<Member>& found = fields.empty() ? properties : fields;
  if (found.size() > 1) throw std::invalid_argument("two members are called " + std::string(name));
  return found.empty() ? Member() : found[0];
}

void FillNumber(const Place& place, const platform::JsonTree& data) {
  std::string text = data.is_string() ? data.get<std::string>() : data.dump();
  const auto number = TolvekCore::ParseNumber<double>(text);
  if (place.type->FindConstant(text)) {
    text = '"' + text + '"';
  } else if (place.type->kind == Kind::Bool) {
    if (number) text = *number != 0 ? "true" : "false";
  } else if (text == "true" || text == "false") {
    text = text == "true" ? "1" : "0";
  } else if (number && place.type->kind < Kind::F32 && text.find_first_of(".eE") != text.npos) {
    text = fmt::format("{:.0f}", *number);
  }
  platform::ReadJson(text, *place.type, place.address);
}

void FillMembers(const Place& record, const platform::JsonTree& data);
void FillList(const Place& list, const platform::JsonTree& data);
void FillMap(const Place& map, const platform::JsonTree& data);

void Fill(const Place& place, const platform::JsonTree& data) {
  const Type& type = *place.type;
  if (type.kind == Kind::Bool || type.IsNumber()) {
    FillNumber(place, data);
  } else if (type.kind == Kind::String || type.kind == Kind::Text) {
    place.Set(data.is_null() ? Any() : Any(data.get<std::string>()));
  } else if (type.map) {
    FillMap(place, data);
  } else if (type.items) {
    FillList(place, data);
  } else if (IsStruct(&type)) {
    FillMembers(place, data);
  } else if (type.kind == Kind::Shared) {
    const platform::Shared<platform::SharedObject> object = Create(*type.element);
    FillMembers(Place::Of(object.Get()), data);
    platform::SetObject(type, place.address, object.Get());
  } else {
    LogFault("Unsupported data type: " + std::string(type.Name()));
  }
}

void FillList(const Place& list, const platform::JsonTree& data) {  // from a map, with "0", "1", ... as names
  std::vector<const platform::JsonTree*> elements;
  for (std::size_t i = 0; i < data.size(); ++i) {
    const std::string index = std::to_string(i);
    if (data.contains(index)) {
      elements.push_back(&data[index]);
    } else {
      LogFault("Failed to fill List, because the data can not find the " + index + " index");
    }
  }
  list.type->resize(list.address, int(elements.size()), nullptr);
  for (std::size_t i = 0; i < elements.size(); ++i) Fill(ElementOf(list, int(i)), *elements[i]);
}

void FillMap(const Place& map, const platform::JsonTree& data) {
  const platform::MapForm& form = *map.type->map;
  if (form.key->kind > Kind::Text && !IsStruct(form.key)) LogFault("The map key type must be a value type.");
  form.clear(map.address);
  for (const auto& [name, value] : data.items()) {
    const Value key = New(*form.key);
    Fill({form.key, key.get()}, name);
    Fill({form.value, form.entry(map.address, key.get())}, value);
  }
}

void FillMembers(const Place& record, const platform::JsonTree& data) {
  for (const auto& [name, value] : data.items()) {
    const Member member = FindForMap(*record.type, name);
    if (!member) continue;
    if (member.IsReadOnly()) throw std::invalid_argument(name + " can only be read");
    if (member.field) {
      const Place place = record.Member(*member.field);
      place.type->map ? Fill(place, value) : place.Change([&](const Place& fresh) { Fill(fresh, value); });
    } else {
      const Type& type = member.MemberType();
      const Value filled = New(type);
      Fill({&type, filled.get()}, value);
      member.Set(record, Place{&type, filled.get()}.Get());
    }
  }
}

}  // namespace

bool CreateByMap(Object* obj, const nlohmann::ordered_json& datas) {
  if (!obj || datas.is_null()) return false;
  if (!datas.is_object()) {
    LogFault("Field value type does not match Map<string, object>.");
    return false;
  }
  FillMembers(Place::Of(obj), datas);
  return true;
}

}  // namespace Engine::Ambrel::ReflectHelper

namespace Engine::Ambrel {

void PolymorphicHolder::Store(const platform::SharedObject* value) {
  typeString.clear();
  json.clear();
  if (!value) return;
  const Type* type = platform::TypeOf(*value);
  if (!type) throw std::logic_error("not described: " + platform::ReadableName(typeid(*value)));
  typeString = ReflectHelper::GetClassName(*type);
  platform::WriteJson(json, *type, value);
}

void PolymorphicHolder::Restore(const Type& base, platform::Shared<platform::SharedObject>& value) const {
  if (!ReflectHelper::GetType(typeString)) return;
  const Type& type = ReflectHelper::GetSubType(base, typeString);
  value = ReflectHelper::Create(type);
  platform::ReadJson(json, type, value.Get());
}

}  // namespace Engine::Ambrel
