#include "devtools/remote/inspector/values.h"

#include <array>
#include <bit>
#include <cmath>
#include <stdexcept>
#include <utility>

#include "base/codec.h"
#include "base/numbers.h"
#include "base/utf.h"

namespace RemoteNetDebug {
namespace {

using platform::Any;
using platform::Put;
using platform::PutString;
using platform::Reader;
using Decimal = PrimitiveValue::Decimal;
using Record = decltype(SerializeValueBase::record);

constexpr ValueTypeEnum KindAt(std::size_t index) {
  constexpr int kFirstCollection = int(ValueTypeEnum::ParticleSystemShapeModule) + 2;
  const int at = int(index);
  return ValueTypeEnum(at < kFirstCollection ? at - 1 : at - kFirstCollection + int(ValueTypeEnum::Array));
}
static_assert(KindAt(std::variant_size_v<Record> - 1) == ValueTypeEnum::Dic);

template <class Variant, std::size_t at = 0>
void Emplace(Variant& variant, std::size_t index) {  // the last type if `index` is too large
  if constexpr (at + 1 < std::variant_size_v<Variant>) {
    if (index != at) return Emplace<Variant, at + 1>(variant, index);
  }
  variant.template emplace<at>();
}

// ---- writing ----

struct PayloadWriter {
  std::string& out;

  void operator()(const NullValue& value) const { PutString(out, value.Value); }
  void operator()(const PrimitiveValue& value) const {
    Put(out, value.primitiveType());
    std::visit(*this, value.value);
  }
  template <class T>
  void operator()(const PlainValue<T>& value) const {
    Put(out, value.Value);
  }
  template <ValueTypeEnum kind>
  void operator()(const NamedValue<kind>& value) const {
    PutString(out, value.Name);
  }
  void operator()(const EnumValue& value) const {
    PutString(out, value.EnumType);
    PutString(out, value.Value);
  }
  template <ValueTypeEnum kind>
  void operator()(const SequenceValue<kind>& value) const {
    Put(out, value.ElementValueType);
    Put(out, std::int32_t(value.Values.size()));
    for (const SerializeValueBase& item : value.Values) item.Serialize(out);
  }
  void operator()(const DictionaryValue& value) const {
    Put(out, value.ElementKeyType);
    Put(out, value.ElementValueType);
    Put(out, std::int32_t(value.Keys.size()));
    for (std::size_t i = 0; i < value.Keys.size(); ++i) {
      value.Keys[i].Serialize(out);
      value.Values.at(i).Serialize(out);
    }
  }

  void operator()(std::monostate) const {}
  void operator()(const std::string& text) const { PutString(out, text); }
  void operator()(char16_t character) const { platform::PutUtf8(out, character); }
  template <class Number>
  void operator()(const Number& number) const {
    Put(out, number);
  }
};

// ---- reading ----

SerializeValueBase ReadKind(Reader& in, ValueTypeEnum& kind) {  // reads a kind; returns an empty value of it
  kind = in.Get<ValueTypeEnum>();
  auto empty = SerializeValueBase::OfKind(kind);
  if (!empty) throw std::runtime_error("unknown kind of value: " + std::to_string(int(kind)));
  return std::move(*empty);
}

struct PayloadReader {
  Reader& in;
  int depth;

  void operator()(NullValue& value) const { value.Value = in.String(); }
  void operator()(PrimitiveValue& value) const {
    Emplace(value.value, in.Get<std::uint8_t>());
    std::visit(*this, value.value);
  }
  template <class T>
  void operator()(PlainValue<T>& value) const {
    value.Value = in.Get<T>();
  }
  template <ValueTypeEnum kind>
  void operator()(NamedValue<kind>& value) const {
    value.Name = in.String();
  }
  void operator()(EnumValue& value) const {
    value.EnumType = in.String();
    value.Value = in.String();
  }
  template <ValueTypeEnum kind>
  void operator()(SequenceValue<kind>& value) const {
    value = {};
    const SerializeValueBase item = ReadKind(in, value.ElementValueType);
    for (std::size_t left = Count(); left; --left) value.Values.emplace_back(item).Deserialize(in, depth + 1);
  }
  void operator()(DictionaryValue& value) const {
    value = {};
    const SerializeValueBase key = ReadKind(in, value.ElementKeyType);
    const SerializeValueBase item = ReadKind(in, value.ElementValueType);
    for (std::size_t left = Count(); left; --left) {
      value.Keys.emplace_back(key).Deserialize(in, depth + 1);
      value.Values.emplace_back(item).Deserialize(in, depth + 1);
    }
  }
  std::size_t Count() const {
    if (depth >= SerializeValueBase::kDeepest) throw std::runtime_error("values nested too deeply");
    const std::size_t count = in.Get<std::uint32_t>();
    in.Need(count);  // each element takes at least a byte
    return count;
  }

