// Between the running program and the inspector's values: turns what a described member holds into a value,
// knows the members that are never shown, and writes edited values back. Main thread only.
#pragma once

#include <initializer_list>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "devtools/remote/inspector/snapshots.h"

namespace RemoteNetDebug {

class SerializerRegistry {  // of what is never read; classes go by their short names
 public:
  void Initialize();
  bool SkipMember(std::string_view ownerTypeName, std::string_view memberInfoName) const;
  void AddSkipForType(std::string_view typeName, std::initializer_list<std::string_view> properties);

 private:
  using Names = std::set<std::string, std::less<>>;
  Names m_skipProperties;
  std::map<std::string, Names, std::less<>> m_skipPropertiesPerType;
};

namespace SerializeTypeHelper {

bool SkipFeild(std::string_view ownerTypeName, std::string_view memberInfoName);

// None for a collection that is empty, or holds only such. The elements of one that mixes kinds become texts,
// as does one that lies too deep. A dictionary is a ScriptMap.
std::optional<SerializeValueBase> GetSerializeValue(const platform::Type& type, const void* value);
std::optional<SerializeValueBase> GetSerializeValue(const platform::Any& value);

// The object's members: fields, its own before its bases', then properties. One that throws is left out with
// two warnings; one that holds a secret is masked.
std::vector<SerializeType> ReadAllFields(platform::Object& owner, InspectorMode mode);
// Sets those that scripts could set and that are given a value of their very type; the rest is passed over
// without a word.
void WriteAllFields(platform::Object& realOwner, const AmbrelComponent& ambrelComponent);

}  // namespace SerializeTypeHelper
}  // namespace RemoteNetDebug
