#include "platform/scene/time.h"
#include "worldmap/map_stage.h"

using namespace platform;

namespace {

using Manager = MachArmyManager;

class Armies : public MapStage {
 protected:
  Armies() {
    Manager::_viewChangeEvent = [this](std::int64_t id, bool inView) { told.push_back(inView ? id : -id); };
  }
  static void Stand(int id, float x, float y, int type = 1) {
    Manager::AddMachArmyObject(type, id, 0, 0, 0, x, y);
  }
  using Ids = std::vector<std::int64_t>;
  Ids NextFrame() {  // armies reported; negative: out of view
    told.clear();
    Frames(1);
    return told;
  }
  Ids told;
};

TEST_F(Armies, MarchByTheRealClockWithTheirFollowers) {
  Time::SetScale(0);
  Lua(R"(Manager = CS.MachArmyManager
         Manager._viewChangeEvent = function(id, inView) last = {id, inView} end
         Manager.AddMachArmyObject(1, 1 << 40, 10, 0, 2, 100, 2)
         follower = SceneObject.Create("flag"):AddComponent("MachArmyFollow")
         follower.MachArmyId = 1 << 40)");
  Frames(1, .5);
  Lua(R"(assert(Manager.GetMachArmyPostionX(1 << 40) == 5 and Manager.GetLastMachArmyPostionY() == 2)
         assert(follower:Object():Position().x == 5 and last[1] == 1 << 40 and last[2])
         assert(Manager.GetMachArmyPostionX(7) == 0 and Manager.GetLastMachArmyPostionY() == 0)
         Manager.AddMachArmyObject(2, 1 << 40, 1, 50, 0, 60, 0)
         army = Manager.GetMachArmyObject(1 << 40)
         assert(army.InView and army.Position.x == 50))");
  Frames(2, 1);
  Lua(R"(assert(army.Bounds:Center().x == 60 and not last[2])
         assert(Manager.RemoveMachArmyObject(1 << 40) and not Manager.RemoveMachArmyObject(1 << 40))
         assert(follower.MachArmyId == -1 and Manager.GetMachArmyObject(1 << 40) == nil)
         follower.MachArmyId = 0
         assert(not follower:Enabled())
         Manager.AddMachArmyObject(1, 3, 0, 0, 0, 4, 0)
         assert(Manager.GetMachArmyObject(3) == army and army.Position.x == 4)
         Manager.Instance:Dispose()
         assert(Manager._viewChangeEvent == nil and Manager.GetMachArmyObject(3) == nil))");
}

TEST_F(Armies, WaitForACamera) {
  camera->object->tag = "";
  Stand(1, 0, 0);
  EXPECT_EQ(NextFrame(), Ids{});
  Manager::ReSetCamera(camera);
  EXPECT_EQ(NextFrame(), Ids{1});
}

TEST_F(Armies, BeyondTheCapTakeTurns) {
  Manager::Instance()->ReachNumberRunGridClip = 2;
  Manager::Instance()->CheckOutViewBoundsFrame = 3;
  Stand(1, 0, 0), Stand(9, 99, 0), Stand(2, 2, 0), Stand(5, 4, 0), Stand(4, 99, 0);
  for (const Ids& more : {Ids{5}, Ids{-4}, Ids{5}, Ids{}, Ids{5, -4}}) {
    Ids all{1, -9, 2};
    all.insert(all.end(), more.begin(), more.end());
    EXPECT_EQ(NextFrame(), all);
  }
  Manager::Instance()->CheckInViewBoundsFrame = Manager::Instance()->CheckOutViewBoundsFrame = 0;
  EXPECT_EQ(NextFrame().size(), 5u);
}

TEST_F(Armies, OfTheFirstKindDoNotCrowd) {
  Manager& manager = *Manager::Instance();
  manager.ReachNumberRunGridClip = manager.CheckInViewBoundsFrame = manager.CheckOutViewBoundsFrame = 1;
  manager.GridClipSizeShow = manager.GridClipSizeHide = {1, 1};
  Stand(1, .5f, .5f), Stand(2, 2.5f, -1.5f), Stand(3, 3.5f, .5f), Stand(4, .5f, .5f, 2);
  EXPECT_EQ(NextFrame(), (Ids{1, -2, 3, 4})) << "one appears only three cells from another";
  Manager::RemoveMachArmyObject(2);
  Stand(3, .6f, .6f), Stand(4, .7f, .7f);
  EXPECT_EQ(NextFrame(), (Ids{1, 3, -4})) << "a shared cell hides only those beyond the cap";
}

TEST_F(Armies, MayBeAddedRemovedAndDisposedByTheCallback) {
  for (const int id : {3, 1, 2}) Stand(id, float(id), 0);
  Manager::_viewChangeEvent += [](std::int64_t id, bool) {
    if (id == 3 && Manager::RemoveMachArmyObject(1)) Stand(7, 0, 0);
  };
  EXPECT_EQ(NextFrame(), (Ids{3, 2}));
  EXPECT_EQ(NextFrame(), (Ids{3, 2, 7}));
  EXPECT_EQ(Manager::GetMachArmyPostionX(2), 2);
  Manager::_viewChangeEvent += [](std::int64_t, bool) { Manager::Instance()->DestroySelf(); };
  EXPECT_EQ(NextFrame(), Ids{3});
  EXPECT_EQ(log.Text(), "");
}

}  // namespace
