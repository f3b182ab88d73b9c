/*
 * Formats floats, detects changed values and grows the buffer for the text builder, and offers
 * pooled strings and number conversions beside it. The conversions refill one shared builder and
 * return a copy, so a result outlives the next call. A pooled string belongs to the caller from
 * PoolNew until PoolDel or PoolRet, which leave the caller's pointer null.
 */
#include "core/dormant/string_builder.h"

#include <cmath>
#include <utility>

namespace Obcore {

bool StringFastBuilder::IsModified(std::int32_t newControlValue) {
  // The first call returns true, except for INT32_MIN, the initial value.
  return std::exchange(m_valueControlInt, newControlValue) != newControlValue;
}

StringFastBuilder& StringFastBuilder::Clear() {
  m_buffer.clear();
  return *this;
}

void StringFastBuilder::AppendTo(std::string& text, float valueF) {
  double value = std::abs(double(valueF));
  if (!(value > 0)) return AppendTo(text, '0');  // also for NaN
  // From here on the value would not fit the int64_t used below.
  if (value >= 0x1p63) return AppendTo(text, double(valueF));
  if (valueF < 0) text += '-';

  int places = 0;
  // Scales to at least seven whole digits: 0.5 becomes 5000000 with 7 places, is padded to
  // 05000000, pointed as 0.5000000 and trimmed to 0.5.
  for (; value < 1'000'000; ++places) value *= 10;
  std::string digits = std::to_string(std::int64_t(std::nearbyint(value)));
  if (places > 0) {
    const auto behindPoint = std::size_t(places);
    if (digits.size() <= behindPoint) digits.insert(0, behindPoint + 1 - digits.size(), '0');
    digits.insert(digits.size() - behindPoint, 1, '.');
    digits.erase(digits.find_last_not_of('0') + 1);
    if (digits.back() == '.') digits.pop_back();
  }
  text += digits;
}

StringFastBuilder& StringFastBuilder::Replace(std::string_view oldStr, std::string_view newStr) {
  m_buffer = TolvekCore::Replace(m_buffer, oldStr, newStr);
  return *this;
}

void StringFastBuilder::ReallocateIFN(int nbCharsToAdd) {
  const std::size_t needed = m_buffer.size() + std::size_t(nbCharsToAdd);
  // At least doubles the capacity, so repeated small additions seldom reallocate.
  if (needed > m_buffer.capacity()) m_buffer.reserve(std::max(needed, 2 * m_buffer.capacity()));
}

namespace StringHelper {
namespace {

TolvekCore::FreeList<std::string> idleBuilders;
StringFastBuilder sfb;

template <class T>
std::string Text(T value) {
  return sfb.Clear().Append(value).ToString();
}

}  // namespace

Builder PoolNew(std::string_view InitString) {
  Builder builder = idleBuilders.TakeOrMake();
  builder->reserve(256);
  *builder = InitString;
  return builder;
}
void PoolDel(Builder& builder) { GiveBack(idleBuilders, builder, 100); }
std::string PoolRet(Builder& builder) {
  // Copied first, because PoolDel clears or frees the string.
  std::string text = *builder;
  PoolDel(builder);
  return text;
}

std::string IntToStr(std::int32_t i) { return Text(i); }
std::string UlongToStr(std::uint64_t i) { return Text(i); }
std::string FloatToStr(float i) { return Text(i); }

}  // namespace StringHelper
}  // namespace Obcore
