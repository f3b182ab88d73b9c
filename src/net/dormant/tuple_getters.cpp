/*
 * Reads one element of a tuple and checks its kind before taking the value, without converting
 * between kinds. Apart from GetAtom, a wrong kind gives a default, so a caller can't tell a real 0
 * from an element of another kind.
 */
#include "net/dormant/tuple_getters.h"

#include <typeinfo>

namespace TolvekCore::QNUtils {

platform::Text GetAtom(const ErlArray& erlArray, int index) {
  const ErlType& element = erlArray[index];
  if (!element) return {};
  // Only a missing element passes as absent text; one that is there must be an atom.
  if (!element.isTag(ErlAtom::TAG)) throw std::bad_cast();
  return element.getValueString();
}

std::int32_t GetInt(const ErlArray& erlArray, int index) {
  const ErlType& element = erlArray[index];
  return element.isTag(ErlInt::TAG) ? element.ValueInt() : 0;
}

std::int64_t GetLong(const ErlArray& erlArray, int index) {
  const ErlType& element = erlArray[index];
  return element.isTag(ErlLong::TAG) ? element.ValueLong() : 0;
}

double GetNumber(const ErlArray& erlArray, int index) {
  const ErlType& element = erlArray[index];
  const bool isNumber =
      element.isTag(ErlByte::TAG) || element.isTag(ErlInt::TAG) || element.isTag(ErlLong::TAG);
  // A double holds whole numbers exactly up to 2^53, so a larger long may come back rounded.
  return isNumber ? element.ValueDouble() : 0;
}

platform::Text GetString(const ErlArray& erlArray, int index) {
  const ErlType& element = erlArray[index];
  const bool isText =
      element.isTag(ErlString::TAG) || element.isTag(ErlList::TAG) || element.isTag(ErlAtom::TAG);
  return isText ? element.getValueString() : platform::Text();
}

ErlType GetErlArray(const ErlArray& erlArray, int index) {
  const ErlType& element = erlArray[index];
  return element.As<ErlArray>() ? element : ErlType();
}

ErlType GetErlList(const ErlArray& erlArray, int index) {
  const ErlType& element = erlArray[index];
  // Nil has a tag of its own. Without this case an empty list would look like a wrong kind.
  if (element.isTag(ErlNullList::TAG)) return ErlList();
  return element.As<ErlList>() ? element : ErlType();
}

}  // namespace TolvekCore::QNUtils
