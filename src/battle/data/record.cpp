#include "battle/data/record.h"

#include <fmt/format.h>

#include "base/deflate.h"
#include "battle/data/schema.h"

namespace BattleSystem {
namespace {

using platform::Field, platform::Kind, platform::Reader, platform::Shared, platform::Type;

constexpr char kAbsent = 0, kUntagged = 2, kTagged = 3;  // the first byte of a slot

const Type& ExactClass(const Record& record) {
  if (const Type* type = platform::FindType(record)) return *type;
  throw std::runtime_error(platform::ReadableName(typeid(record)) + " has no tag");
}

[[noreturn]] void NoForm(const Type& type) {
  throw std::logic_error("records can't hold " + std::string(type.FullName()));
}

template <class T>
T& As(const void* value) {
  return *static_cast<T*>(const_cast<void*>(value));
}

class RecordWriter {
 public:
  RecordWriter(std::string& out, const TagTable& tags) : out_(out), tags_(tags) {}

  void Slot(const Record* record) {
    out_ += record ? kTagged : kAbsent;
    if (!record) return;
    const Type& type = ExactClass(*record);
    out_ += char(tags_.TagOf(type));
    Fields(type, record);
  }

  void Fields(const Type& type, const Record* record) {
    if (&type == &platform::TypeOf<Record>()) return;
    Fields(*type.base, record);
    for (const Field& field : type.fields) Value(*field.type, field.In(record));
  }

 private:
  void Value(const Type& type, const void* value) {
    using namespace TolvekCore::IO::SerializeUtils;
    switch (type.kind) {
      case Kind::U8:
        return out_.push_back(As<char>(value));
      case Kind::I16:
        return WriteVariable(out_, std::int32_t(As<std::int16_t>(value)));
      case Kind::I32:
        return WriteVariable(out_, As<std::int32_t>(value));
      case Kind::I64:
        return WriteVariable(out_, As<std::int64_t>(value));
      case Kind::F32:
        return platform::Put(out_, As<float>(value));
      case Kind::Text:
        return WriteNullableString(out_, As<platform::Text>(value));
      case Kind::Array:
        return Elements(*type.element, type.items(const_cast<void*>(value)));
      case Kind::Shared:
        return Slot(static_cast<const Record*>(GetObject(type, value)));
      default:
        NoForm(type);
    }
  }

  void Elements(const Type& element, platform::Items items) {
    out_ += char(items.data != nullptr);
    if (!items.data) return;
    platform::PutVarint(out_, std::uint32_t(items.size));
    for (int i = 0; i < items.size; ++i)
      Value(element, &As<char>(items.data) + std::size_t(i) * element.size);
  }

  std::string& out_;
  const TagTable& tags_;
};

// No record class can contain itself, so the depth is bounded.
class RecordReader {
 public:
  RecordReader(Reader& in, const TagTable& tags) : in_(in), tags_(tags) {}

  Shared<Record> Tagged(const Type& expected) {
    const Type& type = tags_.ClassOf(in_.Get<std::uint8_t>());
    if (!type.Is(expected))
      throw std::runtime_error(fmt::format("{} stands in the place of {}", type.Name(), expected.Name()));
    return New(type);
  }

  Shared<Record> New(const Type& type) {
    const Shared<Record> record(static_cast<Record*>(type.Make()));
    Fields(type, record.Get());
    return record;
  }

  void Fields(const Type& type, Record* record) {
    if (&type == &platform::TypeOf<Record>()) return;
    Fields(*type.base, record);
    for (const Field& field : type.fields) Value(*field.type, field.In(record));
  }

 private:
  void Value(const Type& type, void* value) {
    switch (type.kind) {
      case Kind::U8:
      case Kind::F32:
      case Kind::Text:
        return platform::Read(in_, type, value);
      case Kind::I16:
        As<std::int16_t>(value) = std::int16_t(in_.Varint());
        return;
      case Kind::I32:
        As<std::int32_t>(value) = std::int32_t(in_.Varint());
        return;
      case Kind::I64:
        As<std::int64_t>(value) = std::int64_t(in_.Varint64());
        return;
      case Kind::Array:
        if (in_.Get<std::uint8_t>()) Elements(type, value);
        return;
      case Kind::Shared:
        Spend(1);
        if (in_.Get<std::uint8_t>() & 1) SetObject(type, value, Tagged(*type.element).Get());
        return;
      default:
        NoForm(type);
    }
  }

