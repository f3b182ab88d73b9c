/*
 * Checks CharBuffer, a growing buffer of UTF-16 units with a read offset and a write top. append
 * takes many types and grows the buffer, whereas write stays within the capacity. The last test
 * compares whole error texts, whose brackets hold top, offset and capacity.
 */
#include "core/dormant/char_buffer.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>

namespace TolvekCore {
namespace {

using Chars = CharBuffer::Chars;

TEST(CharBuffer, AppendsAnything) {
  CharBuffer buffer;
  buffer.append(true).append(false);
  EXPECT_EQ(buffer.top(), 9);
  buffer.append(std::numeric_limits<int>::min()).append(u'中').append("😀").append(2.5).append("");
  // A null pointer, an absent text and a null array each append the word null.
  buffer.append(nullptr).append(platform::Text()).append(Chars()).append(Chars{u'x', u'y', u'z'}, 1, 2);
  EXPECT_EQ(buffer.getString(), "truefalse-2147483648中😀2.5nullnullnullyz");
  // 9 + 11 + 1 + 2 + 3 + 12 + 2 = 40, with the emoji counting as two units.
  EXPECT_EQ(buffer.length(), 40) << "in UTF-16 units";
  EXPECT_EQ(buffer.ToString(), "TolvekCore.CharBuffer[40,0,65]");

  // getArray gives the whole storage of 65 units, not just the 40 written, hence 40 + 65 = 105.
  buffer.append(buffer.getArray());
  EXPECT_EQ(buffer.top(), 105) << "of itself, while it grows";
}

TEST(CharBuffer, ReadsWhatWasWritten) {
  CharBuffer buffer("abc"), same("abc");
  // Each step multiplies by 31 and adds a unit: (97 * 31 + 98) * 31 + 99 = 96354.
  EXPECT_EQ(buffer.hashCode(), 96354);
  EXPECT_EQ(buffer.read(), u'a');
  Chars two{u'-', u'-', u'-'};
  buffer.read(two, 1, 2);
  EXPECT_TRUE(two[0] == u'-' && two[1] == u'b' && two[2] == u'c');
  EXPECT_THROW(buffer.read(), platform::EndOfData);
  EXPECT_THROW(buffer.read(two, 0, 1), platform::EndOfData);
  EXPECT_EQ(buffer.offset(), 3);
  // equals compares what is unread, so the consumed buffer differs until its offset returns to 0.
  EXPECT_FALSE(buffer.equals(same));
  buffer.setOffset(0);
  EXPECT_TRUE(buffer.equals(same));

  CharBuffer small(1);
  small.write(u'a');
  EXPECT_THROW(small.write(u'b'), std::out_of_range) << "does not grow";
  EXPECT_EQ(small.getString(), "a");
  small.setCapacity(100);
  // Doubling and adding one from 1 gives 3, 7, 15, 31, 63 and 127, the first to reach 100.
  EXPECT_EQ(small.capacity(), 127);

  Chars shared{u'a', u'b', u'c'};
  // Start 1 and length 1 put the top at 2, so the write lands in shared[2]: the array is wrapped,
  // not copied.
  CharBuffer wrapped(shared, 1, 1);
  wrapped.write(u'x');
  EXPECT_EQ(shared[2], u'x');
  EXPECT_EQ(wrapped.toArray().size(), 2);
}

TEST(CharBuffer, Misuse) {
  const std::pair<std::function<void()>, const char*> cases[] = {
      {[] { CharBuffer(0); }, "TolvekCore.CharBuffer[0,0,0] <init>, invalid capatity:0"},
      {[] { CharBuffer{Chars()}; }, "TolvekCore.CharBuffer[0,0,0] <init>, null data"},
      {[] { CharBuffer(Chars{u'a'}, 2, 0); }, "TolvekCore.CharBuffer[1,0,1] <init>, invalid index:2"},
      {[] { CharBuffer(Chars{u'a'}, 1, 1); }, "TolvekCore.CharBuffer[1,0,1] <init>, invalid length:1"},
      {[] { CharBuffer().setTop(-1); }, "TolvekCore.CharBuffer[0,0,32] setTop, invalid top:-1"},
      {[] { CharBuffer().setOffset(1); }, "TolvekCore.CharBuffer[0,0,32] setOffset, invalid offset:1"},
  };
  for (const auto& [misuse, message] : cases) {
    try {
      misuse();
      // Reached only if nothing was thrown; it records the failure and lets the remaining cases
      // run.
      ADD_FAILURE() << message;
    } catch (const std::invalid_argument& error) {
      EXPECT_STREQ(error.what(), message);
    }
  }
}

}  // namespace
}  // namespace TolvekCore
