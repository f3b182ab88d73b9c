#include "devtools/remote/inspector/snapshots.h"

#include <algorithm>
#include <iterator>

#include "base/codec.h"

namespace RemoteNetDebug {

using platform::TypeOf;

void AmbrelGameObject::AddChildList(std::vector<AmbrelGameObject> childs) {
  std::ranges::move(childs, std::back_inserter(childNodeList));
}

static void WriteUpdate(std::string& out, const void* record) {
  const auto& component = static_cast<const UpdateComponentProperties*>(record)->Component;
  WriteFields(out, TypeOf<UpdateComponentProperties>(), record);
  platform::Put(out, component.has_value());
  if (component) Write(out, TypeOf<AmbrelComponent>(), &*component);
}

static void ReadUpdate(platform::Reader& in, void* record) {
  auto& component = static_cast<UpdateComponentProperties*>(record)->Component;
  ReadFields(in, TypeOf<UpdateComponentProperties>(), record);
  component.reset();
  if (in.Get<std::uint8_t>()) Read(in, TypeOf<AmbrelComponent>(), &component.emplace());
}

DESCRIBE(AmbrelObject) { FIELDS(InstanceID, Name); }
DESCRIBE(AmbrelGameObject, AmbrelObject) {
  FIELDS(ActiveSelf, ActiveInHierarchy, ScaleInZero, Layer, Tag, childNodeList);
}
DESCRIBE(AmbrelScene, AmbrelObject) { FIELDS(gameObjectList); }
DESCRIBE(AmbrelSceneList) { FIELDS(ambrelSceneList); }
DESCRIBE(AmbrelComponent, AmbrelObject) {
  FIELDS(Enable, IsActiveAndEnabled, SerializeValueList);
  LOCALS(IsExpland);
}
DESCRIBE(AmbrelComponents) { FIELDS(UGameObject, GameObjectInstanceID, ambrelComponentList); }

DESCRIBE_ENUM(InspectorMode, Normal, Debug)
DESCRIBE(CSGetComponents) { FIELDS(InstanceID, Mode); }
DESCRIBE_ENUM(UpdateGameObjectProperties::OperateType, SetActive, SetLayer, SetTag)
DESCRIBE(UpdateGameObjectProperties) { FIELDS(InstanceID, Active, Layer, Tag, OperateGameObjectType); }
DESCRIBE(UpdateComponentProperties) {
  FIELDS(GameObjectInstanceID, ComponentInstanceID, ComponentName, Enable, ArrayIndex);
  HIDDEN(Component);
  d.type.write = WriteUpdate;
  d.type.read = ReadUpdate;
}

}  // namespace RemoteNetDebug
