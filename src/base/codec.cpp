#include "base/codec.h"

#include <memory>

#include "base/hash.h"

namespace platform {

// The steps that read a record, its bases included. One step copies neighbours of fixed width.
struct ReadPlan {
  enum Step : std::uint32_t { Copy, Bools, Texts, NumberArrays, Other };
  struct Run {
    Step step;
    std::uint32_t offset;
    std::uint32_t count;  // bytes to copy, or fields in a row
    const Type* type;  // of the field, or of an array's element
  };
  std::vector<Run> runs;
};

namespace {

constexpr int kDeepest = 200;  // how deep records may lie inside each other

void* At(const void* record, std::size_t offset) {
  return const_cast<char*>(static_cast<const char*>(record) + offset);
}

ReadPlan::Run RunOf(const Field& field) {
  const Type& type = *field.type;
  if (type.IsNumber()) return {ReadPlan::Copy, field.offset, type.size, &type};
  if (type.kind == Kind::Bool) return {ReadPlan::Bools, field.offset, 1, &type};
  if (type.kind == Kind::Text) return {ReadPlan::Texts, field.offset, 1, &type};
  if (type.kind == Kind::Array && type.element->IsNumber())
    return {ReadPlan::NumberArrays, field.offset, 1, type.element};
  return {ReadPlan::Other, field.offset, 1, &type};
}

void Plan(const Type& type, std::vector<ReadPlan::Run>& runs) {
  if (type.base) Plan(*type.base, runs);
  for (const Field& field : type.fields) {
    const ReadPlan::Run run = RunOf(field);
    if (!runs.empty() && run.step != ReadPlan::Other) {
      ReadPlan::Run& last = runs.back();
      const std::uint32_t width =
          last.step == ReadPlan::Copy || last.step == ReadPlan::Bools ? 1 : sizeof(void*);
      const bool sameElement = run.step != ReadPlan::NumberArrays || run.type->size == last.type->size;
      if (last.step == run.step && last.offset + last.count * width == run.offset && sameElement) {
        last.count += run.count;
        continue;
      }
    }
    runs.push_back(run);
  }
}

template <class T>
void ReadNumberArrays(Reader& in, void* first, std::uint32_t count) {
  auto* array = static_cast<Array<T>*>(first);
  for (auto* end = array + count; array != end; ++array) {
    if (!in.Get<std::uint8_t>()) {
      *array = {};
      continue;
    }
    const auto size = in.Get<std::int32_t>();
    if (size < 0) throw EndOfData();
    in.Need(std::size_t(size) * sizeof(T));
    array->CopyFrom(in.at, size, in.Left(), in.chunks);
    in.at += std::size_t(size) * sizeof(T);
  }
}

void ReadText(Reader& in, Text& text) {
  if (!in.Get<std::uint8_t>()) {
    text = {};
    return;
  }
  const std::string_view chars = in.String();
  text.CopyFrom(chars, in.Left() + chars.size(), in.chunks);
}

void ReadItems(Reader& in, const Type& type, void* sequence) {
  const auto count = in.Get<std::int32_t>();
  const Type& item = *type.element;
  const std::size_t least = item.IsNumber() ? item.size : 1;  // every element takes at least a byte
  if (count < 0 || std::size_t(count) > in.Left() / least) throw EndOfData();
  auto* data = static_cast<char*>(type.resize(sequence, count, in.chunks));
  if (item.IsNumber()) {
    const std::string_view bytes = in.Take(std::size_t(count) * item.size);
    if (count) std::memcpy(data, bytes.data(), bytes.size());
    return;
  }
  // Reserves a byte for each element still to come, or nested lists could each claim all the rest.
  in.end -= count;
  for (std::int32_t i = 0; i < count; ++i) {
    ++in.end;
    Read(in, item, data + std::size_t(i) * item.size);
  }
}

void ReadLink(Reader& in, const Type& type, void* pointer) {
  Object* object = nullptr;
  if (in.Get<std::uint8_t>()) {
    const auto group = in.Get<std::int32_t>();
    const auto id = in.Get<std::int64_t>();
    if (!in.links) throw std::logic_error("a link, and nobody to find it");
    object = in.links->Find(group, id);
    const Type* found = object ? FindType(*object) : nullptr;
    if (!found || !found->Is(*type.element)) object = nullptr;
  }
  SetObject(type, pointer, object);
}

}  // namespace

const std::int64_t* StoredId(const Object& object) {
  const Type* type = FindType(object);
  const Field* id = type ? type->FindField("id") : nullptr;
  return id && id->kind == Kind::I64 ? static_cast<const std::int64_t*>(id->In(&object)) : nullptr;
}

void Read(Reader& in, const Type& type, void* value) {
  if (type.IsNumber()) {
    std::memcpy(value, in.Take(type.size).data(), type.size);
    return;
  }
  switch (type.kind) {
    case Kind::Bool:
      *static_cast<bool*>(value) = in.Get<std::uint8_t>() != 0;
      break;
    case Kind::String:
      *static_cast<std::string*>(value) = in.String();
      break;
    case Kind::Text:
      ReadText(in, *static_cast<Text*>(value));
      break;
    case Kind::Array:
      if (!in.Get<std::uint8_t>()) {
        type.destroy(value);
        type.construct(value);
        break;
      }
      [[fallthrough]];
    case Kind::List:
      ReadItems(in, type, value);
      break;
    case Kind::Struct:
      if (++in.depth > kDeepest) throw std::runtime_error("records nested too deeply");
      type.read ? type.read(in, value) : ReadFields(in, type, value);
      --in.depth;
      break;
    case Kind::Pointer:
    case Kind::Ref:
    case Kind::Shared:
      ReadLink(in, type, value);
      break;
    default:
      throw std::logic_error("no binary form: " + std::string(type.FullName()));
  }
}

void ReadFields(Reader& in, const Type& type, void* record) {
  if (!type.plan) {
    auto plan = std::make_unique<ReadPlan>();
    Plan(type, plan->runs);
    type.plan = plan.release();  // never freed, like the description
  }
  for (const ReadPlan::Run& run : type.plan->runs) {
    void* field = At(record, run.offset);
    switch (run.step) {
      case ReadPlan::Copy:
        in.Need(run.count);
        std::memcpy(field, in.at, run.count);
        in.at += run.count;
        break;
      case ReadPlan::Bools:
        in.Need(run.count);
        for (std::uint32_t i = 0; i < run.count; ++i) static_cast<bool*>(field)[i] = in.at[i] != 0;
        in.at += run.count;
        break;
      case ReadPlan::Texts:
        for (std::uint32_t i = 0; i < run.count; ++i) ReadText(in, static_cast<Text*>(field)[i]);
        break;
      case ReadPlan::NumberArrays:
        if (run.type->size == 4)
          ReadNumberArrays<std::int32_t>(in, field, run.count);
        else if (run.type->size == 8)
          ReadNumberArrays<std::int64_t>(in, field, run.count);
        else if (run.type->size == 2)
          ReadNumberArrays<std::int16_t>(in, field, run.count);
        else
          ReadNumberArrays<std::int8_t>(in, field, run.count);
        break;
      case ReadPlan::Other:
        Read(in, *run.type, field);
        break;
    }
  }
}

void Write(std::string& out, const Type& type, const void* value) {
  switch (type.kind) {
    case Kind::String:
      PutString(out, *static_cast<const std::string*>(value));
      break;
    case Kind::Text: {
      const Text& text = *static_cast<const Text*>(value);
      out += char(bool(text));
      if (text) PutString(out, text);
      break;
    }
    case Kind::Array:
    case Kind::List: {
      const Items items = type.items(const_cast<void*>(value));
      if (type.kind == Kind::Array) {
        out += char(items.data != nullptr);
        if (!items.data) break;
      }
      Put(out, std::int32_t(items.size));
      for (int i = 0; i < items.size; ++i)
        Write(out, *type.element, At(items.data, std::size_t(i) * type.element->size));
      break;
    }
    case Kind::Struct:
      type.write ? type.write(out, value) : WriteFields(out, type, value);
      break;
    case Kind::Pointer:
    case Kind::Ref:
    case Kind::Shared: {
      const Object* object = GetObject(type, value);
      out += char(object != nullptr);
      if (!object) break;
      const std::int64_t* id = StoredId(*object);
      if (!id) throw std::logic_error("has no id: " + std::string(type.FullName()));
      Put(out, Hash31(type.element->Name()));
      Put(out, *id);
      break;
    }
    default:
      if (type.kind != Kind::Bool && !type.IsNumber())
        throw std::logic_error("no binary form: " + std::string(type.FullName()));
      out.append(static_cast<const char*>(value), type.size);
  }
}

void WriteFields(std::string& out, const Type& type, const void* record) {
  if (type.base) WriteFields(out, *type.base, record);
  for (const Field& field : type.fields) Write(out, *field.type, field.In(record));
}

}  // namespace platform
