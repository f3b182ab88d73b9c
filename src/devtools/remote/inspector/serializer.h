// Conversion between the running program and the inspector's values: reads the members of described objects,
// leaves out those that are never shown, and writes edited values back. Main thread only.
#pragma once

#include <initializer_list>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "devtools/remote/inspector/snapshots.h"

namespace RemoteNetDebug {

class SerializerRegistry {  // members that are never read, by short class name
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

// Returns nothing for a collection that is empty, or holds only empty ones. Elements of mixed kinds become
// strings, and so does a collection nested too deeply. A ScriptMap becomes a dictionary.
std::optional<SerializeValueBase> GetSerializeValue(const platform::Type& type, const void* value);
std::optional<SerializeValueBase> GetSerializeValue(const platform::Any& value);

// The object's members: fields, its own before its bases', then properties. One that throws is left out with
// two warnings; one that holds a secret is masked.
std::vector<SerializeType> ReadAllFields(platform::Object& owner, InspectorMode mode);
// Sets the members that scripts may set and whose new value has the right type; ignores the rest.
void WriteAllFields(platform::Object& realOwner, const AmbrelComponent& ambrelComponent);

}  // namespace SerializeTypeHelper
}  // namespace RemoteNetDebug
