// Builds text with few allocations: a builder that keeps its memory, strings from a pool, and values joined
// to one text. Main thread only.
#pragma once

#include <any>

#include "core/object_pool.h"
#include "core/text.h"

namespace Obcore {

class StringFastBuilder {
 public:
  explicit StringFastBuilder(int initialCapacity = 32) { m_buffer.reserve(std::size_t(initialCapacity)); }

  bool IsEmpty() const { return m_buffer.empty(); }
  const std::string& ToString() const { return m_buffer; }

  // Whether the value differs from that of the last call: if not, its text needn't be built again.
  bool IsModified(std::int32_t newControlValue);
  template <class T>
  bool IsModified(const T& newControlValue) {
    const T* last = std::any_cast<T>(&m_valueControl);
    if (last && *last == newControlValue) return false;
    m_valueControl = newControlValue;
    return true;
  }

  template <class... T>
  void Set(const T&... str) {  // the texts of the values, one after the other
    std::string& text = spare_.erase();  // a value may be the text that is replaced
    (AppendTo(text, str), ...);
    m_buffer.swap(text);
  }
  StringFastBuilder& Clear();
  template <class T>
  StringFastBuilder& Append(const T& value) {
    AppendTo(m_buffer, value);
    return *this;
  }
  StringFastBuilder& Replace(std::string_view oldStr, std::string_view newStr);  // every occurrence
  void ReallocateIFN(int nbCharsToAdd);  // makes room for so many more

 private:
  template <class T>
  static void AppendTo(std::string& text, const T& value) {
    TolvekCore::AppendText(text, value);
  }
  static void AppendTo(std::string& text, float valueF);  // whole, or seven digits; an exponent from 2^63 on

  std::string m_buffer, spare_;
  std::any m_valueControl;
  std::int32_t m_valueControlInt = INT32_MIN;
};

// Clears `item` and adds it to `idle`, or frees it when `most` are there. `item` may be null, and is null
// afterwards.
template <class Collection>
void GiveBack(TolvekCore::FreeList<Collection>& idle, std::unique_ptr<Collection>& item, int most) {
  if (item && idle.Size() < most) {
    item->clear();
    idle.Give(std::move(item));
  }
  item.reset();
}

namespace StringHelper {

using Builder = std::unique_ptr<std::string>;
Builder PoolNew(std::string_view InitString = {});
void PoolDel(Builder& builder);
std::string PoolRet(Builder& builder);  // its text; the builder goes back

std::string IntToStr(std::int32_t i);
std::string UlongToStr(std::uint64_t i);
std::string FloatToStr(float i);  // as StringFastBuilder writes it

}  // namespace StringHelper

namespace StringUtility {

template <class... T>
std::string ConnectString(const T&... ts) {  // an absent text adds nothing
  std::string text;
  (TolvekCore::AppendText(text, ts), ...);
  return text;
}

}  // namespace StringUtility
}  // namespace Obcore

namespace StringUtility = Obcore::StringUtility;
