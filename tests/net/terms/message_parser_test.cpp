/*
 * Turns the bytes of one key and value into Lua source and checks it in two ways: against the
 * exact text expected, and by letting Lua load it and hand back the value. Received text must stay
 * data inside its quotes, whatever characters it has. Bytes that cannot be told apart, run short
 * or nest too deeply must give an exception instead of partial source.
 */
#include "net/terms/message_parser.h"

#include <gtest/gtest.h>

#include "base/error_of.h"
#include "net/terms/terms.h"
#include "platform/script/scripts.h"
#include "support/hex.h"

using TolvekCore::ByteBuffer;
using TolvekCore::erlnet::ErlMessageParser;

namespace {

struct Converted {
  std::string key, text;
};
// Takes hex for a key with its one-byte length, then a value with its two-byte length, and keeps
// both the key and the source.
Converted Convert(std::string_view pair) {
  ByteBuffer data(FromHex(pair));
  Converted result;
  std::string builder;
  result.text = ErlMessageParser::ToLuaTable(data, result.key, builder);
  return result;
}

// Quotes, backslashes and line feeds are escaped, a carriage return is dropped, and a byte that is
// not valid UTF-8 becomes U+FFFD. A list of character codes becomes a text: 4F60 and 597D give 你好.
// An empty value 6A is an empty table alone, but an empty text after the version byte 83.
TEST(MessageParser, GivesLuaSource) {
  const struct {
    std::string_view value;
    std::string text;
  } cases[] = {
      {"00 05 62 00 00 00 2A", "return 42"},
      {"00 05 62 80 00 00 00", "return -2147483648"},
      {"00 0B 6E 08 01 00 00 00 00 00 00 00 80", "return -9223372036854775808"},
      {"00 0A 83 68 02 61 01 6B 00 02 68 69", "return {1,\"hi\"}"},
      {"00 04 6B 61 0A 62", "return \"a\\nb\""},
      {"00 07 6B 22 5C 0D 00 FF E4", "return \"\\\"\\\\" + std::string(1, '\0') + "\uFFFD\uFFFD\""},
      {"00 03 83 68 00", "return {}"},
      {"00 02 83 6A", "return \"\""},
      {"00 01 6A", "return {}"},
      {"00 03 6D 00 FF", "return {0,255}"},
      {"00 01 6D", "return {}"},
      {"00 09 83 68 03 63 6A 83 61 6A", "return {{},\"\",{}}"},
      {"00 11 83 6C 00 00 00 02 62 00 00 4F 60 62 00 00 59 7D 6A", "return \"你好\""},
      {"00 0B 83 6C 00 00 00 02 61 01 61 02 61", "return 12"},
      {"00 07 83 6C 00 00 00 00 6A", "return {}"},
  };
  for (const auto& c : cases) {
    const Converted result = Convert("03 6D 73 67 " + std::string(c.value));
    EXPECT_EQ(result.key, "msg");
    EXPECT_EQ(result.text, c.text) << c.value;
  }
  // No bytes at all is not an error; it gives no source, not even a return.
  EXPECT_EQ(Convert("").text, "");
}

// In turn: a tuple inside a list (tag 68 is the 104 of the message), bytes as an element, a length
// of 9 with two bytes present, and a tuple that claims 2147483647 elements.
TEST(MessageParser, RefusesWhatItCannotTell) {
  const struct {
    std::string_view value, error;
  } cases[] = {
      {"00 09 83 6C 00 00 00 01 68 00 6A", "未处理的Tag类型:104\n 截止中断时的数据:return "},
      {"00 05 83 68 01 6D 41", "bytes can only be the whole value of a key"},
      {"00 09 6B 61", "end of data"},
      {"00 07 83 69 7F FF FF FF 6A", "end of data"},
  };
  for (const auto& c : cases) EXPECT_EQ(ErrorOf([&] { Convert("01 61 " + std::string(c.value)); }), c.error);
}

TEST(MessageParser, LuaReadsWhatWasSent) {
  platform::OpenScripts();
  // Loads the source as text only and with an empty environment, so a reply that tried to call a
  // global would fail.
  platform::RunScript(R"(
    function read(text) return load(text, 'reply', 't', {})() end
    function first(text) return read(text)[1] end
    function depth(text)
      local t, n = read(text), 0
      while t do t, n = t[1], n + 1 end
      return n
    end)");
  // Writes an empty key, the length 1 and the version byte 131 before the term. The length is 1
  // whatever the term's size, so reading has to follow the term's own bytes.
  const auto textOf = [](const ErlType& term) {
    ByteBuffer data;
    data.writeByte(0);
    data.writeShort(1);
    data.writeByte(131);
    term.normalWrite(data);
    std::string key, builder;
    return std::string(ErlMessageParser::ToLuaTable(data, key, builder));
  };

  const auto first = platform::FindScript<std::string(std::string)>("first");
  // Each text would end the literal or change its meaning if it were pasted in unescaped; \065,
  // for one, must come back as four characters and not as A.
  for (const std::string_view text : {"\"..os.exit()..\"", "\\\" \\n\n\t]]--", "中😀", "\\065\\x41\\z  a"})
    EXPECT_EQ(first(textOf(ErlArray::Of(ErlString(text)))), text);
  EXPECT_EQ(first(textOf(ErlArray::Of(ErlAtom("\"..os.exit()..\"")))), "\"..os.exit()..\"");

  // The empty tuple is level 1 and 149 wrappings make 150, the deepest that is accepted; one more
  // must throw.
  ErlArray deepest;
  for (int i = 1; i < 150; ++i) deepest = ErlArray::Of(deepest);
  EXPECT_EQ(platform::FindScript<int(std::string)>("depth")(textOf(deepest)), 150);
  EXPECT_THROW(textOf(ErlArray::Of(deepest)), std::runtime_error);
  platform::CloseScripts();
}

}  // namespace
