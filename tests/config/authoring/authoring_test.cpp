#include <gtest/gtest.h>

#include "base/files.h"
#include "base/temporary_folder.h"
#include "config/authoring/battle_points_helper.h"
#include "config/authoring/config_load_helper.h"
#include "platform/scene/app.h"
#include "support/caught_log.h"

namespace AuthoringTest {

using platform::Ref, platform::SceneObject;

enum class EArm { Sword, Bow = 5 };
DESCRIBE_ENUM(EArm, Sword, Bow)

struct DataFolder : testing::Test {
  CaughtLog log;
  const std::string before = platform::GetFolders().data;
  const TemporaryFolder folder;
  DataFolder() { platform::GetFolders().data = folder.Path(); }
  ~DataFolder() override { platform::GetFolders().data = before; }
};

TEST_F(DataFolder, GridsChangeAndComeBack) {
  const PathStruct path{"x/Arms.txt", 0, 0};
  ConfigLoadHelper arms("id\tarm\tnote\r\nint\tenum\ttext\r\n7\tBOW\tx\r\n\r\n8\tAxe\ty\r\n", path);
  arms.ChangeColType<EArm>("Arms", "arm");
  EXPECT_EQ(arms.GetMsgFromDic({"Arms", "7", "arm", ""}), "5");
  EXPECT_EQ(arms.GetMsgFromDic({"Arms", "int", "arm", ""}), "int");
  EXPECT_TRUE(arms.SetToDic({"Arms", "8", "note", "z"}));
  EXPECT_THROW(arms.SetToDic({"Arms", "9", "note", "z"}), std::out_of_range);
  EXPECT_FALSE(arms.SetToDic({"Legs", "8", "note", "z"}));
  EXPECT_EQ(arms.GetIdsFromDic("Arms"), (std::vector<std::string>{"7", "8"}));
  arms.DeleteColFromDic("Arms", "arm");
  EXPECT_TRUE(arms.WriteToPath("Arms", "x/Arms.txt"));
  EXPECT_FALSE(arms.WriteToPath("Legs", "x/Legs.txt"));

  ConfigLoadHelper back({&path, 1});
  EXPECT_EQ(back.GetMsgFromDic({"Arms", "8", "note", ""}), "z");
  const std::string kept = "note";
  ConfigLoadHelper uneven("id\tarm\tnote\tkind\r\n7\tBow\tx", path);
  uneven.RetainColFromDic("Arms", {&kept, 1});
  EXPECT_EQ(uneven.GetMsgFromDic({"Arms", "7", "note", ""}), "x");
}

TEST_F(DataFolder, BattlePoints) {
  const std::string file =
      platform::GetFolders().data + "/TxtBattleSystem/BattleSystemConfig/BattlePointsConfig.txt";
  const std::string points =
      "\xEF\xBB\xBF关联表\t\t\t\t\t\r\nlong\t\t\t\t\t\r\nid of the field\t\t\t\t\t\r\n"
      "id\tMapSize\tMapCellSize\tMapOriginalPoint\tAtkPoints\tDefPoints\r\n"
      "3\t30+20\t1+0.5\t-4+2\t1+2|3+4`5+6|7+8\t9+9";
  platform::ReplaceFile(file, points);
  platform::App app;
  const auto helper = SceneObject::Create("field")->Add<BattlePointsHelper>();
  helper->AtkPointPrefab = SceneObject::Create("attacker");
  helper->DefPointPrefab = SceneObject::Create("defender");
  helper->PointsId = 3;
  helper->LoadPoints();
  const Ref<SceneObject> marker = helper->object->Child("战斗布阵点/进攻方点位/1_0");
  EXPECT_EQ(marker->Position(), (platform::Vec3{5, 0, 6}));
  helper->SavePoints();
  EXPECT_EQ(platform::ReadFile(file), points);
  marker->SetPosition({-5.5, 0, 6});
  helper->SavePoints();
  EXPECT_NE(platform::ReadFile(file)->find("1+2|3+4`-5.5+6|7+8"), std::string::npos);
  helper->ClearPoints();
  EXPECT_EQ(helper->object->ChildCount(), 0);
}

}  // namespace AuthoringTest