  void operator()(std::monostate&) const {}
  void operator()(std::string& text) const { text = in.String(); }
  void operator()(bool& on) const { on = in.Get<std::uint8_t>() != 0; }
  void operator()(char16_t& character) const {
    const auto lead = Reader(in).Get<std::uint8_t>();
    std::size_t at = 0;
    character = char16_t(platform::NextCodePoint(in.Take(lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : 3), at));
  }
  template <class Number>
  void operator()(Number& number) const {
    number = in.Get<Number>();
  }
};

// ---- as a live value, and as text ----

struct LiveValue {
  Any operator()(const NullValue& value) const { return value.Value; }
  Any operator()(const PrimitiveValue& value) const { return std::visit(*this, value.value); }
  template <class T>
  Any operator()(const PlainValue<T>& value) const {
    return value.Value;
  }
  template <ValueTypeEnum kind>
  Any operator()(const NamedValue<kind>& value) const {
    return value.Name;
  }
  Any operator()(const EnumValue& value) const { return value.Value; }
  template <class T>
  Any operator()(const T& value) const {
    if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, std::string>) return value;
    return {};
  }
};

template <class F>
std::string Listed(char open, std::size_t count, F item, char close) {
  std::string text(1, open);
  for (std::size_t i = 0; i < count; ++i) text += (i ? ", " : "") + item(i);
  return text + close;
}

struct TextForm {
  std::string operator()(const PrimitiveValue& value) const { return std::visit(*this, value.value); }
  template <class T>
  std::string operator()(const PlainValue<T>& value) const {
    const auto parts = std::bit_cast<std::array<float, sizeof(T) / sizeof(float)>>(value.Value);
    return Listed('(', parts.size(), [&](std::size_t i) { return Any(parts[i]).ToString(); }, ')');
  }
  template <ValueTypeEnum kind>
  std::string operator()(const SequenceValue<kind>& value) const {
    return Listed('[', value.Values.size(), [&](std::size_t i) { return value.Values[i].ToString(); }, ']');
  }
  std::string operator()(const DictionaryValue& value) const {
    const auto pair = [&](std::size_t i) {
      return value.Keys[i].ToString() + ": " + value.Values[i].ToString();
    };
    return Listed('{', value.Keys.size(), pair, '}');
  }
  std::string operator()(char16_t character) const { return platform::ToUtf8({&character, 1}); }
  std::string operator()(const Decimal& number) const {
    const double whole = number.low + 0x1p32 * number.middle + 0x1p64 * number.high;
    return Any((number.flags >> 31 ? -whole : whole) / std::pow(10, number.flags >> 16 & 255)).ToString();
  }
  template <class T>
  std::string operator()(const T& value) const {
    return LiveValue()(value).ToString();
  }
};

void WriteEntry(std::string& out, const void* record) {
  const auto& entry = *static_cast<const SerializeType*>(record);
  platform::WriteFields(out, platform::TypeOf<SerializeType>(), record);
  Put(out, entry.serializeValueType());
  entry.SerializeValue.Serialize(out);
}

void ReadEntry(Reader& in, void* record) {
  auto& entry = *static_cast<SerializeType*>(record);
  platform::ReadFields(in, platform::TypeOf<SerializeType>(), record);
  ValueTypeEnum kind;
  entry.SerializeValue = ReadKind(in, kind);
  entry.SerializeValue.Deserialize(in);
}

}  // namespace

PrimitiveTypeEnum PrimitiveValue::primitiveType() const {
  return std::holds_alternative<std::monostate>(value) ? PrimitiveTypeEnum::Null
                                                       : PrimitiveTypeEnum(value.index());
}

void DictionaryValue::Add(SerializeValueBase key, SerializeValueBase value) {
  ElementKeyType = key.ValueType();
  ElementValueType = value.ValueType();
  Keys.push_back(std::move(key));
  Values.push_back(std::move(value));
}

std::optional<SerializeValueBase> SerializeValueBase::OfKind(ValueTypeEnum kind) {
  for (std::size_t index = 0; index < std::variant_size_v<Record>; ++index) {
    if (KindAt(index) != kind) continue;
    SerializeValueBase empty;
    Emplace(empty.record, index);
    return empty;
  }
  return {};
}

ValueTypeEnum SerializeValueBase::ValueType() const {
  return std::holds_alternative<Texture2DValue>(record) ? ValueTypeEnum::Texture : KindAt(record.index());
}

void SerializeValueBase::Serialize(std::string& writer) const { std::visit(PayloadWriter{writer}, record); }
void SerializeValueBase::Deserialize(Reader& reader, int depth) {
  std::visit(PayloadReader{reader, depth}, record);
}
Any SerializeValueBase::GetValue() const { return std::visit(LiveValue(), record); }
std::string SerializeValueBase::ToString() const { return std::visit(TextForm(), record); }

DESCRIBE(SerializeType) {
  FIELDS(FileTypeStr, FileNameStr, CanWrite);
  HIDDEN(SerializeValue);
  d.type.write = WriteEntry;
  d.type.read = ReadEntry;
}

}  // namespace RemoteNetDebug
