/*
 * Reads and writes records as hex, so that a change of layout shows as a changed byte. Exactly
 * demands that reading uses up the bytes and that writing gives them back; Read accepts input that
 * would be written differently, and LiveSlot reads a record together with the flag and tag in
 * front of it. The later tests cover the limits on damaged input, the table that ties classes to
 * tags, and the agreement between the records and the demo's schemas.
 */
#include <gtest/gtest.h>

#include "base/deflate.h"
#include "base/error_of.h"
#include "battle/data/recording.h"
#include "support/hex.h"
#include "support/stored_battle.h"

namespace {

using namespace BattleSystem;
using namespace BattleSystem::TextBattle;
using platform::Make, platform::Reader, platform::Shared;
namespace Stored = BattleAmbrelView;

std::string BytesOf(const Record& record) {
  std::string bytes;
  record.Serialize(bytes);
  return Hex(bytes);
}

// Checks that no bytes are left over, which shows a field that was skipped or read too narrow.
// Passing a record reads over one that already has values.
template <class T>
Shared<T> Read(std::string_view hex, Shared<T> record = Make<T>()) {
  const std::string bytes = FromHex(hex);
  Reader reader(bytes);
  record->Deserialize(reader);
  EXPECT_EQ(reader.Left(), 0) << hex;
  return record;
}

// Reads a record, and writes the same bytes again.
template <class T>
Shared<T> Exactly(std::string_view hex) {
  const Shared<T> record = Read<T>(hex);
  EXPECT_EQ(BytesOf(*record), hex);
  return record;
}

// Reads a slot, which opens with a flag and may carry a tag, where Read starts at the first field.
template <class T>
Shared<T> LiveSlot(std::string_view hex) {
  const std::string bytes = FromHex(hex);
  Reader reader(bytes);
  return BattleSystem::SerializeableHelper::Deserialize<T>(reader);
}

TEST(Records, KeepTheirLayouts) {
  const auto rage = Exactly<HeroRageChange>("02 05 00 00 C0 3F 00 00 C8 42");
  EXPECT_EQ(std::tuple(rage->SenderUUID, rage->Rage, rage->MaxRage), std::tuple(5, 1.5f, 100.f));
  // C8 is the sender in a single byte, 200. 03 0E announces a record with the tag 14, DC 0B is 92
  // + (11 << 7) = 1500, and -2000 takes five bytes.
  const auto walk = Exactly<UpdateWalkPos>("00 C8 03 0E DC 0B B0 F0 FF FF 0F");
  EXPECT_EQ(std::tuple(walk->SenderUUID, walk->Pos->X, walk->Pos->Z), std::tuple(200, 1500, -2000));
  EXPECT_EQ(Exactly<BossInfoChange>("06 FF FF FF FF FF FF FF FF FF 01 00 00 00 00 00 00 00 00")->HitDamage,
            -1);
  // An absent list (00) and an empty one (01 00) must stay apart after reading.
  EXPECT_FALSE(Exactly<ViewFrameData>("AC 02 00")->Datas);
  EXPECT_TRUE(Exactly<ViewFrameData>("AC 02 01 00")->Datas);
  const auto frame = Exactly<ViewFrameData>("0C 01 02 00 03 13 01 02");
  EXPECT_FALSE(frame->Datas[0]);
  EXPECT_EQ(dynamic_cast<RoundStart&>(*frame->Datas[1]).Round, 2);

  EXPECT_EQ(Exactly<Stored::DamageTearingLinkEffectRefresh>("00 FE FF FF FF 0F 01 02 03")->LogicUniqueId, -2);
  const auto battle = Exactly<Stored::BattleViewNetData>("00 00 00 01 00 AC 02 00 00 01 01 62");
  EXPECT_EQ(std::tuple(battle->VictorCamp, battle->BattleId, battle->DefenderName), std::tuple(1, 300, "b"));
  EXPECT_EQ(Exactly<Stored::ConfigByteData>("01 02 07 AC 02")->Values[1], 300);

  EXPECT_EQ(Exactly<NetFightRoleData>("03 00 01 01 03 61 62 63")->Name, "abc");
  EXPECT_EQ(Exactly<NetTextBattleData>("80 80 FE FF 0F 00 00 00")->RunTime, -32768);
  // Both records open with the same nine bytes, but a start has its targets (01 01 C8) before the
  // 07 and a trigger has them after it.
  const std::string common = "0E 01 02 03 04 05 06 00 ";
  EXPECT_EQ(Exactly<NetBattleBehaviorStartData>(common + "09 01 01 C8 07")->Success, 7);
  EXPECT_EQ(Exactly<NetBattleBehaviorTriggerData>(common + "09 07 01 01 C8")->Targets[0], 200);
}

TEST(Records, ThreeReadersOfSlots) {
  EXPECT_FALSE(LiveSlot<RoundStart>("00"));
  EXPECT_FALSE(LiveSlot<RoundStart>("01"));
  EXPECT_EQ(LiveSlot<RoundStart>("02 01 05")->Round, 5);
  EXPECT_EQ(LiveSlot<RoundStart>("04 13 01 05")->Round, 5);

  // The meaning of a flag depends on the place. Read alone, 02 is followed by a record without a
  // tag; in this list 01, 02 and 07 are empty and nothing follows them; for the walk's position 02
  // is empty, but 01 brings a tag and a record.
  const auto frame = Read<ViewFrameData>("00 01 03 01 02 07");
  EXPECT_FALSE(frame->Datas[0] || frame->Datas[1] || frame->Datas[2]);

  EXPECT_FALSE(Read<UpdateWalkPos>("00 01 02")->Pos);
  const auto walk = Read<UpdateWalkPos>("00 01 01 0E 04 05");
  EXPECT_EQ(Read("00 02 00", walk)->Pos->Z, 5) << "what is absent keeps its value";
  EXPECT_FALSE(Read("03 00 01 00", Read<NetFightRoleData>("03 00 01 01 01 61"))->Name) << "but for a text";
}

TEST(Records, RefuseDamage) {
  // Counts are held against the bytes left, since a slot takes at least one byte. A known tag is
  // refused too when its class does not fit the place.
  const std::pair<const char*, const char*> cases[] = {
      {"03 0F 00 01 FF FF FF FF 0F", "a count of -1 with 0 bytes left"},
      {"03 0F 00 01 FF FF FF FF 07 00", "a count of 2147483647 with 1 bytes left"},
      {"03 0F 00 01 01 03 1B", "no class has the tag 27"},
      {"03 0F 00 01 01 03 0F", "ViewFrameData stands in the place of ViewBaseData"},
      {"03 0F 00 01 01 03 14 00 00 03 0D", "Object stands in the place of DoubleVector2"},
      {"03 0F 80 80 80 80 80 00", "int max length 32"},
      {"03 0F 00 01 01 03 13 01", "end of data"}};
  for (const auto& [hex, error] : cases)
    EXPECT_EQ(ErrorOf([&, hex = hex] { LiveSlot<ViewFrameData>(hex); }), error);

  std::string crowd = FromHex("00 01");
  platform::PutVarint(crowd, kMostRecordSlots + 1);
  // Empty slots take one byte each, so the count passes the comparison with the bytes left and the
  // limit on slots has to refuse it.
  crowd.append(kMostRecordSlots + 1, '\0');
  Reader reader(crowd);
  EXPECT_EQ(ErrorOf([&] { Make<ViewFrameData>()->Deserialize(reader); }), "the record holds too many others");

  std::string room;
  const std::string bomb = platform::Deflate(std::string(kMostRecordBytes + 1, '\0'), 1);
  EXPECT_EQ(ErrorOf([&] { UnpackRecord(bomb, room); }), "zlib stream holds too much");
  EXPECT_EQ(ErrorOf([&] { UnpackRecord("", room); }), "damaged zlib stream");
}

TEST(Records, OnlyExactClassesOfTheTableAreWritten) {
  // Derived is a ViewFrameData but not in the table, and it is refused rather than written under
  // the tag of its base.
  struct Derived : ViewFrameData {};
  std::string bytes;
  EXPECT_THROW(BattleSystem::SerializeableHelper::Serialize(bytes, Make<Derived>().Get()),
               std::runtime_error);
  EXPECT_EQ(
      ErrorOf([&] { Stored::SerializeableHelper::Serialize(bytes, Make<Stored::AttackStart>().Get()); }),
      "AttackStart has no tag");
}

TEST(Records, StoredOnesTakeTheirTagsFromTheSchema) {
  TagTable tags = Stored::BattleInstanceHelper::Tags();
  const std::string bytes = StoredBattle(3, 2);
  const auto read = [&] {
    Reader reader(bytes);
    return ReadSlot(reader, tags, platform::TypeOf<Stored::BattleViewNetData>());
  };
  // Before a schema is adopted the table cannot resolve the tags in these bytes; the same lambda
  // succeeds afterwards.
  EXPECT_THROW(read(), std::runtime_error);
  tags.Adopt(*DemoSchema());
  std::string again;
  WriteSlot(again, tags, read().Get());
  EXPECT_EQ(again, bytes);

  BattleNew::ProtoConvertData other;
  BattleNew::TypeDefineData* node = nullptr;
  other.GetOrCreate(200, node);
  node->className = "Walk";
  // A later schema can move a class, here Walk to 200, but it cannot give away a tag that another
  // class holds: 19 stays with RoundStart.
  tags.Adopt(other);
  EXPECT_EQ(tags.TagOf(platform::TypeOf<Stored::Walk>()), 200);
  EXPECT_EQ(tags.Entries().size(), 15);
  other.GetOrCreate(19, node);
  node->className = "EndWalk";
  EXPECT_EQ(ErrorOf([&] { tags.Adopt(other); }), "EndWalk can't have the tag 19 of RoundStart");
}

TEST(Records, TheDemosSchemasAreThoseOfTheFieldLists) {
  const char* cure = "run build/records schemas demo/assets/ByteConfig";
  EXPECT_TRUE(platform::ReadFile("demo/assets/ByteConfig/BattleViewTypeDefineDatas.bytes") ==
              ViewSchemaAsset())
      << cure;
  EXPECT_TRUE(platform::ReadFile("demo/assets/ByteConfig/BattleTypeDefineDatas.bytes") == ReportSchemaAsset())
      << cure;
  // Walks the linked list of registered types. Those that cannot be constructed or are no records
  // are skipped; the others must be known to one of the two schemas.
  for (const platform::Type* type = platform::Type::First(); type; type = type->next) {
    if (!type->construct || !type->Is(platform::TypeOf<Record>())) continue;
    EXPECT_TRUE(DemoSchema()->GetTypeDefineDataByClassName(type->Name()) ||
                DemoSchema("BattleTypeDefineDatas")->GetTypeDefineDataByClassName(type->Name()))
        << type->Name();
  }
}

}  // namespace
