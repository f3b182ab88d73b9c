// A schema describes the layout of records without their classes: each class's tag, base and types of fields.
// Schemas are assets, by which data_convert.h reads records. One that is damaged, nested too deeply or names
// a class as its own base throws std::runtime_error.
#pragma once

#include <array>
#include <memory>

#include "core/serialize.h"

namespace BattleSystem {
class TagTable;
}

namespace BattleNew {

class ProtoConvertData;

constexpr int kDeepest = 64;  // limit for chains of bases, nested nodes and nested values

enum class DefineDataType : std::uint8_t {
  Byte,
  Sbyte,
  Short,
  UShort,
  Int,
  UInt,
  Long,
  ULong,
  Float,
  Double,
  Boole,
  String,
  Array,
  Object
};

// A node: the type of one value. All that it points to belongs to its schema.
struct TypeDefineData {
  platform::Text className;
  DefineDataType DataType = DefineDataType::Byte;
  const TypeDefineData* Base = nullptr;
  const TypeDefineData* ArrayElement = nullptr;
  platform::Array<const TypeDefineData*> Elements;  // the fields that the class itself declares

  std::vector<const TypeDefineData*> GetTypeDepends() const;  // from the first base down to itself
  void Serialize(std::string& writer, const ProtoConvertData& collection, int depth = 0) const;
  void Deserialize(platform::Reader& reader, ProtoConvertData& collection, int depth = 0);
};

class ProtoConvertData : public TolvekCore::ISerializeable {
 public:
  // The tags and their nodes, in parallel; GetOrCreate adds to both.
  std::vector<std::uint8_t> types;
  std::vector<TypeDefineData*> defineDatas;
  std::array<TypeDefineData*, 256> typesMap{};

  static ProtoConvertData Of(const BattleSystem::TagTable& tags);  // from the field lists of its classes

  void Serialize(std::string& writer) const override;
  void Deserialize(platform::Reader& reader) override;  // when it throws, nothing has changed

  const TypeDefineData* GetTypeDefineDataByClassName(std::string_view className) const;  // the first, or null
  const TypeDefineData& GetReference(int index) const;
  int GetReferenceIndex(const TypeDefineData* node) const;  // -1 for one without a tag
  bool GetOrCreate(std::uint8_t typeId, TypeDefineData*& node);  // false when it was created
  TypeDefineData& AddInline();  // a node without a tag

 private:
  std::vector<std::unique_ptr<TypeDefineData>> nodes_;
  bool wasRead_ = false;  // without nodes, it writes the count 0 if it was read, else -1
};

}  // namespace BattleNew
