// Classes, members and values reached by name: for developer windows and tools. What a class does not
// describe (base/type.h) stays unseen. Descriptions don't tell public members from others, so the functions
// named for either kind find both.
#pragma once

#include <map>
#include <nlohmann/json_fwd.hpp>
#include <vector>

#include "base/any.h"

namespace platform {
struct Property;
}

// Fields and methods of an object by name. A missing one gives an empty Any or false; a value or argument of
// the wrong kind throws.
namespace QirRefExtends {

using platform::Any;
using platform::Object;

Any GetPublicField(Object& obj, std::string_view fieldName);
Any GetPublicStaticField(Object& obj, std::string_view fieldName);
bool SetPublicField(Object& obj, std::string_view fieldName, const Any& value);
bool SetPublicStaticField(Object& obj, std::string_view fieldName, const Any& value);
// What the method changes in its arguments stands in `parameters` afterwards. Overloaded names throw.
Any InvokePublicMethod(Object& obj, std::string_view MethodName, std::span<Any> parameters = {});
Any InvokePublicStaticMethod(Object& obj, std::string_view MethodName, std::span<Any> parameters = {});

inline constexpr auto& GetNonPublicField = GetPublicField;
inline constexpr auto& GetNonPublicStaticField = GetPublicStaticField;
inline constexpr auto& SetNonPublicField = SetPublicField;
inline constexpr auto& SetNonPublicStaticField = SetPublicStaticField;
inline constexpr auto& InvokeNonPublicMethod = InvokePublicMethod;
inline constexpr auto& InvokeNonPublicStaticMethod = InvokePublicStaticMethod;

// Stored fields, and properties that can be set, with those of the base classes; the nearest of a name wins.
std::map<std::string_view, const platform::Field*> GetAllSerializeFields(const platform::Type& t);
std::map<std::string_view, const platform::Property*> GetAllSerializeProperties(const platform::Type& t);
const platform::Field* GetSerializeField(const platform::Type& t, std::string_view name);
const platform::Property* GetSerializePropertie(const platform::Type& t, std::string_view name);

}  // namespace QirRefExtends

namespace Engine::Ambrel {

// Types may be null: the result is then null, false or empty.
namespace ReflectHelper {

using platform::Any;
using platform::Object;
using platform::Type;

const Type* GetType(std::string_view className);  // "Engine.Bundle.AssetBundleLoader"
std::string GetClassName(const Type& type);  // "Engine.Bundle.AssetBundleLoader"
platform::Shared<platform::SharedObject> Instance(std::string_view className);
// The described classes derived from `type` or implementing it, in the order in which they were described.
std::vector<const Type*> GetAllSubTypes(const Type* type, bool includeSelf = false);
bool IsAssignableTo(const Type* type, const Type* baseType);
template <class Base>
bool IsAssignableTo(const Type* type) {
  return IsAssignableTo(type, &platform::TypeOf<Base>());
}
std::vector<const platform::Field*> GetSerializedFields(const Type* type);  // the class's own first

// A path names members, separated by dots, and elements: "items[3].name". With `ambrelSerializePath` it is in
// the form of stored scenes: "items.Array.data[3].name".
struct PathSegment {
  std::string Name;
  bool IsArray = false;
  int Index = -1;
};
bool ParsePath(std::string_view path, bool ambrelSerializePath, std::vector<PathSegment>& segments);

Any GetValueByPath(Object* obj, std::string_view path, bool ambrelSerializePath = false);
bool SetValueByPath(Object* obj, std::string_view path, const Any& value, bool ambrelSerializePath = false);
const Type* GetTypeByPath(const Type* type, std::string_view path, bool ambrelSerializePath = false);
const platform::Field* GetFieldInfoByPath(const Type* type, std::string_view path);  // in stored scenes' form

bool IsList(const Type* type);
bool IsArrayOrList(const Type* type);
const Type* GetArrayOrListElementType(const Type* type);
bool IsStruct(const Type* type);
bool IsNumeric(const Type* type);  // enumerations too
const platform::Constant* GetDefaultEnum(const Type* type);  // the member of the smallest value, as unsigned
Any GetDefaultValue(const Type* type);  // "", 0, a new struct; empty for objects and lists

// Null unless `type` is a class of shared objects.
platform::Shared<platform::SharedObject> Create(const Type& type);
template <class T>
platform::Shared<T> Create() {
  return platform::Make<T>();
}
// A new object of the same class with the same stored fields.
platform::Shared<platform::SharedObject> Clone(platform::SharedObject* src);

// Sets the members named in a JSON object; "_" at the end of a member's own name doesn't count. Returns false
// when `datas` is no object.
bool CreateByMap(Object* obj, const nlohmann::ordered_json& datas);

// The class of that name, from stored data. Throws std::bad_cast unless it is `base` or derived from it.
const Type& GetSubType(const Type& base, std::string_view className);

}  // namespace ReflectHelper

// Stores an object of any class derived from T as the name of its class and its JSON text. Whoever stores the
// holder calls OnBeforeSerialize and OnAfterDeserialize.
struct PolymorphicHolder {
  std::string typeString, json;  // stored

 protected:
  void Store(const platform::SharedObject* value);
  // An unknown class leaves `value` as it is, one not derived from `base` throws std::bad_cast.
  void Restore(const platform::Type& base, platform::Shared<platform::SharedObject>& value) const;
};
template <class T>
struct PolymorphicTypeObject : PolymorphicHolder {
  platform::Shared<T> Value;

  void OnBeforeSerialize() { Store(Value.Get()); }
  void OnAfterDeserialize() {
    platform::Shared<platform::SharedObject> value = Value;
    Restore(platform::TypeOf<T>(), value);
    Value = platform::Shared<T>(static_cast<T*>(value.Get()));
  }
  operator T*() const { return Value.Get(); }
};

}  // namespace Engine::Ambrel
