/*
 * Holds a tree of scalars, arrays and objects, reads scalars as another type and writes the tree
 * to an IDataWriter. Each As method for a number or bool asks Scalar for the widest form of the
 * value and visits it with To or ToBool, so a new scalar type needs no conversions of its own.
 * Arrays and objects do not supply a scalar and throw instead. Convert walks the tree depth first
 * and brackets each element and property with calls to the writer.
 */
#include "core/dormant/wrap_datas.h"

#include <algorithm>

#include "core/math.h"
#include "core/string_utils.h"

namespace TolvekCore::WrapDatas {
namespace {

using platform::Text;

[[noreturn]] void NotSupported(const char* what) {
  throw std::logic_error(std::string("not supported: ") + what);
}

[[noreturn]] void NoValue(const Text& text, const char* wanted) {
  throw std::invalid_argument(std::string(wanted) + " expected, got \"" + std::string(text.View()) + "\"");
}

struct ToBool {
  bool operator()(const Text& text) const {
    // Case and surrounding white space do not matter, but other words, "1" included, throw.
    const bool yes = StringUtils::IEquals(Trim(text), "true");
    if (!yes && !StringUtils::IEquals(Trim(text), "false")) NoValue(text, "true or false");
    return yes;
  }
  // Negative numbers and NaN count as false, like 0.
  bool operator()(auto number) const { return number > 0; }
};

template <class T>
struct To {
  T operator()(const Text& text) const {
    // Text without a fitting number throws, whereas the numeric overloads below cut to size.
    const auto number = ParseNumber<T>(text);
    if (!number) NoValue(text, "number in range");
    return *number;
  }
  // Narrowing keeps the low bits: 300 as std::uint8_t gives 44.
  T operator()(std::int64_t number) const { return T(number); }
  T operator()(std::uint64_t number) const {
    // Rounds twice, to double and then to float, which can differ in the last bit from a direct
    // conversion.
    if constexpr (std::is_same_v<T, float>) return float(double(number));
    return T(number);
  }
  T operator()(double number) const {
    if constexpr (std::is_floating_point_v<T>) return T(number);
    if constexpr (std::is_same_v<T, std::uint64_t>) {
      // Values such as 1e19 fit std::uint64_t but not std::int64_t, so positive ones must not take
      // the way below.
      if (number > 0) return QNMath::ToInteger<T>(number);
    }
    // Smaller types go through 64 bits and are then cut like integers: 300.0 as std::uint8_t gives
    // 44, and -1.0 as std::uint64_t gives its largest value.
    return T(QNMath::ToInteger<std::int64_t>(number));
  }
};

}  // namespace

// The fallback for nodes without a scalar; WrapScalar has its own version.
IWrapData::Widest IWrapData::Scalar() const { NotSupported("an array or object as a scalar"); }

std::uint8_t IWrapData::AsByte() const { return std::visit(To<std::uint8_t>(), Scalar()); }
std::int8_t IWrapData::AsSbyte() const { return std::visit(To<std::int8_t>(), Scalar()); }
std::int16_t IWrapData::AsShort() const { return std::visit(To<std::int16_t>(), Scalar()); }
std::uint16_t IWrapData::AsUShort() const { return std::visit(To<std::uint16_t>(), Scalar()); }
std::int32_t IWrapData::AsInt() const { return std::visit(To<std::int32_t>(), Scalar()); }
std::uint32_t IWrapData::AsUInt() const { return std::visit(To<std::uint32_t>(), Scalar()); }
std::int64_t IWrapData::AsLong() const { return std::visit(To<std::int64_t>(), Scalar()); }
std::uint64_t IWrapData::AsULong() const { return std::visit(To<std::uint64_t>(), Scalar()); }
float IWrapData::AsFloat() const { return std::visit(To<float>(), Scalar()); }
double IWrapData::AsDouble() const { return std::visit(To<double>(), Scalar()); }
bool IWrapData::AsBoole() const { return std::visit(ToBool(), Scalar()); }
Text IWrapData::AsString() const { NotSupported("an array or object as text"); }

template <class T, DataType kType>
Text WrapScalar<T, kType>::AsString() const {
  if constexpr (kType == DataType::String)
    return Value;
  else
    return ToText(Value);
}

template <class T, DataType kType>
IWrapData::Widest WrapScalar<T, kType>::Scalar() const {
  // Floating types must be tested first, because std::is_signed_v is true for them as well. Text
  // is neither signed nor unsigned and reaches the last branch.
  if constexpr (std::is_floating_point_v<T>)
    return double(Value);
  else if constexpr (std::is_signed_v<T>)
    return std::int64_t(Value);
  else if constexpr (std::is_unsigned_v<T>)
    return std::uint64_t(Value);
  else
    return Value;
}

template <class T, DataType kType>
void WrapScalar<T, kType>::Convert(IDataWriter& writer) const {
  // An Int is widened so that it takes the same Write overload as a std::int64_t; the others are
  // passed as they are.
  if constexpr (kType == DataType::Int)
    writer.Write(std::int64_t(Value));
  else
    writer.Write(Value);
}

// The member templates are defined in this source file, so other files can link only against the
// pairs listed here. Type and DataType must fit together: Scalar decides by the first, AsString
// and Convert by the second.
template class WrapScalar<std::uint8_t, DataType::Byte>;
template class WrapScalar<std::int8_t, DataType::Sbyte>;
template class WrapScalar<std::int16_t, DataType::Short>;
template class WrapScalar<std::uint16_t, DataType::UShort>;
template class WrapScalar<std::int32_t, DataType::Int>;
template class WrapScalar<std::uint32_t, DataType::UInt>;
template class WrapScalar<std::int64_t, DataType::Long>;
template class WrapScalar<std::uint64_t, DataType::ULong>;
template class WrapScalar<float, DataType::Float>;
template class WrapScalar<double, DataType::Double>;
template class WrapScalar<Text, DataType::String>;

void WrapArray::Add(Node value) {
  // Convert calls each node without testing it, so null is refused on entry.
  if (!value) throw std::invalid_argument("value");
  list.push_back(std::move(value));
}

// Goes through operator[], so the index follows the same rules as for reading; the element's
// address then gives its position.
void WrapArray::Remove(int index) { list.erase(list.begin() + (&(*this)[index] - list.data())); }

void WrapArray::Remove(const Node& data) {
  // Removes the first equal node only; an absent one changes nothing.
  const auto found = std::ranges::find(list, data);
  if (found != list.end()) list.erase(found);
}

void WrapArray::Convert(IDataWriter& writer) const {
  const int count = Count();
  // For two elements the writer gets the count 2, then for index 0 and 1 the opening call, the
  // element's own output and the closing call, and last the end of the array.
  writer.BeforeWriteArray(count);
  for (int i = 0; i < count; ++i) {
    writer.BeforeWriteArrayElement(i);
    list.at(std::size_t(i))->Convert(writer);
    writer.AfterWriteArrayElement();
  }
  writer.AfterWriteArray();
}

WrapObject::Map::const_iterator WrapObject::Find(std::string_view name) const {
  // Searches from the front, so the time grows with the number of properties, but they keep the
  // order in which they were added.
  return std::ranges::find(map, name, &Map::value_type::first);
}

const Node& WrapObject::operator[](std::string_view name) const {
  const auto found = Find(name);
  if (found == map.end()) throw std::out_of_range("no property: " + std::string(name));
  return found->second;
}

// A known name keeps its place and gets the new node; Find gives a const iterator, hence the
// detour over the index.
void WrapObject::Set(std::string_view name, Node value) {
  const auto found = Find(name);
  if (found == map.end())
    map.emplace_back(name, std::move(value));
  else
    map[std::size_t(found - map.begin())].second = std::move(value);
}

// Unlike Set, refuses a name that is already there. All checks come before the change, so a throw
// leaves the object as it was.
void WrapObject::Add(std::string_view name, Node value) {
  if (name.empty()) throw std::invalid_argument("name");
  if (!value) throw std::invalid_argument("value");
  if (HasKey(name)) throw std::invalid_argument("property exists: " + std::string(name));
  map.emplace_back(name, std::move(value));
}

void WrapObject::Remove(std::string_view name) {
  const auto found = Find(name);
  if (found != map.end()) map.erase(found);
}

void WrapObject::Convert(IDataWriter& writer) const {
  writer.BeforeWriteObject(Count());
  // The index counts properties from 0 in their stored order, which is also the order of output.
  for (int index = 0; const auto& [name, node] : map) {
    writer.BeforeWriteProperty(name, index++);
    node->Convert(writer);
    writer.AfterWriteProperty();
  }
  writer.AfterWriteObject();
}

WrapArray* WrapObject::AsArray() { NotSupported("an object as an array"); }

}  // namespace TolvekCore::WrapDatas
