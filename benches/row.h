// A configuration row as real sheets have them: 45 fields, half of the integers small. Ids rise in steps
// of 7.
#pragma once

#include <string>

#include "base/codec.h"

struct BenchId : platform::Object {
  std::int64_t id = 0;
};
template <class Base>  // `Base` has the id
struct BenchRowOn : Base {
  std::int32_t i0 = 0, i1 = 0, i2 = 0, i3 = 0, i4 = 0, i5 = 0, i6 = 0, i7 = 0, i8 = 0, i9 = 0, i10 = 0,
               i11 = 0, i12 = 0, i13 = 0, i14 = 0, i15 = 0, i16 = 0, i17 = 0, i18 = 0, i19 = 0, i20 = 0,
               i21 = 0;
  double d0 = 0, d1 = 0, d2 = 0, d3 = 0, d4 = 0, d5 = 0, d6 = 0, d7 = 0;
  platform::Text t0, t1, t2, t3, t4, t5;
  platform::Array<std::int32_t> l0, l1, l2, l3, l4, l5, l6, l7;
};
using BenchRow = BenchRowOn<BenchId>;
#define BENCH_COLUMNS                                                                                     \
  i0, i1, i2, i3, i4, i5, i6, i7, i8, i9, i10, i11, i12, i13, i14, i15, i16, i17, i18, i19, i20, i21, d0, \
      d1, d2, d3, d4, d5, d6, d7, t0, t1, t2, t3, t4, t5, l0, l1, l2, l3, l4, l5, l6, l7

std::string BenchRows(int count);  // their stored bytes, one after the other
