/*
 * Converts binary values to Lua source by the type nodes of a schema, and reads and writes the
 * schema's own binary form. Small nodes built by hand are run over bytes given as hex, with the
 * text or the error as the result, and some results are loaded in Lua to see that the values
 * survive. The schema in DataConvert::ConvertData is shared, so tests that look up classes by name
 * or tag set it first.
 */
#include <gtest/gtest.h>

#include "base/error_of.h"
#include "platform/script/script_table.h"
#include "platform/script/scripts.h"
#include "support/hex.h"
#include "support/stored_battle.h"

namespace {

using namespace BattleNew;
using enum DefineDataType;
using platform::Make;

std::string Converted(const TypeDefineData& node, std::string_view hex) {
  std::string text;
  // substr(7) cuts off the leading "return ". On an error the text stays empty and the message is
  // given back instead, so a case can expect either.
  const auto error = ErrorOf([&] { text = DataConvert::ToLua(&node, FromHex(hex)).substr(7); });
  return error.value_or(text);
}

std::string Repeated(std::string_view piece, int times) {
  std::string text;
  while (times--) text += piece;
  return text;
}

// Runs `chunk` in Lua and asserts `check`, which sees its value as `v`, and `given`.
void ExpectLoads(std::string_view chunk, const std::string& check, std::string_view given = "") {
  platform::OpenScripts();
  platform::ScriptTable::Globals().Set("chunk", chunk);
  platform::ScriptTable::Globals().Set("given", given);
  // The chunk is loaded as text with an empty environment, so it finds no global functions to
  // call. The value of given travels as a global and needs no quoting.
  EXPECT_EQ(ErrorOf([&] {
              platform::RunScript("local v = assert(load(chunk, 'c', 't', {}))() assert(" + check + ")");
            }),
            std::nullopt);
  platform::CloseScripts();
}

TEST(DataConvert, EveryTypeOfValue) {
  DataConvert::ConvertData = DemoSchema();
  const TypeDefineData byte;
  // Short, UShort and Int are varints: AC 02 is 44 + (2 << 7) = 300. UInt and ULong have a fixed
  // width. Before a text or list 01 means present and 02 absent, and a length of -1 counts as
  // empty. An object after 03 carries its tag; after 01 it has none and gets 0. Control characters
  // are escaped with three digits, so the newline before the digit 1 becomes \010 and cannot
  // swallow it.
  const std::tuple<DefineDataType, const char*, const char*> cases[] = {
      {Byte, "FF", "255"},
      {Sbyte, "80", "-128"},
      {Short, "FE FF FF FF 0F", "-2"},
      {UShort, "AC 02", "300"},
      {Int, "80 80 80 80 08", "-2147483648"},
      {UInt, "FF FF FF FF", "4294967295"},
      {Long, "80 80 80 80 80 80 80 80 80 01", "-9223372036854775808"},
      {ULong, "FF FF FF FF FF FF FF FF", "18446744073709551615"},
      {Float, "CD CC CC 3D", "0.1"},
      {Float, "00 00 C8 42", "100"},
      {Float, "95 BF D6 33", "1E-07"},
      {Float, "00 00 C0 7F", "(0/0)"},
      {Float, "00 00 80 FF", "(-1/0)"},
      {Double, "9A 99 99 99 99 99 B9 3F", "0.1"},
      {Double, "00 00 00 00 00 00 F0 7F", "(1/0)"},
      {Boole, "01", "true"},
      {Boole, "02", "false"},
      {String, "02", "{}"},
      {String, "01 FF FF FF FF 0F", R"("")"},
      {String, "01 07 22 5C 0A 31 7F C3 A9", R"("\"\\\0101\127é")"},
      {String, "01 01 FF", "\"\uFFFD\""},
      {Array, "02", "{}"},
      {Array, "01 FF FF FF FF 0F", "{}"},
      {Array, "01 02 05 06", "{5,6}"},
      {Object, "02", "{}"},
      {Object, "01 09", "{0,9}"},
      {Object, "03 0D", "{13}"},
      {Object, "03 0F AC 02 01 01 03 13 01 02", "{15,300,{{19,1,2}}}"},
      {Byte, "", "流数据读取异常"},
      {Array, "01 FF FF FF FF 07 00", "流数据读取异常"},
      {String, "01 FF FF FF FF 07 00", "end of data"},
      {UInt, "01 02", "end of data"},
      {Int, "80 80 80 80 80 00", "int max length 32"},
      {Object, "03 01", "the schema has no class with the tag 1"},
      {DefineDataType(14), "00", "14"}};
  for (const auto& [type, hex, text] : cases)
    EXPECT_EQ(Converted({.DataType = type, .ArrayElement = &byte, .Elements = {&byte}}, hex), text) << hex;
  EXPECT_EQ(Converted({.DataType = Array}, "01 01 00"), "the schema has an array without a type of element");
  EXPECT_EQ(ErrorOf([] { DataConvert::ToLua("Nothing", "x"); }), "the schema has no class Nothing");
}

TEST(DataConvert, RefusesWhatHasNoEnd) {
  TypeDefineData list{.DataType = Array}, chain{.DataType = Object};
  list.ArrayElement = &list;
  chain.Elements = {&chain};
  // Nine lists of one element and an absent tenth give ten pairs of braces. At 50000 levels an
  // error has to come before the recursion exhausts the stack.
  EXPECT_EQ(Converted(list, Repeated("01 01 ", 9) + "00"), Repeated("{", 10) + Repeated("}", 10));
  EXPECT_EQ(Converted(list, Repeated("01 01 ", 50000) + "00"), "values nested too deeply");
  EXPECT_EQ(Converted(chain, Repeated("01 ", 50000) + "00"), "values nested too deeply");
  chain.Base = &chain;
  EXPECT_EQ(Converted(chain, "01 00"), "the bases of a class have no end");
}

TEST(DataConvert, ScriptsGetBackWhatWasWritten) {
  DataConvert::ConvertData = DemoSchema();
  // Slot 1 of an object is its tag and Lua counts from 1, so v[4] is the third field, and the
  // 200th record has the number 199.
  ExpectLoads(DataConvert::ToLua("BattleViewNetData", StoredBattle(200, 5)),
              "#v[4] == 200 and v[4][200][2] == 199 and v[4][1][3][1][4][2] == -20000 and v[7] == 77 and "
              "v[9] == 'Ann' and #v[10] == 0");

  // Closes quotes and long brackets, then runs through the codes 0 to 127 again and again; Lua
  // must still give back the very same bytes.
  std::string hostile = "\"..os.exit()..\"]]", bytes = "\1";
  for (int i = 0; i < 20000; ++i) hostile += char(i % 128);
  platform::PutString(bytes, hostile);
  const TypeDefineData text{.DataType = String};
  ExpectLoads(DataConvert::ToLua(&text, bytes), "v == given", hostile);
}

TEST(Schema, IsReadWrittenAndKept) {
  // B (tag 2) has the base A (tag 1), which comes later, and an array of bytes.
  const std::string bytes = FromHex(
      "02 02 01 01 01 42 0D 01 01 00 01 01 FF FF FF FF 0F 00 0C 00 01 FF FF FF FF 0F 00 00 00 00 00 00 "
      "01 01 41 0D 00 00 00");
  // After the count 2 come the tags 2 and 1, then the nodes. B names its base by position, counted
  // from 0, before that node has been read.
  const auto schema = DataConvert::ConvertData = DataConvert::SchemaOf(bytes);
  EXPECT_EQ(DataConvert::SchemaOf(std::string(bytes)), schema);
  EXPECT_EQ(schema->typesMap[2]->GetTypeDepends(),
            (std::vector<const TypeDefineData*>{schema->typesMap[1], schema->typesMap[2]}));
  // A is asked for, but the tag 2 in the value makes it a B, whose field is the list.
  EXPECT_EQ(DataConvert::ToLua("A", FromHex("03 02 01 01 07")), "return {2,{7}}");
  std::string again;
  schema->Serialize(again);
  EXPECT_EQ(again, bytes);

  again.clear();
  ProtoConvertData().Serialize(again);
  DataConvert::SchemaOf(again)->Serialize(again);
  // Serialize appends. A schema without a table writes the count -1; what is read from that has an
  // empty table and writes 0.
  EXPECT_EQ(Hex(again), "FF FF FF FF 0F 00");
}

TEST(Schema, RefusesDamage) {
  // The huge count of fields is refused by comparison with the bytes left, the huge count of
  // classes when the tags run out.
  const std::pair<std::string, const char*> cases[] = {
      {"02 01 01", "damaged schema: two classes have the tag 1"},
      {"01 01 00 0D 01 01", "damaged schema: there is no node 1"},
      {"02 01 02 00 0D 01 01 00 00 00 0D 01 00 00 00", "damaged schema: the bases of a class have no end"},
      {"01 01" + Repeated(" 00 0C 00 01 FF FF FF FF 0F", 50000), "damaged schema: nodes nested too deeply"},
      {"01 01 00 0D 00 00 01 FF FF FF FF 07", "a count of 2147483647 with 0 bytes left"},
      {"FF FF FF FF 07 01", "end of data"}};
  for (const auto& damaged : cases)
    EXPECT_EQ(ErrorOf([&] { DataConvert::SchemaOf(FromHex(damaged.first)); }), damaged.second);
}

}  // namespace
