// Sorting in a fixed order, masks back to their members, hexadecimal bytes, texts of property changes, and
// objects as bytes.
#pragma once

#include <algorithm>
#include <span>
#include <stdexcept>

#include "core/dormant/readonly_array.h"
#include "core/qn_utils.h"
#include "core/text.h"

namespace TolvekCore::QNUtils {

// The amount of a change such as "7", "+5", "-10%" (of `baseV`) or "+10%%" (of `nowV`). One percent is worth
// `percentage`; percentages are rounded to whole numbers, halves to the even one. With a sign the result is
// `nowV` after the change.
double PropFormat(std::string_view v, double nowV, double baseV, double percentage);
double PropFormat(std::string_view prop);  // the number in it, without "%"
std::string PropAdd(std::string_view a1, std::string_view a2);  // "5%" and "10%" give "15%"

std::string ToHexString(std::span<const std::uint8_t> bytes);  // "0A FF "
std::vector<std::uint8_t> FromHexString(std::string_view str);

// `comparison(a, b)` is below 0 when `a` goes first; equal elements keep their order. It is called for every
// pair, sorted or not.
template <class List, class Comparison>
void BubbleSort(List& list, Comparison comparison) {
  auto* items = std::data(list);
  for (int i = 0, count = int(std::size(list)); i < count; ++i) {
    for (int p = i; p > 0; --p)
      if (comparison(items[p], items[p - 1]) < 0) std::swap(items[p], items[p - 1]);
  }
}
// `func` returns whether two neighbours must change places.
template <class List, class Func>
  requires requires(List& list, Func func) {
    { func(*std::data(list), *std::data(list)) } -> std::same_as<bool>;
  }
void BubbleSort(List& list, Func func) {
  auto* items = std::data(list);
  for (int end = int(std::size(list)) - 1; end > 0; --end) {
    for (int i = 0; i < end; ++i)
      if (func(items[i], items[i + 1])) std::swap(items[i], items[i + 1]);
  }
}

int DrawAnew(int highest);  // 0 to `highest`, different in every run
template <class List>
void RamdomSort(List& list) {  // not repeatable; swaps each with any but the last
  auto* items = std::data(list);
  for (int i = 0, count = int(std::size(list)); count > 1 && i < count; ++i)
    std::swap(items[i], items[DrawAnew(count - 2)]);
}

// The members of a flag enumeration as one number, and back.
template <class Enums>
std::uint64_t CombineMask2(const Enums& enums) {
  std::uint64_t mask = 0;
  for (const auto value : enums) mask |= std::uint64_t(value);
  return mask;
}
template <class E>
std::vector<E> MaskToEnums(std::uint64_t mask) {  // every member whose bits are in `mask`, also 0
  using Bits = std::make_unsigned_t<std::underlying_type_t<E>>;
  std::vector<E> enums;
  for (const platform::Constant& constant : platform::TypeOf<E>().constants)
    if ((Bits(constant.value) & ~mask) == 0) enums.push_back(E(constant.value));
  std::ranges::sort(enums, {}, [](E value) { return Bits(value); });
  return enums;
}

template <class E>
E EnumParse(std::int64_t value) {
  return E(value);
}
template <class E>
E EnumParse(std::string_view name) {  // throws for an unknown name
  const platform::Constant* constant = platform::TypeOf<E>().FindConstant(name);
  if (!constant) throw std::invalid_argument("no such member: " + std::string(name));
  return E(constant->value);
}
template <class E>
std::string StringEnumParse(E value) {
  return std::string(platform::NameOf(value));
}

template <class T>
void AddRange(std::vector<T>& list, const ReadonlyArray<T>& data) {
  list.insert(list.end(), data.begin(), data.end());
}
template <class T>
std::vector<std::vector<T>> ToArrayHD(const ReadonlyArray<ReadonlyArray<T>>& array) {
  std::vector<std::vector<T>> rows;
  for (const ReadonlyArray<T>& row : array) rows.push_back(row.ToArray());
  return rows;
}

// An object as bytes: the name of its described class and its stored fields. Absent for null.
platform::Text DoSerializeObject(const platform::Object* obj);
// Makes only a `binder` or a class derived from it; anything else throws std::bad_cast. Null for absent
// bytes.
platform::Shared<platform::SharedObject> DoDeserializeObject(const platform::Text& bytes,
                                                             const platform::Type& binder);
template <class T>
platform::Shared<T> DoDeserializeObject(const platform::Text& bytes) {
  return platform::Shared<T>(static_cast<T*>(DoDeserializeObject(bytes, platform::TypeOf<T>()).Get()));
}

}  // namespace TolvekCore::QNUtils
