/*
 * Checks the byte and text forms of the records that developer tools exchange: log entries, SDK
 * payloads, network messages and viewer data. Expected bytes are spelled out by hand, so a change
 * to the order or width of a field fails here. The last tests cover the log lines, which are JSON
 * in plain ASCII and must survive reading and writing again.
 */
#include "devtools/remote/capture/developer_records.h"

#include <gtest/gtest.h>

#include "base/bytes.h"
#include "base/json.h"
#include "devtools/remote/capture/log_forwarding.h"
#include "devtools/remote/capture/log_lines.h"

using namespace RemoteNetDebug;
using platform::FromBytes, platform::ToBytes, RuntimeNet::NetMessageRecord;
using namespace std::string_literals;

namespace {

const Ticks kMorning = ToTicks({2024, 3, 7, 9, 5, 3});

// Gives each number the eight bytes of an int64, whatever its own type.
template <class... Numbers>
std::string Wide(Numbers... numbers) {
  std::string bytes;
  (platform::Put(bytes, std::int64_t(numbers)), ...);
  return bytes;
}

TEST(DeveloperRecords, HaveTheirWireForms) {
  // The enum takes four bytes, and each of these short strings has its length in one byte before
  // it.
  EXPECT_EQ(ToBytes(LogInfo{7, LogType::Exception, "m", "s"}), Wide(7) + "\4\0\0\0\1m\1s"s);
  EXPECT_EQ(ToBytes(SDKNetMonitorData{"C", "J", true, 9, 7, "s"}), "\1C\1J\1\x09\0\0\0"s + Wide(7) + "\1s");

  NetMessageRecord record{true, 1, 2, 3, "c", "s", "k", "x", "t", 4, 5, 6};
  // The order on the wire isn't that of the members: 1, 2, 3 are written as 2, 1, 3, and 4, 5, 6
  // as 4, 6, 5.
  const std::string fields = "\1" + Wide(2, 1, 3) + "\1c\1s\1k" + Wide(4, 6, 5) + "\1x\1t";
  // The last byte tells whether a key-value message follows.
  EXPECT_EQ(ToBytes(record), fields + '\0');
  ErlKVMessage sent("march");
  sent.addValue("to", ErlInt(12));
  record.KVMessage = sent;
  const std::string bytes = ToBytes(record);
  EXPECT_EQ(bytes, fields + '\1' + ToBytes(sent));
  EXPECT_EQ(FromBytes<NetMessageRecord>(bytes).KVMessage.value().Read().getValue("to").ValueInt(), 12);
  // Every shortened form must throw, wherever the cut falls, rather than yield a half-filled
  // record.
  for (std::size_t size = 0; size < bytes.size(); ++size)
    EXPECT_THROW(FromBytes<NetMessageRecord>(bytes.substr(0, size)), platform::EndOfData) << size;
}

TEST(DeveloperRecords, ALineReadsAsText) {
  EXPECT_EQ(
      (LogInfo{kMorning, LogType::Error, "a\nb", "c\nd"}.ToString()),
      "Thursday, 07 March 2024 09:05:03\n"
      "{\"Type\":\"Error\",\"Message\":\"a\\nb\",\"logTrace\":\"c\nd\",\"Time\":\"03/07/2024 09:05:03\"}");
}

TEST(DeveloperRecords, AnSdkPayloadHasHeadAndContent) {
  // Without a head member, or when the JSON isn't an object, the content is the whole text. Once
  // there is a head, the body must be a string, otherwise GetContent throws.
  const struct {
    const char *json, *head, *content;  // null content: GetContent throws
  } cases[] = {{"", "", ""},
               {R"({"head":"login","body":"{\"a\":1}"})", "login", R"({"a":1})"},
               {R"({"head":{},"body":"b"})", "", "b"},
               {R"({"body": "b"})", "", R"({"body": "b"})"},
               {R"(["head"])", "", R"(["head"])"},
               {R"({"head":"h","body":{}})", "h", nullptr},
               {R"({"head":"h"})", "h", nullptr},
               {R"("head" and more)", "", nullptr}};
  for (const auto& [json, head, content] : cases) {
    SCOPED_TRACE(json);
    const SDKNetMonitorData record{.JsonData = json};
    EXPECT_EQ(record.GetHead(), head);
    if (content)
      EXPECT_EQ(record.GetContent(), content);
    else
      EXPECT_THROW(record.GetContent(), platform::JsonError);
  }
}

TEST(DeveloperRecords, AViewersRecordIsNeverWrittenWithoutTitle) {
  using DebugPlus::DebugCore, DebugPlus::DebugData;
  std::vector<DebugData> got;
  // No handler is set yet, so this record reaches nobody and the count below stays at 1.
  DebugCore::LogError("unheard", "", "", "");
  DebugCore::ReceveHandle = [&](const DebugData& data) { got.push_back(data); };
  DebugCore::LogWarning("", "j", "s", "t");
  // The handler refers to the local list, so it must be gone before the test returns.
  DebugCore::ReceveHandle = nullptr;
  ASSERT_EQ(got.size(), 1u);
  EXPECT_EQ(ToBytes(got[0]), "\1j\4Null" + Wide(got[0].timeData) + "\2\0\0\0\1s\1t"s);
  EXPECT_EQ(got[0].title, "Null");
}

TEST(LogLines, AreJsonInAsciiAndReadBack) {
  std::string line;
  // The absent CMD becomes null, the slash stays as it is, and the emoji, being outside the 16-bit
  // range, becomes two escapes.
  AppendLine(line, SmallSDKRecord{{}, "\b\t\n\f\r\"\\/ ~\x7F\1é错😀", true, -1, kMorning, ""});
  EXPECT_EQ(line, R"({"CMD":null,"JsonData":"\b\t\n\f\r\"\\/ ~\u007F\u0001\u00E9\u9519\uD83D\uDE00",)"
                  R"("IsUpMessage":true,"cmd":-1,"Time":"03/07/2024 09:05:03","StackTrace":""})");
  std::string again;
  AppendLine(again, ReadLine<SmallSDKRecord>(line));
  EXPECT_EQ(again, line);
  EXPECT_THROW(ReadLine<SmallSDKRecord>(R"({"Time":"soon"})"), platform::JsonError);
}

TEST(LogLines, EscapeACharacterWhereverItStands) {
  const auto escaped = [](std::string_view text) {
    std::string out;
    AppendEscaped(out, text);
    return out;
  };
  const std::pair<std::string, std::string> cases[] = {{"\"", "\\\""},      {"\\", "\\\\"},
                                                       {"\x1F", "\\u001F"}, {"\x7F", "\\u007F"},
                                                       {"\xFF", "\\uFFFD"}, {"😀", "\\uD83D\\uDE00"}};
  for (const auto& [special, form] : cases) {
    // Moving the character through 1040 positions puts it on either side of, and across, block
    // boundaries at which an implementation might split the text.
    for (std::size_t at = 0; at < 1040; ++at) {
      const std::string before(at, 'a'), behind(20, '~');
      ASSERT_EQ(escaped(before + special + behind), before + form + behind);
    }
  }
  // 1023 control characters and the emoji's two halves make 1025 escapes of six characters each.
  EXPECT_EQ(escaped(std::string(1023, '\1') + "😀").size(), 1025u * 6);
}

}  // namespace
