#include "devtools/remote/inspector/serializer.h"

#include <fmt/format.h>

#include <algorithm>
#include <exception>

#include "base/log.h"
#include "base/methods.h"
#include "base/numbers.h"
#include "base/secrets.h"
#include "core/reflection.h"
#include "platform/canvas/input_field.h"
#include "platform/gpu/sprite.h"
#include "platform/scene/scene.h"

namespace RemoteNetDebug {

using namespace platform;
namespace Reflect = Engine::Ambrel::ReflectHelper;

void SerializerRegistry::Initialize() {
  m_skipProperties = {"name", "tag", "enabled"};  // the records of object and component carry these

  AddSkipForType("MeshCollider", {"mesh"});
  AddSkipForType("TextMesh", {"font"});
  AddSkipForType("Animation", {"clips"});
  AddSkipForType("Animator", {"states", "transitions"});
  AddSkipForType("AudioSource", {"clip"});
  AddSkipForType("Canvas", {"camera"});
  for (const char* group : {"GridLayoutGroup", "HorizontalLayoutGroup", "VerticalLayoutGroup"})
    AddSkipForType(group, {"padding"});
  for (const char* control : {"Button", "Dropdown", "Image", "InputField", "RawImage", "Scrollbar",
                              "ScrollRect", "Selectable", "Slider", "Label", "Toggle"}) {
    AddSkipForType(control, {"onClick",
                             "onValueChanged",
                             "onEndEdit",
                             "onSubmit",
                             "targetGraphic",
                             "graphic",
                             "captionText",
                             "captionImage",
                             "itemText",
                             "itemImage",
                             "textComponent",
                             "placeholder",
                             "fill",
                             "handle",
                             "content",
                             "viewport",
                             "horizontalScrollbar",
                             "verticalScrollbar",
                             "listTemplate",
                             "options",
                             "sprites",
                             "triggers",
                             "material",
                             "font",
                             "group"});
  }
}

bool SerializerRegistry::SkipMember(std::string_view ownerTypeName, std::string_view memberInfoName) const {
  const auto own = m_skipPropertiesPerType.find(ownerTypeName);
  return m_skipProperties.contains(memberInfoName) ||
         (own != m_skipPropertiesPerType.end() && own->second.contains(memberInfoName));
}

void SerializerRegistry::AddSkipForType(std::string_view typeName,
                                        std::initializer_list<std::string_view> properties) {
  for (const std::string_view name : properties) m_skipPropertiesPerType[std::string(typeName)].emplace(name);
}

namespace SerializeTypeHelper {
namespace {

using Value = SerializeValueBase;

// ---- single values ----

template <class T>
const T& At(const void* address) {
  return *static_cast<const T*>(address);
}

Value TextValue(std::string_view text) { return {PrimitiveValue{std::string(text)}}; }

template <class T>
Value Plain(const void* value) {
  return {PlainValue<T>{At<T>(value)}};
}

constexpr struct {
  const Type* type;
  Value (*convert)(const void*);
} kConverters[] = {
    {&TypeOf<Vec2>(), Plain<Vec2>},
    {&TypeOf<Vec3>(), Plain<Vec3>},
    {&TypeOf<Vec4>(), Plain<Vec4>},
    {&TypeOf<Color>(), Plain<Color>},
    {&TypeOf<Area>(), Plain<Area>},
    {&TypeOf<Quat>(), Plain<Quat>},
    {&TypeOf<bool>(), [](const void* on) { return Value{PrimitiveValue{At<bool>(on)}}; }},
    {&TypeOf<char16_t>(), [](const void* unit) { return Value{PrimitiveValue{At<char16_t>(unit)}}; }},
    {&TypeOf<std::string>(), [](const void* text) { return TextValue(At<std::string>(text)); }},
    {&TypeOf<std::string_view>(), [](const void* text) { return TextValue(At<std::string_view>(text)); }},
    {&TypeOf<Text>(), [](const void* text) { return At<Text>(text) ? TextValue(At<Text>(text)) : Value(); }}};

Value NumberValue(const Type& type, const void* value) {
  if (!type.constants.empty()) return {EnumValue{Reflect::GetClassName(type), Any(type, value).ToString()}};
  return VisitNumber(type, value, [](auto number) { return Value{PrimitiveValue{number}}; });
}

// "(4, 4, 0, 0)" for a struct of numbers, else the name of its class.
std::string StructText(const Type& type, const void* value) {
  std::vector<std::string> parts;
  for (const Field& field : type.fields)
    if (field.type->IsNumber()) parts.push_back(Any(*field.type, field.In(value)).ToString());
  const bool whole = !parts.empty() && parts.size() == type.fields.size() && !type.base;
  return whole ? fmt::format("({})", fmt::join(parts, ", ")) : Reflect::GetClassName(type);
}

std::string ObjectText(Object& object) {  // "Title (platform.Label)"
  const Type* type = FindType(object);
  const std::string kind = type ? Reflect::GetClassName(*type) : ReadableName(typeid(object));
  const auto* component = dynamic_cast<Component*>(&object);
  const Any name = Reflect::GetValueByPath(component ? component->object : &object, "name");
  return name.As<const std::string>() ? fmt::format("{} ({})", name.ToString(), kind) : kind;
}

Value MissingValue(const Type& type, const void* reference) {
  constexpr const char* kDestroyed = "Null TextureName";
  const bool wasSet = type.kind == Kind::Ref ? At<Ref<Object>>(reference).Id() != 0 : !!At<void*>(reference);
  if (wasSet && type.element == &TypeOf<Texture>()) return {TextureValue{kDestroyed}};
  if (wasSet && type.element == &TypeOf<Sprite>()) return {SpriteValue{kDestroyed}};
  return {};
}

// ---- collections ----

std::optional<Value> Convert(const Type& type, const void* value, int depth);

std::optional<Value> ConvertItem(const Type& list, const Items& items, int index, int depth) {
  return Convert(*list.element, static_cast<char*>(items.data) + std::size_t(index) * list.element->size,
                 depth + 1);
}

ValueTypeEnum MakeOneKind(std::vector<Value>& values) {
  const auto differs = [&](const Value& value) { return value.ValueType() != values[0].ValueType(); };
  if (std::ranges::any_of(values, differs))
    for (Value& value : values) value = TextValue(value.ToString());
  return values[0].ValueType();
}

template <class Sequence>
std::optional<Value> SerializeList(const Type& type, const void* value, int depth) {
  const Items items = type.items(const_cast<void*>(value));
  if (type.kind == Kind::Array && !items.data) return Value();
  if (depth >= Value::kDeepest) return TextValue(Reflect::GetClassName(type));
  Sequence list;
  for (int i = 0; i < items.size; ++i)
    if (auto item = ConvertItem(type, items, i, depth)) list.Add(std::move(*item));
  if (list.IsNull()) return {};
  list.ElementValueType = MakeOneKind(list.Values);
  return Value{std::move(list)};
}

std::optional<Value> SerializeDic(const Any& keys, const Any& values, int depth) {
  const Type &keyList = *keys.GetType(), &valueList = *values.GetType();
  const Items keyItems = keyList.items(const_cast<void*>(keys.Address()));
  const Items valueItems = valueList.items(const_cast<void*>(values.Address()));
  DictionaryValue map;
  for (int i = 0; i < std::min(keyItems.size, valueItems.size); ++i) {
    auto key = ConvertItem(keyList, keyItems, i, depth);
    if (!key) key = TextValue(Reflect::GetClassName(*keyList.element));
    if (auto item = ConvertItem(valueList, valueItems, i, depth)) map.Add(std::move(*key), std::move(*item));
  }
  if (map.IsNull()) return {};
  map.ElementKeyType = MakeOneKind(map.Keys);
  map.ElementValueType = MakeOneKind(map.Values);
  return Value{std::move(map)};
}

std::optional<Value> ConvertObject(Object& object, int depth) {
  if (const auto* texture = dynamic_cast<Texture*>(&object)) return Value{TextureValue{texture->name}};
  if (const auto* sprite = dynamic_cast<Sprite*>(&object)) return Value{SpriteValue{sprite->name}};
  if (depth < Value::kDeepest) {
    const Any keys = Reflect::GetValueByPath(&object, "Keys");
    const Any values = Reflect::GetValueByPath(&object, "Values");
    if (Reflect::IsList(keys.GetType()) && Reflect::IsList(values.GetType()))
      return SerializeDic(keys, values, depth);
  }
  return TextValue(ObjectText(object));
}

std::optional<Value> Convert(const Type& type, const void* value, int depth) {
  for (const auto& row : kConverters)
    if (row.type == &type) return row.convert(value);
  switch (type.kind) {
    case Kind::Array:
      return SerializeList<ArrayValue>(type, value, depth);
    case Kind::List:
      return SerializeList<ListValue>(type, value, depth);
    case Kind::Any: {
      const Any& any = At<Any>(value);
      return any ? Convert(*any.GetType(), any.Address(), depth) : Value();
    }
    case Kind::Pointer:
    case Kind::Ref:
    case Kind::Shared: {
      Object* object = GetObject(type, value);
      return object ? ConvertObject(*object, depth) : MissingValue(type, value);
    }
    default:
      if (type.IsNumber()) return NumberValue(type, value);
      return type.holds && !type.holds(value) ? Value() : TextValue(StructText(type, value));
  }
}

// ---- members ----

struct Member {
  std::string_view name;
  const Type* type;
  bool writable;
  const Field* field = nullptr;  // null for a property
  bool secret = false;
};

bool IsText(const Type& type) { return type.kind >= Kind::String && type.kind <= Kind::Text; }

std::vector<Member> ShownMembers(const Object& owner, InspectorMode mode) {
  const Type* const type = FindType(owner);
  const auto* component = dynamic_cast<const Component*>(&owner);
  const bool guarded = component && InputField::IsGuarded(*component);
  std::vector<Member> members;
  const auto add = [&](Member member) {
    member.secret = Secrets::IsSecret(member.name) || (guarded && IsText(*member.type));
    // A tool could send the mask back as the value, or lift the guard and then read the text.
    member.writable &= !member.secret && !guarded;
    if (!SkipFeild(type->Name(), member.name)) members.push_back(member);
  };
  for (const Type* part = type; part; part = part->base) {
    for (const auto& fields : {part->fields, part->locals})
      for (const Field& field : fields) add({field.name, field.type, !field.readOnly, &field});
    if (mode != InspectorMode::Debug) continue;
    for (const Field& field : part->hidden) add({field.name, field.type, false, &field});
  }
  for (const Type* part = type; part; part = part->base) {
    if (!part->script) continue;
    for (const Property& property : part->script->properties) {
      const Signature& getter = *property.get.signature;
      const bool isStatic = !property.get.self && getter.count == 0;
      if (isStatic) continue;
      // It hides the field of its base.
      std::erase_if(members, [&](const Member& field) { return field.name == property.name; });
      add({property.name, getter.result.type, property.set.run != nullptr});
    }
  }
  return members;
}

std::optional<Value> ReadMember(Object& owner, const Member& member) {
  if (member.secret) return TextValue(Secrets::kShown);
  if (member.field) return GetSerializeValue(*member.type, member.field->In(&owner));
  return GetSerializeValue(Reflect::GetValueByPath(&owner, member.name));
}

template <class F>
void Quietly(F step) {
  try {
    step();
  } catch (const std::exception&) {  // the next snapshot shows the tool what was kept
  }
}

bool Fits(const Any& value, const Type& member) {
  const Type* given = value.GetType();
  if (given == &TypeOf<std::string>()) return IsText(member);
  return given == &member ||
         (given && given->IsNumber() && given->kind == member.kind && member.constants.empty());
}

}  // namespace

bool SkipFeild(std::string_view ownerTypeName, std::string_view memberInfoName) {
  static const SerializerRegistry serializerRegistry = [] {
    SerializerRegistry registry;
    registry.Initialize();
    return registry;
  }();
  return serializerRegistry.SkipMember(ownerTypeName, memberInfoName);
}

std::optional<Value> GetSerializeValue(const Type& type, const void* value) {
  return Convert(type, value, 0);
}
std::optional<Value> GetSerializeValue(const Any& value) { return Convert(TypeOf<Any>(), &value, 0); }

std::vector<SerializeType> ReadAllFields(Object& owner, InspectorMode mode) {
  const Type* type = FindType(owner);
  const Ref<Object> living = &owner;  // a getter may destroy the object
  std::vector<SerializeType> entries;
  for (const Member& member : ShownMembers(owner, mode)) {
    try {
      auto value = ReadMember(*living, member);
      if (!value) continue;
      const Type& declared =
          member.type->element && !member.type->items ? *member.type->element : *member.type;
      entries.push_back(
          {Reflect::GetClassName(declared), std::string(member.name), member.writable, std::move(*value)});
    } catch (const std::exception& error) {
      LogWarning(fmt::format("{}    {}访问异常", type->Name(), member.name));
      LogWarning(error.what());
    }
  }
  return entries;
}

// Sets only the members that differ: a tool may send all of them back, and a property often sets the same
// value as a field, whose stale twin would undo an edit.
void WriteAllFields(Object& realOwner, const AmbrelComponent& ambrelComponent) {
  const std::vector<Member> members = ShownMembers(realOwner, InspectorMode::Normal);
  const Ref<Object> living = &realOwner;
  std::vector<std::pair<std::string_view, Any>> changes;
  for (const SerializeType& entry : ambrelComponent.SerializeValueList) {
    const auto member = std::ranges::find(members, entry.FileNameStr, &Member::name);
    if (member == members.end() || !member->writable) continue;
    if (entry.serializeValueType() == ValueTypeEnum::Error) continue;  // "Null Reference" is no value
    const Any value = entry.SerializeValue.GetValue();
    if (!Fits(value, *member->type)) continue;
    Quietly([&] {
      const auto now = ReadMember(*living, *member);
      if (now && now->ToString() != entry.SerializeValue.ToString())
        changes.emplace_back(member->name, value);
    });
  }
  for (const auto& [name, value] : changes)
    Quietly([&] { Reflect::SetValueByPath(living.Get(), name, value); });
}

}  // namespace SerializeTypeHelper
}  // namespace RemoteNetDebug
