/*
 * Checks a set of unrelated helpers: property texts, hexadecimal, sorting, enum masks and objects
 * stored as bytes. The small types declared between the tests carry the descriptions that the enum
 * and object helpers look up by type. Expected values are exact, including the order of results,
 * because callers can observe it.
 */
#include "core/dormant/qn_utils.h"

#include <gtest/gtest.h>

#include "base/bytes.h"

namespace TolvekCore::QNUtils {
namespace {

// A bare number replaces the current value and a signed one is added to it. One percent sign takes
// a share of the base, two a share of the current value: +10% gives 100 + 5 = 105, while -10%%
// gives 200 - 20 = 180. Shares are rounded with halves going to the even number, so 2.5 becomes 2
// and 7.5 becomes 8; plain numbers keep their fraction.
TEST(QNUtils, PropertyTexts) {
  const struct {
    const char* text;
    double now, base, result;
  } cases[] = {
      {"7", 200, 50, 7},   {"+7", 200, 50, 207},   {"-7", 200, 50, 193},
      {"10%", 200, 50, 5}, {"+10%", 100, 50, 105}, {"-10%%", 200, 50, 180},
      {"5%", 0, 50, 2},    {"15%", 0, 50, 8},      {"1.5", 0, 0, 1.5},
  };
  for (const auto& c : cases) EXPECT_EQ(PropFormat(c.text, c.now, c.base, 0.01), c.result) << c.text;
  // The sum keeps the percent sign of the first text; the second must be a bare number.
  EXPECT_EQ(PropAdd("5%", "10"), "15%");
  EXPECT_EQ(PropAdd("1.5", "-2"), "-0.5");
  EXPECT_THROW(PropFormat("a", 1, 1, 1), std::invalid_argument);
  EXPECT_THROW(PropAdd("1", "5%"), std::invalid_argument);
}

TEST(QNUtils, Hexadecimal) {
  const std::vector<std::uint8_t> bytes{0x0A, 0xFF};
  EXPECT_EQ(ToHexString(bytes), "0A FF ");
  EXPECT_EQ(FromHexString("0A FF "), bytes);
  EXPECT_TRUE(FromHexString("").empty());
  // Strict form: exactly two digits and one space for each byte.
  for (const char* text : {"G0 ", "100 ", "0A  ", "-1 "})
    EXPECT_THROW(FromHexString(text), std::invalid_argument);
}

TEST(QNUtils, OrderIsPartOfTheResult) {
  struct Unit {
    int key, id;
    bool operator==(const Unit&) const = default;
  };
  int asked = 0;
  std::vector<Unit> units{{3, 0}, {1, 1}, {3, 2}, {1, 3}, {2, 4}};
  // A positive result swaps two items and zero leaves them, which keeps equal keys in their old
  // order. Five items always cost 5 * 4 / 2 = 10 comparisons.
  BubbleSort(units, [&](const Unit& a, const Unit& b) { return ++asked, a.key - b.key; });
  EXPECT_EQ(units, (std::vector<Unit>{{1, 1}, {1, 3}, {2, 4}, {3, 0}, {3, 2}}));
  EXPECT_EQ(asked, 10);

  platform::Array<int> numbers{3, 1, 2};
  // A bool serves as the result here: true counts as 1 and swaps, so the larger numbers come
  // first.
  BubbleSort(numbers, [](int left, int right) { return left < right; });
  EXPECT_TRUE(numbers[0] == 3 && numbers[1] == 2 && numbers[2] == 1);

  std::vector<int> shuffled(100);
  for (int i = 0; i < 100; ++i) shuffled[std::size_t(i)] = i;
  std::vector<int> sorted = shuffled;
  RamdomSort(shuffled);
  EXPECT_TRUE(std::ranges::is_permutation(shuffled, sorted) && shuffled != sorted);
}

enum class EFlag : std::uint32_t { High = 0x80000000, None = 0, A = 1, B = 2 };
DESCRIBE_ENUM(EFlag, High, None, A, B)

TEST(QNUtils, Masks) {
  EXPECT_EQ(CombineMask2(platform::Array<EFlag>{EFlag::High}), 0x80000000u);
  // Sorted by unsigned value, not by declaration, so High comes last. None is included because its
  // zero bits are contained in any mask.
  EXPECT_EQ(MaskToEnums<EFlag>(0x80000001), (std::vector{EFlag::None, EFlag::A, EFlag::High}));
  EXPECT_EQ(EnumParse<EFlag>("B"), EFlag::B);
  EXPECT_EQ(StringEnumParse(EFlag::B), "B");
  EXPECT_THROW(EnumParse<EFlag>("b"), std::invalid_argument);
}

struct Row : platform::SharedObject {
  std::int32_t id = 0;
};
struct NamedRow : Row {
  std::string name;
};
struct Bomb : platform::SharedObject {
  // Counts constructions, which reveals whether reading bytes creates an object before its type is
  // checked.
  Bomb() { ++made; }
  static inline int made = 0;
};
DESCRIBE(Row, platform::SharedObject) { FIELDS(id); }
DESCRIBE(NamedRow, Row) { FIELDS(name); }
DESCRIBE(Bomb, platform::SharedObject) {}

struct Owned : platform::Object {
  int id = 0;
};
DESCRIBE(Owned) { FIELDS(id); }

TEST(QNUtils, ObjectsAsBytes) {
  NamedRow row;
  row.id = 7;
  row.name = "中";
  const platform::Text bytes = DoSerializeObject(&row);
  const auto back = DoDeserializeObject<Row>(bytes);
  // The bytes carry the real type, so asking for a Row still brings back a NamedRow with its name.
  ASSERT_TRUE(dynamic_cast<NamedRow*>(back.Get()));
  EXPECT_EQ(back->id, 7);
  EXPECT_EQ(static_cast<NamedRow&>(*back).name, "中");

  EXPECT_FALSE(DoSerializeObject(nullptr));
  EXPECT_FALSE(DoDeserializeObject<Row>({}));
  EXPECT_THROW(DoDeserializeObject<Row>(bytes.View().substr(0, bytes.View().size() - 1)),
               platform::EndOfData);
  const platform::Text bomb = DoSerializeObject(platform::Make<Bomb>().Get());
  EXPECT_THROW(DoDeserializeObject<Row>(bomb), std::bad_cast);
  // The one construction is the Make above; the wrong type was refused before a second could
  // happen.
  EXPECT_EQ(Bomb::made, 1) << "nothing is made that was not asked for";
  const Owned owned;
  // Owned can be written, but it is not a SharedObject and is refused on reading.
  EXPECT_THROW(DoDeserializeObject(DoSerializeObject(&owned), platform::TypeOf<Owned>()), std::runtime_error);
}

}  // namespace
}  // namespace TolvekCore::QNUtils
