// Elements of a tuple from the server, each by the kind that is expected there.
#pragma once

#include "net/terms/terms.h"

namespace TolvekCore::QNUtils {

platform::Text GetAtom(const ErlArray& erlArray, int index);  // throws std::bad_cast for another kind
std::int32_t GetInt(const ErlArray& erlArray, int index);  // 0 for another kind, a byte or long among them
std::int64_t GetLong(const ErlArray& erlArray, int index);  // 0 for another kind, a byte or int among them
double GetNumber(const ErlArray& erlArray, int index);  // of a byte, int or long; else 0
platform::Text GetString(const ErlArray& erlArray, int index);  // of a text, list or atom; else absent
ErlType GetErlArray(const ErlArray& erlArray, int index);  // none when it is no tuple
ErlType GetErlList(const ErlArray& erlArray, int index);  // nil gives a new list; none for another kind

}  // namespace TolvekCore::QNUtils
