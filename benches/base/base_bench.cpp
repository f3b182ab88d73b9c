/*
 * Times the reading of rows from packed bytes, and three ways to reach the same addition: a plain
 * method, one that passes HOTFIX first, and a delegate. The three share PerCall, which makes 1000
 * calls for each timed act, so their figures can be compared directly.
 */
#include "base/codec.h"
#include "base/delegate.h"
#include "base/hotfix.h"
#include "benches/bench.h"
#include "benches/row.h"

using namespace platform;

FIGURE("base.row", "ns") {
  const std::string bytes = BenchRows(1000);
  std::vector<BenchRow> rows(1000);
  return Nanoseconds(
      [&] {
        // Made anew for each pass over the rows, so its construction and destruction are part of
        // the time per row.
        ArrayChunks chunks;
        Reader in(bytes);
        in.chunks = &chunks;
        for (BenchRow& row : rows) ReadFields(in, TypeOf<BenchRow>(), &row);
        Keep(rows);
      },
      1000);
}

struct Counter : SharedObject {
  int count = 0;
  // Without noinline the compiler could fold the loop in PerCall into one sum, and no call would
  // be left to time.
  [[gnu::noinline]] int Plain(int n) { return count += n; }
  [[gnu::noinline]] int Fixable(int n) {
    HOTFIX(this, n);
    return count += n;
  }
};

template <class F>
static double PerCall(F call) {
  return Nanoseconds(
      [&] {
        for (int i = 0; i < 1000; ++i) call(i);
      },
      1000);
}
FIGURE("base.method", "ns") {
  const auto counter = Make<Counter>();
  return PerCall([object = counter.Get()](int i) { object->Plain(i); });
}
FIGURE("base.method_open_to_hotfix", "ns") {
  const auto counter = Make<Counter>();
  return PerCall([object = counter.Get()](int i) { object->Fixable(i); });
}
FIGURE("base.delegate", "ns") {
  const auto counter = Make<Counter>();
  const Delegate<int(int)> delegate(counter.Get(), &Counter::Plain);
  return PerCall([&](int i) { delegate(i); });
}
