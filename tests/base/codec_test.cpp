#include "base/codec.h"

#include <gtest/gtest.h>

#include <map>
#include <memory>

#include "base/hash.h"
#include "base/json.h"

namespace platform {
namespace {

enum class EColor : std::int32_t { Red, Green = 4, Blue };

struct Config : Object {
  std::int64_t id = 0;
};
struct EffectConfig : Config {
  double rate = 0;
};
struct DamageConfig : EffectConfig {
  Text describe;
  Array<const EffectConfig*> next;
  EColor color = EColor::Blue;
  Array<Array<std::int32_t>> grid;
  bool quick = false, loud = true;
  std::int32_t after = 0;
};
struct Folder {
  std::string name;
  std::vector<Folder> folders;
  std::int16_t size = 0;
  std::string path;  // never stored
};

DESCRIBE_ENUM(EColor, Red, Green, Blue)
DESCRIBE(Config, Object) { FIELDS(id); }
DESCRIBE(EffectConfig, Config) { FIELDS(rate); }
DESCRIBE(DamageConfig, EffectConfig) { FIELDS(describe, next, color, grid, quick, loud, after); }
DESCRIBE(Folder) {
  FIELDS(name, folders, size);
  LOCALS(path);
}

std::string Bytes(const Object& row) {
  std::string out;
  WriteFields(out, TypeOf(row), &row);
  return out;
}

// One sheet: a row is registered before its fields are read, so that rows may link in circles.
struct Sheet : Links {
  std::map<std::int64_t, std::string> bytes;
  std::map<std::int64_t, std::unique_ptr<Object>> rows;

  Object* Find(std::int32_t, std::int64_t id) override {
    if (const auto known = rows.find(id); known != rows.end()) return known->second.get();
    const auto stored = bytes.find(id);
    if (stored == bytes.end()) return nullptr;
    Object* row = rows.emplace(id, TypeOf<DamageConfig>().Make()).first->second.get();
    ArrayChunks chunks;
    Reader in(stored->second);
    in.links = this;
    in.chunks = &chunks;
    try {
      ReadFields(in, TypeOf<DamageConfig>(), row);
    } catch (...) {
      rows.erase(id);
      throw;
    }
    return row;
  }
};

TEST(Codec, RowsWithCircularLinks) {
  DamageConfig a, b;
  a.id = 1;
  b.id = 2;
  a.rate = 2.5;
  a.describe = "";
  a.grid = {{1, 2}, {}, Array<std::int32_t>(std::initializer_list<std::int32_t>{})};
  a.after = 77;
  a.next = {&b, nullptr, &a};
  b.next = {&a};
  Sheet sheet;
  sheet.bytes = {{1, Bytes(a)}, {2, Bytes(b)}, {9, Bytes(a).substr(0, 40)}};

  const auto* row = static_cast<DamageConfig*>(sheet.Find(0, 1));
  EXPECT_EQ(row->next[0]->id, 2);
  EXPECT_FALSE(row->next[1]);
  EXPECT_EQ(row->next[2], row);
  EXPECT_EQ(static_cast<const DamageConfig*>(row->next[0])->next[0], row);
  EXPECT_TRUE(row->describe && row->describe.empty()) << "absent differs from empty";
  EXPECT_TRUE(!row->grid[1] && row->grid[2]);
  EXPECT_TRUE(!row->quick && row->loud && row->after == 77);
  EXPECT_EQ(Bytes(*row), sheet.bytes[1]);

  EXPECT_THROW(sheet.Find(0, 9), EndOfData);
  EXPECT_FALSE(sheet.rows.contains(9)) << "a broken row is not kept";
}

TEST(Codec, WireForm) {
  EXPECT_EQ(Hash31("BattleEffectConfig"), 1712325931);
  const Folder folder{"a", {{"b", {}, 7, "gone"}}, -1, "x"};
  const std::string bytes = ToBytes(folder);
  EXPECT_EQ(bytes, std::string("\1a\1\0\0\0\1b\0\0\0\0\7\0\xFF\xFF", 16));
  const auto back = FromBytes<Folder>(bytes);
  EXPECT_EQ(back.folders.at(0).size, 7);
  EXPECT_EQ(back.folders.at(0).path, "");

  std::string out;
  PutVarint(out, 300);
  EXPECT_EQ(out, "\xAC\2");
  EXPECT_THROW(Reader("\xFF\xFF\xFF\xFF\xFF\x0F").Varint(), std::runtime_error);
}

TEST(Codec, DamagedBytesThrow) {
  DamageConfig row;
  row.describe = "text";
  row.grid = {{1, 2, 3}};
  const std::string good = Bytes(row);
  for (std::size_t size = 0; size < good.size(); ++size) {
    DamageConfig read;
    Reader in(good.data(), size);
    EXPECT_THROW(ReadFields(in, TypeOf<DamageConfig>(), &read), EndOfData) << size;
  }
  const std::string huge("\1a\xFF\xFF\xFF\x7F", 6);
  EXPECT_THROW(FromBytes<Folder>(huge), EndOfData) << "no memory is taken for a count that cannot be true";
  std::string deep;
  for (int i = 0; i < 1000; ++i) deep += std::string("\0\1\0\0\0", 5);
  EXPECT_THROW(FromBytes<Folder>(deep), std::runtime_error);
}

TEST(Codec, ArraysOutliveTheirChunk) {
  Text kept;
  {
    ArrayChunks chunks;
    const std::string chars(100, 'x');
    for (int i = 0; i < 10000; ++i) {
      Text text;
      text.CopyFrom(std::string_view(chars).substr(0, std::size_t(i % 50)), chars.size(), &chunks);
      if (i == 49) kept = text;
    }
  }
  EXPECT_EQ(kept, std::string(49, 'x'));
}

// ---- JSON ----

struct LoginInfo {
  std::string flag;
};
struct Login {
  std::string serverSid;
  std::int32_t Flags = 0;
  bool quick = false;
  LoginInfo info;
  std::vector<std::int32_t> recent;
  float ratio = 0;
  std::uint64_t token = 0;
  EColor color = EColor::Red;
  Text note;
};
DESCRIBE(LoginInfo) { FIELDS(flag); }
DESCRIBE(Login) { FIELDS(serverSid, Flags, quick, info, recent, ratio, token, color, note); }

TEST(Json, Records) {
  Login login;
  EXPECT_EQ(
      ToJson(login),
      R"({"serverSid":"","Flags":0,"quick":false,"info":{"flag":""},"recent":[],"ratio":0,"token":0,"color":0,)"
      R"("note":null})");
  ReadJson(R"( {"extra":{"a":[1,"]"]}, "Flags": 7, "serverSid":"a\"\u4e2d\ud83d\ude00\n", "recent":[3, 4],
               "info":{"flag":"x"}, "quick":true, "ratio":0.1, "token":18446744073709551615, "color":"Blue", "note":""} )",
           TypeOf<Login>(), &login);
  EXPECT_EQ(ToJson(login),
            "{\"serverSid\":\"a\\\"中😀\\u000a\",\"Flags\":7,\"quick\":true,\"info\":{\"flag\":\"x\"},"
            "\"recent\":[3,4],"
            "\"ratio\":0.1,\"token\":18446744073709551615,\"color\":5,\"note\":\"\"}");
  ReadJson(R"({"info":["in order"]})", TypeOf<Login>(), &login);
  EXPECT_EQ(login.info.flag, "in order");
  EXPECT_EQ(login.Flags, 7) << "a missing key keeps its value";
}

