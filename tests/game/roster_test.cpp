// The demo's roster in the whole game: rows from a pool or the loader, clips, and the way back to the pool.
#include <gtest/gtest.h>

#include "assets/asseter_ex.h"
#include "platform/canvas/label.h"
#include "presentation/pool/pool_manager.h"
#include "support/played_game.h"
#include "ui/components/lists/my_scroll_list.h"
#include "ui/components/lists/reset_object.h"
#include "ui/framework/widgets/qir_image.h"

using namespace platform;

namespace {

// Opens the roster window on a canvas of its own and keeps references to the list and the parent
// of its rows.
class Roster : public testing::Test {
 protected:
  Roster() {
    played.Boot();
    window = AsseterEx::LoadAssetAndInst("UI/roster", SceneObject::Create("Canvas")->Add<Canvas>()->object);
    // The Lua chunk in StartList finds the window by this name.
    window->name = "Roster";
    list = window->Child("List")->Get<MyScrollList>();
    rows = window->Child("List/Rows");
  }
  // Starts a list of 10000 entries whose callback writes the index into the row. The printed line
  // lets tests wait for the first filling, and the global roster is used by later chunks.
  void StartList() {
    played.Lua(R"(
      roster = CS.platform.SceneObject.Find("Roster")
      local list = roster:Child("List"):GetComponent("MyScrollList")
      list.FirstInitItemFinish = function() print("all rows are here") end
      list:StartUpdataDragInfo(10000, function(row, index)
        row:Child("Body/Name"):GetComponent("Label").text = "先锋军 " .. index
      end, "UI/roster_row", 0))");
  }

  PlayedGame played;
  Ref<SceneObject> window, rows;
  Ref<MyScrollList> list;
};

TEST_F(Roster, OpensLetsItsRowsInClosesAndReturnsThemToTheirPool) {
  PoolManager::Instance().PreLoad("UI/roster_row", 0, DespawnMode(), "Static", nullptr);
  StartList();  // the pool's template is still loading
  played.RunUntilLogged("all rows are here");
  played.Lua(
      "CS.UIRootTweenerManager.Instance:PlayEnableTweener(roster, function() print('roster open') end)");
  // Row and label are held across the closing to see what becomes of them.
  const Ref<SceneObject> row = list->GetViewItem(2);
  const Ref<Label> name = row->Child("Body/Name")->Get<Label>();
  // The rows fade in with a delay: still invisible after 6 frames, fully shown after 40 more.
  played.Step(6);
  EXPECT_EQ(row->Get<CanvasGroup>()->alpha, 0);
  played.Step(40);
  EXPECT_TRUE(played.Logged("roster open"));
  EXPECT_EQ(row->Get<CanvasGroup>()->alpha, 1);
  EXPECT_EQ(name->text, "先锋军 2");

  played.Lua(
      "CS.UIRootTweenerManager.Instance:PlayDisableTweener(roster, function() CS.AsseterEx.Destroy(roster) "
      "end)");
  played.Step(30);
  EXPECT_FALSE(window);
  // The window is destroyed but its row lives on, because it went back to the pool, and its text
  // was wiped on the way.
  ASSERT_TRUE(row);
  EXPECT_FALSE(PoolManager::Instance().Find("Static")->CanSpawn(row));
  EXPECT_EQ(name->text, "");
}

TEST_F(Roster, RowsThatLoadAreAskedForOnceAndShowTheIndexAskedForLast) {
  StartList();
  // Comes while the rows are still loading, as no pool was filled. The jump must not request them
  // a second time, so the child count equals loopcount, and they must appear at 500 and not at the
  // start.
  list->ResetItemListShow(500);
  played.RunUntilLogged("all rows are here");
  played.Step(30);
  EXPECT_EQ(rows->ChildCount(), list->loopcount);
  EXPECT_EQ(list->GetScrollViewMinIndex(), 500);
}

// A reset must also forget which picture was loaded, or the second round would skip the load as
// unchanged and wait in vain.
TEST_F(Roster, AResetImageLoadsTheSamePictureAgain) {
  const auto icon = SceneObject::Create("icon", window)->Add<QirImage>();
  const auto reset = icon->object->Add<UIResetObject>();
  for (int round = 0; round < 2; ++round) {
    icon->LoadImage("Pictures/ui", "gold");
    played.RunUntil([&] { return bool(icon->sprite); });
    reset->ResetObject();
    EXPECT_FALSE(icon->sprite);
  }
}

}  // namespace
