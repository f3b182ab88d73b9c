/*
 * Times a table of configs from its bytes to the look-up of a single row. Opened writes a sheet
 * and a map from generated rows and gives them to a registry; its Open can be called again to
 * start from an unloaded table. Shuffled puts the ids out of order, so that look-ups don't walk
 * the table from front to back. The figures differ in what happens before the timing: config.hit
 * loads everything first, while config.first_look and config.open reopen the registry in each
 * timed call.
 */
#include <memory>
#include <numeric>

#include "benches/bench.h"
#include "benches/row.h"
#include "config/registry.h"
#include "config/sheet_writer.h"

using namespace TolvekCore;
using platform::Reader, platform::Text, platform::TypeOf;

using TableRow = BenchRowOn<Config>;
DESCRIBE(TableRow, Config) { FIELDS(BENCH_COLUMNS); }

namespace {

// A registry with one table of `count` rows.
struct Opened {
  Text sheet, map;
  std::vector<std::int64_t> ids;
  platform::Shared<ConfigManagerImpl> registry = platform::Make<ConfigManagerImpl>();

  explicit Opened(int count) {
    const std::string bytes = BenchRows(count);
    // Needed only until the sheet is written. The ids are copied out, because the rows are freed
    // when the constructor ends.
    const std::unique_ptr<TableRow[]> rows(new TableRow[std::size_t(count)]);
    std::vector<const Config*> all;
    SheetMap places;
    Reader in(bytes);
    for (int i = 0; i < count; ++i) {
      ReadFields(in, TypeOf<TableRow>(), &rows[std::size_t(i)]);
      all.push_back(&rows[std::size_t(i)]);
      ids.push_back(all.back()->id);
      // The map leads from a row's id to the hash of its sheet's name, the same "rows" that Open
      // registers.
      places[kGroupKey<TableRow>][ids.back()] = platform::Hash31("rows");
    }
    sheet = WriteSheet(all);
    map = WriteSheetMap(places);
    Open();
  }
  void Open() {
    registry->Reset();
    // The callback keeps a pointer to this object, so an Opened must stay where it is while its
    // registry is in use. It reads the members when called, so a changed sheet or map takes effect
    // at the next Open.
    registry->Initialize([this](std::string_view path) { return path == "map" ? map : sheet; }, "map", false);
    registry->RegisterSheetConfig<TableRow>("rows", false, "rows");
  }
};

struct Shuffled {
  std::vector<std::int64_t> ids;
  explicit Shuffled(std::vector<std::int64_t> all) : ids(std::move(all)) {
    std::uint32_t random = 1;
    // Goes from the end and swaps each place with one at or before it, so every id stays in the
    // list exactly once. The fixed start value gives the same order in each run.
    for (std::size_t i = ids.size(); i > 1; --i) {
      random = random * 1664525u + 1013904223u;
      // Scales the 32-bit number to 0 up to i - 1 without a division: 2^31 with i = 10 gives 5.
      // The product needs 64 bits.
      std::swap(ids[i - 1], ids[std::uint64_t(random) * i >> 32]);
    }
  }
};

}  // namespace

FIGURE("config.row", "ns") {
  const std::string bytes = BenchRows(1000);
  const std::unique_ptr<TableRow[]> rows(new TableRow[1000]);
  return Nanoseconds(
      [&] {
        platform::ArrayChunks chunks;
        Reader in(bytes);
        in.chunks = &chunks;
        for (int i = 0; i < 1000; ++i) ReadFields(in, TypeOf<TableRow>(), &rows[std::size_t(i)]);
        Keep(rows);
      },
      1000);
}
// Opening the sheet, making the objects and freeing the old ones included.
FIGURE("config.first_look", "ns") {
  Opened opened(1000);
  const Shuffled order(opened.ids);
  return Nanoseconds(
      [&] {
        // Part of the timed call, so that the look-ups after it find no objects from the pass
        // before.
        opened.Open();
        for (const std::int64_t id : order.ids) Keep(opened.registry->GetConfigFromDic<TableRow>(id));
      },
      1000);
}
FIGURE("config.hit", "ns") {
  Opened opened(5000);
  const Shuffled order(opened.ids);
  opened.registry->LoadAll(true);
  return Nanoseconds(
      [&] {
        for (const std::int64_t id : order.ids) Keep(opened.registry->GetConfigFromDic<TableRow>(id));
      },
      double(order.ids.size()));
}
FIGURE("config.open", "ms") {
  Opened opened(100'000);
  // Replaced after the constructor's own Open, so the timed ones get this default-made map instead
  // of the one with 100,000 ids.
  opened.map = Text();
  return Nanoseconds([&] {
           opened.Open();
           opened.registry->LoadTable("rows", false);
         }) /
         1e6;
}