  void Elements(const Type& type, void* array) {
    const Type& element = *type.element;
    const std::size_t count = ReadCount(in_);
    if (element.kind == Kind::Shared) Spend(count);
    auto* place = static_cast<char*>(type.resize(array, int(count), nullptr));
    for (std::size_t i = 0; i < count; ++i, place += element.size)
      if (element.kind != Kind::Shared)
        Value(element, place);
      else if (in_.Get<char>() == kTagged)
        SetObject(element, place, Tagged(*element.element).Get());
  }

  void Spend(std::size_t slots) {
    if ((slots_ += slots) > kMostRecordSlots) throw std::runtime_error("the record holds too many others");
  }

  Reader& in_;
  const TagTable& tags_;
  std::size_t slots_ = 0;
};

}  // namespace

std::string_view PackRecord(std::string_view bytes, std::string& room) {
  const std::size_t size = platform::Deflate(bytes, 7, room);
  return {room.data(), size};
}

std::string_view UnpackRecord(std::string_view stream, std::string& room) {
  const std::size_t size = platform::Inflate(stream, room, kMostRecordBytes);
  return {room.data(), size};
}

std::size_t ReadCount(Reader& reader) {
  const auto count = std::int32_t(reader.Varint());
  if (count < 0 || std::size_t(count) > reader.Left())
    throw std::runtime_error(fmt::format("a count of {} with {} bytes left", count, reader.Left()));
  return std::size_t(count);
}

TagTable::TagTable(std::vector<Entry> fixed, Classes open)
    : fixed_(std::move(fixed)), open_(std::move(open)) {
  Open({});
}

void TagTable::Adopt(const BattleNew::ProtoConvertData& schema) {
  std::vector<Entry> entries;
  for (const Type* type : open_) {
    const int index = schema.GetReferenceIndex(schema.GetTypeDefineDataByClassName(type->Name()));
    if (index >= 0) entries.push_back({schema.types[std::size_t(index)], type});
  }
  Open(entries);
}

void TagTable::NumberFrom(std::uint8_t first) {
  std::vector<Entry> entries;
  for (const Type* type : open_) entries.push_back({first++, type});
  Open(entries);
}

void TagTable::Open(const std::vector<Entry>& entries) {
  decltype(createInstansMap) classes{};
  for (const Entry& entry : fixed_) classes[entry.tag] = entry.type;
  for (const auto [tag, type] : entries) {
    if (const Type* owner = std::exchange(classes[tag], type)) {
      throw std::runtime_error(
          fmt::format("{} can't have the tag {} of {}", type->Name(), tag, owner->Name()));
    }
  }
  createInstansMap = classes;
  InstansMap.clear();
  for (const Entry& entry : Entries()) InstansMap[entry.type] = entry.tag;
}

std::uint8_t TagTable::TagOf(const Type& type) const {
  const auto found = InstansMap.find(&type);
  if (found == InstansMap.end()) throw std::runtime_error(std::string(type.Name()) + " has no tag");
  return found->second;
}

const Type& TagTable::ClassOf(std::uint8_t tag) const {
  if (!createInstansMap[tag]) throw std::runtime_error(fmt::format("no class has the tag {}", tag));
  return *createInstansMap[tag];
}

std::vector<TagTable::Entry> TagTable::Entries() const {
  std::vector<Entry> entries;
  for (std::size_t tag = 0; tag < createInstansMap.size(); ++tag)
    if (createInstansMap[tag]) entries.push_back({std::uint8_t(tag), createInstansMap[tag]});
  return entries;
}

void Record::Serialize(std::string& writer) const {
  RecordWriter(writer, Tags()).Fields(ExactClass(*this), this);
}

void Record::Deserialize(Reader& reader) { RecordReader(reader, Tags()).Fields(ExactClass(*this), this); }

void WriteSlot(std::string& writer, const TagTable& tags, const Record* record) {
  RecordWriter(writer, tags).Slot(record);
}

Shared<Record> ReadSlot(Reader& reader, const TagTable& tags, const Type& expected) {
  const auto code = reader.Get<std::uint8_t>();
  if (code < kUntagged) return nullptr;
  RecordReader in(reader, tags);
  return code == kUntagged ? in.New(expected) : in.Tagged(expected);
}

DESCRIBE(Record, platform::SharedObject) { INTERFACES(TolvekCore::ISerializeable); }

}  // namespace BattleSystem
