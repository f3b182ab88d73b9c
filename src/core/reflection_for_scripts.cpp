// reflection.h as scripts see it. They name classes, "Engine.Bundle.AssetBundleLoader", and members by
// strings, and give a tree of names and values as JSON text.
#include "base/json_tree.h"
#include "base/methods.h"
#include "core/reflection.h"

using platform::Any;
using platform::Field;
using platform::Text;
using platform::Type;
using Names = std::vector<std::string>;
using Name = std::string_view;

namespace {

using Engine::Ambrel::ReflectHelper::GetClassName;
using Engine::Ambrel::ReflectHelper::GetType;

// Also finds types that are not described, such as numbers and lists, when a field has them.
const Type* FindAny(Name name) {
  // Described classes are found first. Otherwise the fields of all listed types are searched one
  // by one, which is slow, and a list type that no field has gives null.
  if (const Type* described = GetType(name)) return described;
  for (const Type* type = Type::First(); type; type = type->next) {
    for (const auto& list : {type->fields, type->locals}) {
      for (const Field& field : list)
        if (!field.type->described && GetClassName(*field.type) == name) return field.type;
    }
  }
  return nullptr;
}

// For functions that take a reference to a type. Those that accept null get the result of GetType
// directly, so an unknown name gives them an empty answer instead of an exception.
const Type& Need(Name name) {
  const Type* type = GetType(name);
  if (!type) throw std::invalid_argument("no such class: " + std::string(name));
  return *type;
}

// Null becomes an absent text, not an empty one, so scripts can tell that nothing was found.
Text NameOf(const Type* type) { return type ? Text(GetClassName(*type)) : Text(); }
// Serves fields and properties, which have a `name`. For a Type the overload above is chosen,
// since a plain function goes before a template that fits equally well.
template <class Member>
Text NameOf(const Member* member) {
  return member ? Text(member->name) : Text();
}

// Scripts get only the names, in alphabetical order because the map is sorted by them.
template <class Map>
Names KeysOf(const Map& map) {
  Names names;
  for (const auto& entry : map) names.emplace_back(entry.first);
  return names;
}
template <class T>
Names NamesOf(const std::vector<const T*>& all) {
  Names names;
  // The view points into a temporary Text, which lives until the end of this statement; by then
  // the name has been copied.
  for (const T* one : all) names.emplace_back(NameOf(one).View());
  return names;
}

// Turns a question about a type into a function that takes the type's name. `ask` must accept
// null, which it gets for an unknown name.
template <auto ask>
auto OfClass(Name type) {
  return ask(FindAny(type));
}

}  // namespace

namespace QirRefExtends {
namespace {

// Registers two forms under one name, without and with arguments. The empty list is passed
// explicitly because a function pointer knows no default arguments. In the second form
// `parameters` is a copy, so what the method changes in it ends with the call and only the result
// goes back.
template <Any (*invoke)(Object&, Name, std::span<Any>)>
void AddInvoke(platform::Describer<void> d, const char* name) {
  METHOD(name, [](Object& obj, Name method) { return invoke(obj, method, {}); });
  METHOD(name, [](Object& obj, Name method, std::vector<Any> parameters) {
    return invoke(obj, method, parameters);
  });
}

}  // namespace

DESCRIBE_NAMESPACE(QirRefExtends) {
  FUNCTIONS(GetPublicField, GetNonPublicField, GetPublicStaticField, GetNonPublicStaticField, SetPublicField,
            SetNonPublicField, SetPublicStaticField, SetNonPublicStaticField);
  // Both names of each pair lead to the same function, as the non-public ones are references to
  // the public ones.
  AddInvoke<InvokePublicMethod>(d, "InvokePublicMethod");
  AddInvoke<InvokeNonPublicMethod>(d, "InvokeNonPublicMethod");
  AddInvoke<InvokePublicStaticMethod>(d, "InvokePublicStaticMethod");
  AddInvoke<InvokeNonPublicStaticMethod>(d, "InvokeNonPublicStaticMethod");
  // These four answer with names in place of pointers, and throw for an unknown class because Need
  // looks it up.
  METHOD("GetAllSerializeFields", [](Name t) { return KeysOf(GetAllSerializeFields(Need(t))); });
  METHOD("GetAllSerializeProperties", [](Name t) { return KeysOf(GetAllSerializeProperties(Need(t))); });
  METHOD("GetSerializeField", [](Name t, Name name) { return NameOf(GetSerializeField(Need(t), name)); });
  METHOD("GetSerializePropertie",
         [](Name t, Name name) { return NameOf(GetSerializePropertie(Need(t), name)); });
  EXTENDS(Object);
}

}  // namespace QirRefExtends

namespace Engine::Ambrel::ReflectHelper {

DESCRIBE_NAMESPACE(Engine::Ambrel::ReflectHelper) {
  FUNCTIONS(Instance, Clone, GetValueByPath, SetValueByPath);
  // Gives the name back when the class is described and an absent text otherwise, so scripts can
  // use it to test for a class.
  METHOD("GetType", [](Name className) { return NameOf(GetType(className)); });
  METHOD("Create", [](Name type) { return Create(Need(type)); });
  // An absent text returns false before anything is parsed.
  METHOD("CreateByMap", [](Object* obj, const Text& datas) {
    return datas && CreateByMap(obj, platform::ParseJsonTree(datas));
  });
  // An unknown class gives an empty list here, not an exception.
  METHOD("GetAllSubTypes",
         [](Name type, bool includeSelf) { return NamesOf(GetAllSubTypes(GetType(type), includeSelf)); });
  METHOD("IsAssignableTo",
         [](Name type, Name baseType) { return IsAssignableTo(GetType(type), GetType(baseType)); });
  METHOD("GetSerializedFields", [](Name type) { return NamesOf(GetSerializedFields(GetType(type))); });
  METHOD("GetTypeByPath", [](Name type, Name path, bool ambrelSerializePath) {
    return NameOf(GetTypeByPath(GetType(type), path, ambrelSerializePath));
  });
  METHOD("GetFieldInfoByPath",
         [](Name type, Name path) { return NameOf(GetFieldInfoByPath(GetType(type), path)); });
  // Uses FindAny because lists are usually not described themselves and GetType would miss them.
  METHOD("GetArrayOrListElementType",
         [](Name type) { return NameOf(GetArrayOrListElementType(FindAny(type))); });
  // Gives the member's value, not its name, and an empty Any when there is none.
  METHOD("GetDefaultEnum", [](Name type) {
    const platform::Constant* first = GetDefaultEnum(GetType(type));
    return first ? Any(first->value) : Any();
  });
  // These go through FindAny, so they also answer for numbers and lists that occur as the type of
  // some field.
  METHOD("GetDefaultValue", &OfClass<GetDefaultValue>);
  METHOD("IsList", &OfClass<IsList>);
  METHOD("IsArrayOrList", &OfClass<IsArrayOrList>);
  METHOD("IsStruct", &OfClass<IsStruct>);
  METHOD("IsNumeric", &OfClass<IsNumeric>);
}

}  // namespace Engine::Ambrel::ReflectHelper
