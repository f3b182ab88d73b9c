#include "core/reflected_places.h"

#include <fmt/format.h>

#include "base/numbers.h"
#include "base/script_words.h"

namespace reflected {

// ---- values ----

void Destroyer::operator()(void* value) const {
  if (type->destroy) type->destroy(value);
  ::operator delete(value);
}

Value New(const Type& type) {
  if (!type.construct) throw std::logic_error("not described: " + ScriptName(type));
  void* memory = ::operator new(type.size);
  type.construct(memory);
  return Value(memory, {&type});
}

// ---- places ----

Place Place::Of(Object* object) {
  const Type* type = object ? platform::FindType(*object) : nullptr;
  return {type ? type : &platform::TypeOf<Object>(), object, nullptr, false,
          object ? object->Keeper() : nullptr};
}

Place Place::Of(const platform::Variable& variable) {
  return {variable.type, variable.address, nullptr, variable.readOnly};
}

Place Place::Element(int index) const {
  const platform::Items items = type->items ? type->items(address) : platform::Items();
  if (index < 0 || index >= items.size) return {};
  return {type->element, static_cast<char*>(items.data) + std::size_t(index) * type->element->size, field,
          readOnly, region};
}

Place Place::Target() const {
  if (type->kind == Kind::Any) {
    const Any& any = *static_cast<Any*>(address);
    return any ? Place{any.GetType(), const_cast<void*>(any.Address())}.Target() : Place();
  }
  return IsReference(*type) ? Of(platform::GetObject(*type, address)) : *this;
}

Value Place::Copy() const {
  if (readOnly || !IsAssignable(*type))
    throw std::invalid_argument(std::string(field ? field->name : "the value") + " can only be read");
  Value value = New(*type);
  type->copy(value.get(), address);
  return value;
}

void Place::Accept(const void* value) const {
  Field rules = field ? *field : Field{"the value"};
  rules.type = type;
  CheckAssignment(rules, value, region);
  type->copy(address, value);
}

Any Place::Get() const {
  if (type->kind == Kind::Shared) return *static_cast<platform::Shared<platform::SharedObject>*>(address);
  if (IsReference(*type)) return platform::GetObject(*type, address);
  if (type->kind == Kind::Any) return *static_cast<Any*>(address);
  if (type->kind == Kind::Text) return *static_cast<platform::Text*>(address);
  const bool absent = type->kind == Kind::Array && !type->items(address).data;
  return absent || !type->construct ? Any() : Any(*type, address);
}

void Place::Refuse(const std::string& given) const {
  const std::string name = field ? std::string(field->name) + ": " : "";
  throw std::runtime_error(name + InWords(*type) + " expected, got " + given);
}

void Place::Set(const Any& value) const {
  const Type* given = value.GetType();
  const bool isText = given && given->kind == Kind::String;
  if (IsReference(*type) && (!given || IsReference(*given))) {
    platform::SetObject(*type, address, value.As<Object>());
  } else if (type->kind == Kind::Any) {
    *static_cast<Any*>(address) = value;
  } else if (!given && type->copy) {
    type->copy(address, New(*type).get());
  } else if (given == type && type->copy) {
    type->copy(address, value.Address());
  } else if (isText && type->kind == Kind::View) {
    *static_cast<std::string_view*>(address) = value.Get<std::string_view>();
  } else if (isText && type->kind == Kind::Text) {
    *static_cast<platform::Text*>(address) = value.Get<std::string_view>();
  } else if (given && type->IsNumber() && given->IsNumber()) {
    platform::VisitNumber(*type, address, [&]<class T>(T& number) {
      const T changed = value.Get<T>();
      if (std::is_integral_v<T> && double(changed) != value.Get<double>()) Refuse(value.ToString());
      number = changed;
    });
  } else {
    Refuse(given ? InWords(*given) : "nothing");
  }
}

// ---- members ----

const Type& Member::MemberType() const {
  return field ? *field->type : property ? *property->get.signature->result.type : *variable->type;
}

bool Member::IsReadOnly() const {
  return property ? !property->set.run : variable ? variable->readOnly : field->readOnly;
}

void Member::Set(const Place& object, Any value) const {
  if (property) {
    Call(property->set, object, {&value, 1});
  } else if (variable) {
    Place::Of(*variable).Assign(value);
  } else {
    object.Member(*field).Assign(value);
    if (object.type->written) object.type->written(object.address);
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

// ---- methods ----

Any Call(const platform::Method& method, const Place& self, std::span<Any> parameters) {
  const platform::Signature& signature = *method.signature;
  if (int(parameters.size()) != signature.count)
    throw std::invalid_argument(fmt::format("{} takes {} arguments", method.name, signature.count));
  std::vector<Value> values;
  std::vector<void*> arguments;
  for (std::size_t i = 0; i < parameters.size(); ++i) {
    const platform::Parameter& parameter = signature.parameters[i];
    arguments.push_back(values.emplace_back(New(*parameter.type)).get());
    if (parameter.in) Place{parameter.type, arguments[i]}.Set(parameters[i]);
    if (parameter.reference && !*static_cast<void**>(arguments[i]))
      throw platform::NullReference(fmt::format("null reference: argument {} of {}", i + 1, method.name));
  }

  const Type& type = *signature.result.type;
  if (type.kind == Kind::Struct && !type.construct)
    throw std::logic_error("not described: " + ScriptName(type));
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
Any GetProperty(const platform::Property& property, const Place& object) {
  if (property.get.signature->count == 0) return Call(property.get, object);
  Any self = static_cast<Object*>(object.type->Cast(object.address, platform::TypeOf<Object>()));
  return Call(property.get, object, {&self, 1});
}

}  // namespace reflected
