#include <gtest/gtest.h>

#include <random>

#include "base/codec.h"
#include "base/error_of.h"
#include "devtools/remote/link/commands.h"
#include "support/hex.h"

namespace RemoteNetDebug {
namespace {

using platform::ToBytes;

TEST(LinkRecords, HaveTheirWireForms) {
  const AmbrelComponent component{{7, "C"}, true, false, {{"T", "n", true, {PrimitiveValue{5}}}}};
  const std::string update = "01 00 00 00 02 00 00 00 01 63 01 FF FF FF FF ";
  const std::pair<std::string, std::string> cases[] = {
      {ToBytes(LocalDirector{"R", "/full", {}, {{"a", ".b", "c"}}}),
       "01 52 00 00 00 00 01 00 00 00 01 61 02 2E 62 01 63"},
      {ToBytes(RuntimeLocalSaveLog{.FileName = "n", .FileExtendName = "e", .LogContent = "c"}),
       "01 6E 01 63 01 65"},
      {ToBytes(RuntimeLocalFile{"n", "e", "c", "d", true}), "01 6E 01 63 01 65 01 64 01"},
      {ToBytes(DownLoadMultiFileName{"d", {{"f"}}}), "01 64 01 00 00 00 01 66"},
      {ToBytes(UserInfoData()), "00 00 00 00 00"},
      {ToBytes(CacheUnionData()), "00 00 00 00 00 00 00 00 00 00 00 00"},
      {ToBytes(CSCapture()), ""},
      {ToBytes(CSGetComponents{3, InspectorMode::Debug}), "03 00 00 00 02"},
      {ToBytes(UpdateGameObjectProperties{3, true, 4, "t", UpdateGameObjectProperties::OperateType::SetTag}),
       "03 00 00 00 01 04 00 00 00 01 74 02"},
      {ToBytes(AmbrelComponents{{{3, "o"}, true, false, true, 4, "t"}}),
       "03 00 00 00 01 6F 01 00 01 04 00 00 00 01 74 00 00 00 00 FF FF FF FF 00 00 00 00"},
      {ToBytes(UpdateComponentProperties{1, 2, "c", true}), update + "00"},
      {ToBytes(UpdateComponentProperties{1, 2, "c", true, -1, component}),
       update + "01 07 00 00 00 01 43 01 00 01 00 00 00 01 54 01 6E 01 00 00 00 00 02 05 00 00 00"}};
  for (const auto& [bytes, hex] : cases) EXPECT_EQ(Hex(bytes), hex);
  EXPECT_TRUE(UserInfoData{.AppVersion = "1.0"}.ToString().starts_with("1.0__X_0_Empty_2"));
}

TEST(LinkRecords, CarryTheDeepestSceneButNoEndlessTree) {
  const auto scenes = [](int levels) {
    AmbrelSceneList list{{{}}};
    for (auto* place = &list.ambrelSceneList[0].gameObjectList; levels--;)
      place = &place->emplace_back().childNodeList;
    return ToBytes(list);
  };
  EXPECT_EQ(ErrorOf([&] { ReadOnTool(CMD::RuntimeInSceneGameObjects, scenes(250) + "ignored"); }),
            std::nullopt);
  EXPECT_EQ(ErrorOf([&] { ReadOnTool(CMD::RuntimeInSceneGameObjects, scenes(500)); }),
            "records nested too deeply");
}

TEST(LinkRecords, CountsWithinEachOtherCannotAllClaimTheRest) {
  std::string payload;  // each of 1000 folders says that it has 100,000 folders in it
  for (int i = 0; i < 1000; ++i) payload += FromHex("00 A0 86 01 00");
  payload.append(150'000, '\0');
  EXPECT_EQ(ErrorOf([&] { ReadOnTool(CMD::LocalFileList, payload); }), "end of data");  // at the second
}

TEST(LinkRecords, DamagedOnesAreReadOrRefused) {
  ListValue list;
  list.Add({PrimitiveValue{u'é'}});
  DictionaryValue map;
  map.Add({EnumValue{"E", "a"}}, {list});
  const AmbrelComponent component{
      {7, "C"}, true, true, {{"T", "m", true, {map}}, {"T", "c", true, {ColorValue()}}}};
  ErlKVMessage login("login");
  login.addValue("id", ErlInt(7));
  const RuntimeNet::NetMessageRecord message{.KVMessage = login};
  const std::pair<CMD, std::string> samples[] = {
      {CMD::OnUpdateComponentProperties, ToBytes(UpdateComponentProperties{.Component = component})},
      {CMD::DownLoadFiles, ToBytes(DownLoadMultiFileName{"d", {{"f"}, {"g"}}})},
      {CMD::RuntimeComponents, ToBytes(AmbrelComponents{{}, -1, {component, component}})},
      {CMD::GetCacheData, ToBytes(CacheUnionData{{{}}, {message}, {{}}})},
      {CMD::LocalFileList, ToBytes(LocalDirector{"R", "", {{"a"}, {"b"}}, {{}}})}};
  std::minstd_rand random(1);
  int refused = 0;
  for (const auto& [cmd, whole] : samples) {
    const auto read = [cmd](std::string_view bytes) {
      const bool forDevice = cmd == CMD::OnUpdateComponentProperties || cmd == CMD::DownLoadFiles;
      return ErrorOf([&] { forDevice ? void(ReadOnDevice(cmd, bytes)) : void(ReadOnTool(cmd, bytes)); });
    };
    EXPECT_EQ(read(whole), std::nullopt);
    for (std::size_t size = 0; size < whole.size(); ++size) EXPECT_TRUE(read(whole.substr(0, size)));
    for (int round = 0; round < 1000; ++round) {
      std::string bytes = whole;
      for (int i = 0; i < 2; ++i) {
        const std::size_t at = random() % bytes.size();
        bytes[at] = char(random() >> 8);
      }
      refused += read(bytes).has_value();
    }
  }
  EXPECT_GT(refused, 1000);
}

TEST(DateTexts, AreWrittenAndReadBack) {
  const Ticks time = 638'453'991'030'421'000;
  EXPECT_EQ(RemoteNetHelper::FormatDateTime(time, true), "[09:05:03.042]");
  EXPECT_EQ(RemoteNetHelper::FormatDateTime(time, false), "24-03-07 09:05:03:0421");
  EXPECT_EQ(DateTexts::Day(time), "2024-03-07");
  EXPECT_EQ(DateTexts::General(-5), "01/01/0001 00:00:00");
  for (const char* text : {"03/07/2024 09:05:03", "Thursday, 07 March 2024 09:05:03"})
    EXPECT_EQ(DateTexts::Parse(text), time - 421'000) << text;
  for (const char* text :
       {"", "02/30/2024 09:05:03", "03/07/2024 09:05:03 x", "Monday, 07 Smarch 2024 09:05:03"})
    EXPECT_FALSE(DateTexts::Parse(text)) << text;
  EXPECT_EQ(RemoteNetHelper::TryWrapSearchTextText("a Boom", "bOO"), "a <color=#ffffff><B>Boo</B></color>m");
}

}  // namespace
}  // namespace RemoteNetDebug
