// A configuration row as real sheets have them: 45 fields, half of the integers small. Ids rise in steps
// of 7.
#pragma once

#include <string>

#include "base/codec.h"

struct BenchRow : platform::Object {
  std::int64_t id = 0;
  std::int32_t i0 = 0, i1 = 0, i2 = 0, i3 = 0, i4 = 0, i5 = 0, i6 = 0, i7 = 0, i8 = 0, i9 = 0, i10 = 0,
               i11 = 0, i12 = 0, i13 = 0, i14 = 0, i15 = 0, i16 = 0, i17 = 0, i18 = 0, i19 = 0, i20 = 0,
               i21 = 0;
  double d0 = 0, d1 = 0, d2 = 0, d3 = 0, d4 = 0, d5 = 0, d6 = 0, d7 = 0;
  platform::Text t0, t1, t2, t3, t4, t5;
  platform::Array<std::int32_t> l0, l1, l2, l3, l4, l5, l6, l7;
};

std::string BenchRows(int count);  // their stored bytes, one after the other
