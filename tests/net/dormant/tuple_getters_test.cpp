/*
 * Reads one tuple, with a different kind of element at each place, through every getter and
 * compares the answers with tables indexed by place. A getter gives 0, null or an empty handle for
 * a kind it does not serve; GetAtom alone throws on a wrong kind.
 */
#include "net/dormant/tuple_getters.h"

#include <gtest/gtest.h>

namespace TolvekCore::QNUtils {
namespace {

TEST(TupleGetters, ElementsByKind) {
  ErlList list;
  list.Add(ErlByte('a'));
  list.Add(ErlInt(u'中'));
  ErlArray tuple(1);  // one place, still empty
  const ErlType elements[] = {ErlByte(1),    ErlInt(-2), ErlLong(1ll << 40), ErlString("中"),
                              ErlAtom("ok"), list,       ErlNullList(),      ErlArray::Of(ErlInt(7))};
  for (const ErlType& element : elements) tuple.Add(element);

  // The int and long getters do not convert between kinds: GetInt gives 0 for the byte at 1 and
  // for the long at 3. GetNumber takes all three kinds.
  const std::int32_t ints[] = {0, 0, -2, 0, 0, 0, 0, 0, 0};
  const std::int64_t longs[] = {0, 0, 0, 1ll << 40, 0, 0, 0, 0, 0};
  const double numbers[] = {0, 1, -2, double(1ll << 40), 0, 0, 0, 0, 0};
  // The list at 6 holds 97 and the code of 中, so it reads as a text; the null list at 7 counts as
  // a list of length 0 but gives no text.
  const platform::Text texts[] = {{}, {}, {}, {}, "中", "ok", "a中", {}, {}};
  for (int i = 0; i < 9; ++i) {
    EXPECT_EQ(GetInt(tuple, i), ints[i]) << i;
    EXPECT_EQ(GetLong(tuple, i), longs[i]) << i;
    EXPECT_EQ(GetNumber(tuple, i), numbers[i]) << i;
    EXPECT_EQ(GetString(tuple, i), texts[i]) << i;
    EXPECT_EQ(bool(GetErlArray(tuple, i)), i == 8) << i;
    EXPECT_EQ(bool(GetErlList(tuple, i)), i == 6 || i == 7) << i;
  }
  EXPECT_EQ(GetAtom(tuple, 5), "ok");
  EXPECT_FALSE(GetAtom(tuple, 0));
  EXPECT_THROW(GetAtom(tuple, 4), std::bad_cast);
  EXPECT_EQ(GetErlArray(tuple, 8)[0].ValueInt(), 7);
  EXPECT_EQ(GetErlList(tuple, 7).Length(), 0);
}

}  // namespace
}  // namespace TolvekCore::QNUtils
