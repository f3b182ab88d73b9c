/*
 * Builds rows of repeatable pseudo-random values and appends the stored bytes of each to one
 * string, by way of the type descriptions given here. The generator is seeded from the row's index
 * alone, so row 5 has the same values whatever the count.
 */
#include "benches/row.h"

using platform::Array, platform::Text;

DESCRIBE(BenchId, platform::Object) { FIELDS(id); }
DESCRIBE(BenchRow, BenchId) { FIELDS(BENCH_COLUMNS); }

namespace {

struct Random {
  std::uint32_t state;
  std::uint32_t operator()(std::uint32_t limit) {
    state = state * 1664525u + 1013904223u;
    // Scales the state to 0 up to limit - 1 by its high bits: a state of 2^31 with limit 100 gives
    // 50.
    return std::uint32_t(std::uint64_t(state) * limit >> 32);
  }
  std::int32_t Small() {
    const bool small = (*this)(2);
    return std::int32_t((*this)(small ? 100 : 2'000'000));
  }
};

}  // namespace

std::string BenchRows(int count) {
  std::string bytes;
  for (int index = 0; index < count; ++index) {
    Random random{std::uint32_t(index) * 2654435761u + 1};
    BenchRow row;
    row.id = 10'000 + 7 * std::int64_t(index);
    // These loops run from the first to the last member of a kind, so fields of one type must stay
    // together in the row.
    for (std::int32_t* value = &row.i0; value <= &row.i21; ++value) *value = random.Small();
    for (double* value = &row.d0; value <= &row.d7; ++value) *value = random(100'000) / 1000.0;
    for (Text* text = &row.t0; text <= &row.t5; ++text) {
      std::string value = "Battle/Effect/hero_" + std::to_string(random.Small());
      *text = Text(value.append(random(20), 'x'));
    }
    for (Array<std::int32_t>* list = &row.l0; list <= &row.l7; ++list) {
      // Zero to four elements, so empty lists occur too.
      std::vector<std::int32_t> values(random(5));
      for (std::int32_t& value : values) value = random.Small();
      std::copy(values.begin(), values.end(), list->Resize(int(values.size())));
    }
    platform::WriteFields(bytes, platform::TypeOf<BenchRow>(), &row);
  }
  return bytes;
}
