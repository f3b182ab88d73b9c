#include "battle/data/data_convert.h"

#include <algorithm>

#include "battle/data/lua_literals.h"
#include "battle/data/record.h"

namespace BattleNew {
namespace {

using platform::Reader;

[[noreturn, gnu::cold]] void Refuse(std::string_view why) { throw std::runtime_error(std::string(why)); }
[[noreturn, gnu::cold]] void Refuse(std::string_view why, int number) {
  Refuse(std::string(why) + std::to_string(number));
}

// Each step writes at `to` and returns the position after it, which thus stays in a register; a member would
// be reloaded after every character. Each value takes at least a byte, so the data bounds the text's size.
class Conversion {
 public:
  Conversion(Reader& in, std::string& room) : in_(in), room_(room), end_(room.data() + room.size()) {}

  std::string_view Chunk(const TypeDefineData& node) {
    const char* end = Value(Put(room_.data(), "return "), node, 0);
    return {room_.data(), end};
  }

 private:
  // Room for a number, a comma, and the braces that may close before the next value begins.
  static constexpr std::size_t kSlack = LuaLiteral::kMostNumber + kDeepest + 8;

  static char* Put(char* to, std::string_view text) { return std::ranges::copy(text, to).out; }

  char* Reserve(char* to, std::size_t size) {
    return std::size_t(end_ - to) < size + kSlack ? Grow(to, size) : to;
  }
  [[gnu::noinline]] char* Grow(char* to, std::size_t size) {
    const auto used = to - room_.data();
    room_.resize(2 * room_.size() + size);
    end_ = room_.data() + room_.size();
    return room_.data() + used;
  }

  [[gnu::always_inline]] char* Value(char* to, const TypeDefineData& node, int depth) {
    using enum DefineDataType;
    if (!in_.Left()) Refuse("流数据读取异常");
    to = Reserve(to, 0);
    switch (node.DataType) {
      case Byte:
        return LuaLiteral::Put(to, in_.Get<std::uint8_t>());
      case Sbyte:
        return LuaLiteral::Put(to, in_.Get<std::int8_t>());
      case Short:
      case UShort:
      case Int:
        return LuaLiteral::Put(to, std::int32_t(in_.Varint()));
      case UInt:
        return LuaLiteral::Put(to, in_.Get<std::uint32_t>());
      case Long:
        return LuaLiteral::Put(to, std::int64_t(in_.Varint64()));
      case ULong:
        return LuaLiteral::Put(to, in_.Get<std::uint64_t>());
      case Float:
        return LuaLiteral::Put(to, in_.Get<float>());
      case Double:
        return LuaLiteral::Put(to, in_.Get<double>());
      case Boole:
        return Put(to, Flag() ? "true" : "false");
      case String:
        return Flag() ? Text(to) : Put(to, "{}");
      case Array:
        return Flag() ? List(to, node.ArrayElement, depth + 1) : Put(to, "{}");
      case Object:
        return Table(to, &node, depth + 1);
    }
    Refuse("", int(node.DataType));
  }

  bool Flag() { return in_.Get<std::uint8_t>() == 1; }

  char* Text(char* to) {
    const std::string_view text = in_.Take(std::size_t(std::max(0, std::int32_t(in_.Varint()))));
    return LuaLiteral::PutText(Reserve(to, LuaLiteral::MostText(text.size())), text);
  }

  char* List(char* to, const TypeDefineData* element, int depth) {
    if (depth > kDeepest) Refuse("values nested too deeply");
    const auto count = std::int32_t(in_.Varint());
    if (count > 0 && !element) Refuse("the schema has an array without a type of element");
    *to++ = '{';
    for (std::int32_t i = 0; i < count; ++i) {  // a count that is too large fails at the data's end
      if (i) *to++ = ',';
      to = Value(to, *element, depth);
    }
    *to++ = '}';
    return to;
  }

  char* Table(char* to, const TypeDefineData* node, int depth) {
    constexpr int kPresent = 1, kTagged = 2;
    if (depth > kDeepest) Refuse("values nested too deeply");
    const auto flags = in_.Get<std::uint8_t>();
    *to++ = '{';
    if (flags & kPresent) {
      const std::uint8_t tag = flags & kTagged ? in_.Get<std::uint8_t>() : 0;
      if (flags & kTagged)
        node = DataConvert::ConvertData ? DataConvert::ConvertData->typesMap[tag] : nullptr;
      if (!node) Refuse("the schema has no class with the tag ", tag);
      to = Fields(LuaLiteral::Put(to, tag), *node, depth, 0);
    }
    *to++ = '}';
    return to;
  }

  char* Fields(char* to, const TypeDefineData& node, int depth, int bases) {
    if (bases > kDeepest) Refuse("the bases of a class have no end");
    if (node.Base) to = Fields(to, *node.Base, depth, bases + 1);
    for (const TypeDefineData* field : node.Elements) {
      *to++ = ',';
      to = Value(to, *field, depth);
    }
    return to;
  }

  Reader& in_;
  std::string& room_;
  char* end_;
};

}  // namespace

std::string DataConvert::stringBuilder(2048, '\0');

std::shared_ptr<const ProtoConvertData> DataConvert::SchemaOf(std::string_view bytes) {
  constexpr std::size_t kMostKept = 8;  // a game has three schemas
  static std::vector<std::pair<std::string, std::shared_ptr<const ProtoConvertData>>> kept;
  for (const auto& [source, schema] : kept)
    if (source == bytes) return schema;
  const auto schema = std::make_shared<ProtoConvertData>();
  Reader reader(bytes);
  schema->Deserialize(reader);
  if (kept.size() == kMostKept) kept.erase(kept.begin());
  return kept.emplace_back(bytes, schema).second;
}

std::string_view DataConvert::ToLua(const TypeDefineData* node, Reader& stream) {
  if (!node) Refuse("there is no type to convert by");
  if (stream.Left() > BattleSystem::kMostRecordBytes) Refuse("the record is too large");
  return Conversion(stream, stringBuilder).Chunk(*node);
}

std::string_view DataConvert::ToLua(const TypeDefineData* node, std::string_view bytes) {
  Reader stream(bytes);
  return ToLua(node, stream);
}

std::string_view DataConvert::ToLua(std::string_view className, std::string_view bytes) {
  const TypeDefineData* node = ConvertData ? ConvertData->GetTypeDefineDataByClassName(className) : nullptr;
  if (!node) Refuse("the schema has no class " + std::string(className));
  return ToLua(node, bytes);
}

}  // namespace BattleNew