// Scripts write what they have computed as 1800.0.
TEST(Json, AFloatWithoutAFractionIsAnInteger) {
  for (const char* text : {"1800", "1800.0", "1.8e3"}) EXPECT_EQ(FromJson<int>(text), 1800);
  for (const char* text : {"0.5", "1e10", "NaN", "1.0x"})
    EXPECT_THROW(FromJson<int>(text), JsonError) << text;
  EXPECT_THROW(FromJson<std::uint8_t>("-1.0"), JsonError);
}

TEST(Json, ErrorsTellTheirPlace) {
  const struct {
    const char *text, *error;
  } cases[] = {
      {"", "line 1, column 1: '{' expected"},
      {"{\n \"Flags\": x}", "line 2, column 11: a whole number expected, not x"},
      {"{\"Flags\":1", "line 1, column 11: '}' expected"},
      {"{\"color\":\"Pink\"}", "Pink"},
      {"{} 1", "more after the end"},
      {"{\"info\":[\"x\", \"y\"]}", "too many values"},
      {"{\"serverSid\":\"a", "text without end"},
  };
  for (const auto& c : cases) {
    try {
      FromJson<Login>(c.text);
      ADD_FAILURE() << c.text;
    } catch (const JsonError& error) {
      EXPECT_NE(std::string(error.what()).find(c.error), std::string::npos) << error.what();
    }
  }
  EXPECT_THROW(FromJson<Login>("{\"x\":" + std::string(100000, '[')), JsonError);
}

// ---- descriptions ----

TEST(Types, FoundByName) {
  const Type* type = &TypeOf<DamageConfig>();
  EXPECT_EQ(type->Name(), "DamageConfig");
  EXPECT_EQ(Type::Find(type->FullName()), type);
  EXPECT_TRUE(type->Is(TypeOf<Config>()) && !type->Is(TypeOf<Folder>()));
  EXPECT_TRUE(type->FindField("id") && !type->FindField("x"));
  EXPECT_EQ(NameOf(EColor::Blue), "Blue");
  EXPECT_EQ(TypeOf<EColor>().FindConstant("Green")->value, 4);
}

struct Forgot {
  int listed = 0, forgotten = 0;
};
struct Bare {
  int value;
};
DESCRIBE(Forgot) { FIELDS(listed); }
DESCRIBE(Bare) { FIELDS(value); }

TEST(Types, CheckFindsWhatADescriptionForgot) {
  EXPECT_NE(CheckFields(TypeOf<Forgot>()).find("a member is missing"), std::string::npos);
  EXPECT_NE(CheckFields(TypeOf<Bare>()).find("value has no initialiser"), std::string::npos);
  EXPECT_EQ(CheckFields(TypeOf<DamageConfig>()), "");
}

}  // namespace
}  // namespace platform
