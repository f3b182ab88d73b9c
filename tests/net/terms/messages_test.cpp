/*
 * Writes messages to bytes and reads them back, checking the exact wire form, the limits of its
 * length fields and how much of a damaged message survives. A message is its command followed by
 * keys, each with a length and a value. Reading is lenient where writing is strict: a bad value or
 * a cut end costs as little as possible, while a message that cannot be written leaves the buffer
 * empty. The texts made for logs are checked for secrets as well.
 */
#include "net/terms/messages.h"

#include <gtest/gtest.h>

#include "base/error_of.h"
#include "base/secrets.h"
#include "net/terms/message_parser.h"
#include "support/caught_game_log.h"
#include "support/hex.h"

using TolvekCore::ByteBuffer;

namespace {

std::string Written(const ErlKVMessage& message) {
  ByteBuffer data;
  message.bytesWrite(data);
  return data.toArray();
}
ErlKVMessage Read(std::string bytes) {
  ByteBuffer data(std::move(bytes));
  ErlKVMessage message;
  message.bytesRead(data);
  return message;
}

TEST(Messages, WireForm) {
  ErlKVMessage message("login");
  message.addValue("a", ErlString("first"));
  message.addValue("t", ErlArray::Of(ErlByte(5)));
  message.addValue("s", ErlString("ok"));
  message.addValue("n", {});
  message.addValue("", ErlInt(7));
  // A second value for a key replaces the first but keeps its place, so a is still written first,
  // now as the int 1.
  message.addValue("a", ErlInt(1));
  // A text that is a whole value has no length of its own: 00 03 already covers 6B and the two
  // letters. Only the tuple gets the version byte 83.
  EXPECT_EQ(Hex(Written(message)),
            "05 6C 6F 67 69 6E "
            "01 61 00 05 62 00 00 00 01 "
            "01 74 00 05 83 68 01 61 05 "
            "01 73 00 03 6B 6F 6B "
            "01 6E 00 01 6A "
            "00 00 05 62 00 00 00 07");

  const ErlKVMessage read = Read(Written(message));
  EXPECT_EQ(read.receiveState(), "login");
  // The id is the value under the empty key.
  EXPECT_EQ(read.id(), 7);
  EXPECT_EQ(read.toString(), "[_cmd=login,_key=[a,t,s,n,],_value=[1,{5},ok,,7]]");
  EXPECT_EQ(ErlKVMessage("x").getPort(), 0);
}

// The tuple takes 70006 bytes: the version byte, a tag, a four-byte count and 70000 times 6A. Two
// bytes can tell 65535 at most, so the reader has to find the next key from the tuple itself.
TEST(Messages, ATupleMayBeLargerThanItsLengthTells) {
  ErlKVMessage message;
  message.addValue("large", ErlArray(70000));
  message.addValue("next", ErlInt(1));
  const ErlKVMessage read = Read(Written(message));
  EXPECT_EQ(read.getValue("large").Length(), 70000);
  EXPECT_EQ(read.getValue("next").ValueInt(), 1);
}

// A key's length has one byte, so 256 is one too many. The 65535 letters fail because the tag 6B
// makes the value 65536 bytes long.
TEST(Messages, WriteNothingWhenTheyCannotBeSent) {
  const struct {
    std::string key;
    ErlType value;
    std::string_view error;
  } cases[] = {
      {std::string(256, 'k'), {}, "key too long to send: "},
      {"k", ErlString(std::string(65535, 'a')), "value too long to send: k"},
      {"k", ErlDouble(1), "不支持ErlDouble"},
  };
  for (const auto& c : cases) {
    ErlKVMessage message("cmd");
    message.addValue(c.key, c.value);
    ByteBuffer data;
    EXPECT_EQ(ErrorOf([&] { message.bytesWrite(data); }).value().substr(0, c.error.size()), c.error);
    // The command comes before the keys, so a failure in a value must also take back what was
    // written ahead of it.
    EXPECT_EQ(data.length(), 0);
  }
}

TEST(Messages, AnUnknownKindCostsOnlyItsOwnValue) {
  const struct {
    std::string_view value, read;
  } cases[] = {
      {"00 01 6A", ""},  // nil, as the client writes it
      {"00 00", ""},  // nothing at all
      {"00 03 46 01 02", ""},  // an unknown kind of number
      {"00 03 83 61 05", ""},  // a small number after a version byte
      {"00 07 83 68 03 61 05 46 01", "{5,}"},  // an unknown kind inside a tuple
  };
  for (const auto& c : cases) {
    // Puts the value under a and follows it with b = 7. Reading b correctly shows that the reader
    // went on where a's length says, however little of a it understood.
    const ErlKVMessage message = Read(FromHex("00 01 61 " + std::string(c.value) + " 01 62 00 02 61 07"));
    EXPECT_EQ(message.Pairs().size(), 2u) << c.value;
    EXPECT_EQ(message.getValue("a").getValueString(), c.read) << c.value;
    EXPECT_EQ(message.getValue("b").ValueInt(), 7) << c.value;
  }
}

TEST(Messages, KeepWhatCameBeforeAnError) {
  // The value of b claims 9 bytes and has 2. Reading stops there without an exception, and a keeps
  // its 7.
  const ErlKVMessage message = Read(FromHex("00 01 61 00 02 61 07 01 62 00 09 6B 61"));
  EXPECT_EQ(message.toJsonString(), "{\"a:7}");
}

// Repeats count toward the limit on keys read, although they end up as one key: after 5000 times
// a, the b that follows is no longer taken.
TEST(Messages, ARepeatedKeyCountsEachTime) {
  std::string bytes = FromHex("00");
  for (int i = 0; i < 5000; ++i) bytes += FromHex("01 61 00 02 61 07");
  const ErlKVMessage message = Read(bytes + FromHex("01 62 00 02 61 08"));
  EXPECT_EQ(message.toJsonString(), "{\"a:7}");
}

// The header is the state, then the keys id and cmd in that order. An id that is not a number
// gives 0; starting from 5 shows that it was really set.
TEST(Messages, ReplyHeader) {
  const std::string_view cmd = " 03 63 6D 64 00 03 6B 68 69 01 78";  // "hi", then the next key
  const struct {
    std::string_view id;
    int read;
  } cases[] = {{"00 02 61 07", 7}, {"00 05 62 FF FF FF FF", -1}, {"00 03 6B 31 32", 0}};
  for (const auto& c : cases) {
    ByteBuffer data(FromHex("04 72 5F 6F 6B 02 69 64 " + std::string(c.id) + std::string(cmd)));
    std::string state, command;
    int id = 5;
    ErlKVMessage::ReadMessageHeader(data, state, id, command);
    EXPECT_EQ(state, "r_ok");
    EXPECT_EQ(id, c.read);
    EXPECT_EQ(command, "hi");
    // Only 01 78 is left, so the next reader starts exactly at the following key.
    EXPECT_EQ(data.length(), 2);
  }
  // Here cmd stands where id must be, which is an error, unlike an id of the wrong kind.
  ByteBuffer data(FromHex("00" + std::string(cmd)));
  std::string state, command;
  int id = 0;
  EXPECT_EQ(ErrorOf([&] { ErlKVMessage::ReadMessageHeader(data, state, id, command); }),
            "未找到消息关键字段:id");
}

// The tuple holds three one-letter lists that are read as texts. The log gets one line with the
// count 3, not three lines, both from the message reader and from the conversion to Lua.
TEST(Messages, ListsAreReportedTogether) {
  constexpr std::string_view kThree =
      "01 61 00 1B 83 68 03 6C 00 00 00 01 61 41 6A 6C 00 00 00 01 61 42 6A 6C 00 00 00 01 61 43 6A";
  CaughtGameLog log;
  Read(FromHex("00 " + std::string(kThree)));
  EXPECT_EQ(log.Take(), "Fatal:需要服务器处理字符串:3\n");
  ByteBuffer data(FromHex(kThree));
  std::string key, builder;
  EXPECT_EQ(TolvekCore::erlnet::ErlMessageParser::ToLuaTable(data, key, builder), R"(return {"A","B","C"})");
  EXPECT_EQ(log.Take(), "Fatal:需要服务器处理字符串:3\n");
}

TEST(Messages, SecretsDoNotShow) {
  // IsSecret is shared by the whole process, so the earlier one is kept and put back at the end.
  const auto before = std::exchange(Secrets::IsSecret, [](std::string_view key) { return key == "token"; });
  ErlKVMessage message("login");
  message.addValue("name", ErlString("Ann"));
  message.addValue("token", ErlString("secret"));
  message.addValue("msg", ErlArray::Of(ErlArray::Of(ErlAtom("token"), ErlString("secret")), ErlInt(1)));
  // A secret is hidden under its own key and also in a tuple that starts with the key's name,
  // however deep the tuple lies. The value itself stays readable through getValue.
  EXPECT_EQ(message.toJsonString(), "{name:Ann\",token:***\",\"msg:[{token,***},1]}");
  EXPECT_EQ(message.toString().find("secret"), std::string::npos);
  EXPECT_EQ(message.getValue("token").ValueString(), "secret");

  CaughtGameLog log;
  Read(FromHex("00 05 74 6F 6B 65 6E 00 0B 83 6C 00 00 00 02 61 71 61 7A 6A"));  // token: the list "qz"
  // The report about lists gives only a count, so the token's text does not get into the log.
  EXPECT_EQ(log.text, "Fatal:需要服务器处理字符串:1\n");

  // An escaped quote does not end a secret, and a nested table is hidden whole. The name inside a
  // longer text, or with no value after it in its own table, hides nothing. Source that breaks off
  // within a secret loses all that follows the key.
  const struct {
    std::string_view source, shown;
  } cases[] = {
      {R"(return {{"token","a\"},b"},{"gold",5}})", R"(return {{"token","***"},{"gold",5}})"},
      {R"(return {{"token",{1,{"a"}}},{"token",-7,"b"}})", R"(return {{"token","***"},{"token","***","b"}})"},
      {R"(return {"a {\"token\",5","token",{"token"}})", R"(return {"a {\"token\",5","token",{"token"}})"},
      {R"(return {{"token",{1,)", R"(return {{"token","***")"},
      {"", ""},
  };
  for (const auto& c : cases) EXPECT_EQ(Secrets::LeaveOut(c.source), c.shown);
  Secrets::IsSecret = before;
}

}  // namespace
