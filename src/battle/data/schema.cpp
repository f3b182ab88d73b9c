#include "battle/data/schema.h"

#include <algorithm>

#include "battle/data/record.h"

namespace BattleNew {
namespace {

using platform::Kind, platform::Reader, platform::Type;
using namespace TolvekCore::IO::SerializeUtils;

constexpr std::int32_t kInline = -1;  // in the place of an index: the node itself follows

[[noreturn]] void Refuse(const std::string& why) { throw std::runtime_error("damaged schema: " + why); }

void WriteReference(std::string& writer, const ProtoConvertData& schema, const TypeDefineData& node,
                    int depth) {
  const std::int32_t index = schema.GetReferenceIndex(&node);
  WriteVariable(writer, index);
  if (index == kInline) node.Serialize(writer, schema, depth + 1);
}

const TypeDefineData* ReadReference(Reader& reader, ProtoConvertData& schema, int depth) {
  const std::int32_t index = ReadVariableInt32(reader);
  if (index >= 0) return &schema.GetReference(index);
  TypeDefineData& node = schema.AddInline();
  node.Deserialize(reader, schema, depth + 1);
  return &node;
}

DefineDataType DataTypeOf(const Type& type) {
  using enum DefineDataType;
  constexpr std::pair<Kind, DefineDataType> kForms[] = {
      {Kind::U8, Byte},   {Kind::I16, Short},   {Kind::I32, Int},    {Kind::I64, Long},
      {Kind::F32, Float}, {Kind::Text, String}, {Kind::Array, Array}};
  for (const auto& [kind, form] : kForms)
    if (kind == type.kind) return form;
  throw std::logic_error("records can't hold " + std::string(type.FullName()));
}

const TypeDefineData* FieldNode(ProtoConvertData& schema, const BattleSystem::TagTable& tags,
                                const Type& type) {
  if (type.kind == Kind::Shared) return schema.typesMap[tags.TagOf(*type.element)];
  TypeDefineData& node = schema.AddInline();
  node.DataType = DataTypeOf(type);
  if (type.kind == Kind::Array) node.ArrayElement = FieldNode(schema, tags, *type.element);
  return &node;
}

}  // namespace

std::vector<const TypeDefineData*> TypeDefineData::GetTypeDepends() const {
  std::vector<const TypeDefineData*> chain;
  for (const TypeDefineData* node = this; node; node = node->Base) {
    if (chain.size() == kDeepest) Refuse("the bases of a class have no end");
    chain.push_back(node);
  }
  std::ranges::reverse(chain);
  return chain;
}

void TypeDefineData::Serialize(std::string& writer, const ProtoConvertData& collection, int depth) const {
  if (depth > kDeepest) Refuse("nodes nested too deeply");
  WriteNullableString(writer, className);
  writer += char(DataType);
  for (const TypeDefineData* node : {Base, ArrayElement}) {
    writer += char(node != nullptr);
    if (node) WriteReference(writer, collection, *node, depth);
  }
  writer += char(bool(Elements));
  if (!Elements) return;
  WriteVariable(writer, Elements.size());
  for (const TypeDefineData* node : Elements) WriteReference(writer, collection, *node, depth);
}

void TypeDefineData::Deserialize(Reader& reader, ProtoConvertData& collection, int depth) {
  if (depth > kDeepest) Refuse("nodes nested too deeply");
  className = ReadNullableString(reader);
  DataType = reader.Get<DefineDataType>();
  for (const TypeDefineData** node : {&Base, &ArrayElement})
    if (reader.Get<std::uint8_t>()) *node = ReadReference(reader, collection, depth);
  if (!reader.Get<std::uint8_t>()) return;
  std::vector<const TypeDefineData*> fields;  // grows as fields are read, so a false count costs no memory
  for (std::size_t left = BattleSystem::ReadCount(reader); left; --left)
    fields.push_back(ReadReference(reader, collection, depth));
  std::ranges::copy(fields, Elements.Resize(int(fields.size())));
}

ProtoConvertData ProtoConvertData::Of(const BattleSystem::TagTable& tags) {
  ProtoConvertData schema;
  TypeDefineData* node = nullptr;
  for (const auto& entry : tags.Entries()) schema.GetOrCreate(entry.tag, node);
  for (const auto [tag, type] : tags.Entries()) {
    node = schema.typesMap[tag];
    node->className = type->Name();
    node->DataType = DefineDataType::Object;
    if (type->base && type->base != &platform::TypeOf<BattleSystem::Record>())
      node->Base = schema.typesMap[tags.TagOf(*type->base)];
    const TypeDefineData** element = node->Elements.Resize(int(type->fields.size()));
    for (const platform::Field& field : type->fields) *element++ = FieldNode(schema, tags, *field.type);
  }
  return schema;
}

void ProtoConvertData::Serialize(std::string& writer) const {
  WriteVariable(writer, types.empty() && !wasRead_ ? -1 : std::int32_t(types.size()));
  writer.append(types.begin(), types.end());
  for (const TypeDefineData* node : defineDatas) node->Serialize(writer, *this);
}

void ProtoConvertData::Deserialize(Reader& reader) {
  ProtoConvertData read;
  read.wasRead_ = true;
  TypeDefineData* node = nullptr;
  for (std::int32_t left = ReadVariableInt32(reader); left > 0; --left) {
    const auto typeId = reader.Get<std::uint8_t>();
    if (read.GetOrCreate(typeId, node)) Refuse("two classes have the tag " + std::to_string(typeId));
  }
  for (TypeDefineData* top : read.defineDatas) top->Deserialize(reader, read);
  for (const auto& any : read.nodes_) any->GetTypeDepends();  // finds cycles
  *this = std::move(read);
}

const TypeDefineData* ProtoConvertData::GetTypeDefineDataByClassName(std::string_view className) const {
  const auto found =
      std::ranges::find_if(defineDatas, [&](auto* node) { return node->className == className; });
  return found == defineDatas.end() ? nullptr : *found;
}

const TypeDefineData& ProtoConvertData::GetReference(int index) const {
  if (std::size_t(index) >= defineDatas.size()) Refuse("there is no node " + std::to_string(index));
  return *defineDatas[std::size_t(index)];
}

int ProtoConvertData::GetReferenceIndex(const TypeDefineData* node) const {
  const auto found = std::ranges::find(defineDatas, node);
  return found == defineDatas.end() ? kInline : int(found - defineDatas.begin());
}

bool ProtoConvertData::GetOrCreate(std::uint8_t typeId, TypeDefineData*& node) {
  if ((node = typesMap[typeId])) return true;
  node = typesMap[typeId] = defineDatas.emplace_back(&AddInline());
  types.push_back(typeId);
  return false;
}

TypeDefineData& ProtoConvertData::AddInline() {
  return *nodes_.emplace_back(std::make_unique<TypeDefineData>());
}

DESCRIBE_ENUM(DefineDataType, Byte, Sbyte, Short, UShort, Int, UInt, Long, ULong, Float, Double, Boole,
              String, Array, Object)

}  // namespace BattleNew
