// The byte form of everything that a battle leaves on record: view frames, stored battles, text reports. A
// record's field list is its layout, the base class first:
//   uint8_t, float: their bytes      other integers: a varint of the 32 or 64 bits, so -1 takes five bytes
//   Text, Array: a presence byte, a varint count, the contents      Shared<T>: a slot
// A slot is 0 for none, or 3, the tag of the exact class, and the record. Tags come from a TagTable. Damaged
// or hostile bytes throw std::runtime_error, and no partial record is returned. Main thread only.
#pragma once

#include <array>
#include <unordered_map>

#include "core/serialize.h"

namespace BattleNew {
class ProtoConvertData;
}

namespace BattleSystem {

// The limits of all who read records from outside.
constexpr std::size_t kMostRecordBytes = 16 << 20;  // once inflated
constexpr std::size_t kMostRecordSlots = 2 << 20;  // in one record, at all depths

// Compress and inflate one frame or report, as a zlib stream. Both return a view into `room`, which only
// grows.
std::string_view PackRecord(std::string_view bytes, std::string& room);
std::string_view UnpackRecord(std::string_view stream, std::string& room);

// Which byte stands for which class. Lookups throw for what has no entry.
class TagTable {
 public:
  struct Entry {
    std::uint8_t tag;
    const platform::Type* type;
  };
  using Classes = std::vector<const platform::Type*>;
  template <class... T>
  static Classes ClassesOf() {
    return {&platform::TypeOf<T>()...};
  }

  // The tags of `fixed` never change. The `open` classes have none until Adopt or NumberFrom gives them one.
  TagTable(std::vector<Entry> fixed, Classes open);
  // Takes the open classes' tags from the schema, by name. Throws, changing nothing, when one is a fixed tag.
  void Adopt(const BattleNew::ProtoConvertData& schema);
  void NumberFrom(std::uint8_t first);

  std::uint8_t TagOf(const platform::Type& type) const;
  const platform::Type& ClassOf(std::uint8_t tag) const;
  std::vector<Entry> Entries() const;  // by tag

 private:
  void Open(const std::vector<Entry>& entries);

  std::vector<Entry> fixed_;
  Classes open_;
  std::unordered_map<const platform::Type*, std::uint8_t> InstansMap;
  std::array<const platform::Type*, 256> createInstansMap{};
};

struct Record : platform::SharedObject, TolvekCore::ISerializeable {
  // The record's own bytes, without a slot around them. An array or record that is absent there keeps its
  // value; a text becomes absent.
  void Serialize(std::string& writer) const override;
  void Deserialize(platform::Reader& reader) override;

 protected:
  Record() = default;
  virtual const TagTable& Tags() const = 0;  // for the slots inside
};

void WriteSlot(std::string& writer, const TagTable& tags, const Record* record);
// Reads an outermost slot, which may also be 1 for none, or 2 and a record of class `expected` without a tag.
platform::Shared<Record> ReadSlot(platform::Reader& reader, const TagTable& tags,
                                  const platform::Type& expected);

template <auto Table>  // a function that gives the TagTable
struct SlotCodec {
  static void Serialize(std::string& writer, const Record* value) { WriteSlot(writer, Table(), value); }
  template <class T>
  static platform::Shared<T> Deserialize(platform::Reader& reader) {
    return platform::Shared<T>(static_cast<T*>(ReadSlot(reader, Table(), platform::TypeOf<T>()).Get()));
  }
};

// Reads a count of elements. Throws when it exceeds the bytes left, since each element takes at least one.
std::size_t ReadCount(platform::Reader& reader);

}  // namespace BattleSystem
