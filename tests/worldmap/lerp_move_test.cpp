#include "worldmap/map_stage.h"
#include "worldmap/move_limits.h"

using namespace platform;

namespace {

class Mover : public MapStage {
 protected:
  Mover() {
    mover->SetEnabled(false);
    mover->traget = mover->object;
    mover->onMoveBeginEvent = Note("begin");
    mover->onMoveEndEvent = Note("end");
  }
  Vec3 Place() const { return mover->object->Position(); }
  void RunToRest() {
    for (int i = 0; i < 1000 && mover->MoveState(); ++i) Frames(1, 1 / 60.0);
    EXPECT_FALSE(mover->MoveState());
  }
  void KeepOnAMapOf(float cells) {
    const auto limit = Make<LerpMoveLimitDiamondMapping>();
    limit->SetDiamondMapping(2.56f, 1.28f);
    limit->tileDataUMaxNum = limit->tileDataVMaxNum = cells;
    mover->SetMoveLimit(limit.Get());
  }
  Ref<LerpMove> mover = New<LerpMove>();
};

TEST_F(Mover, ArrivesEitherWayAndTellsOfEachUnit) {
  mover->onMoveChangeEvent = Note("change");
  mover->lerpSpeed = 5;
  mover->SetMoveTragetValue(1, 0, 0);
  mover->AddMoveTragetValue(2, 0, 9);
  EXPECT_EQ(mover->GetMoveTragetSqrMagnitude(), 9);
  RunToRest();
  EXPECT_EQ(diary, "begin change change end");
  EXPECT_TRUE(Near(Place(), {3, 0, 0}, .01f));
  EXPECT_EQ(mover->GetMoveTragetValue(), Vec3{});

  mover->isLerpOrSmoothDamp = false;
  mover->SetMoveTragetValue(3, 4, 0);
  Frames(1, 1 / 60.0);
  EXPECT_LT(Place().y, 4 * 5 / 60.f) << "a spring starts slowly";
  RunToRest();
  EXPECT_TRUE(Near(Place(), {3, 4, 0}, .01f));
}

TEST_F(Mover, StepsByTheSmoothedFrameTime) {
  mover->lerpSpeed = 1;
  Frames(3, .1);
  mover->SetMoveTragetValue(10, 0, 0);
  Frames(1, .6);
  EXPECT_NEAR(Place().x, 2, 1e-4);
}

TEST_F(Mover, GlidesOnUnlessTheWayIsShort) {
  for (const auto& [way, end] : {std::pair{.3f, 0.f}, {2.f, 12.f}}) {
    mover->Clear();
    mover->SetMoveTragetValue(way, 0, 0);
    mover->DoInertia();
    RunToRest();
    EXPECT_LE(Place().x, end);
    EXPECT_GE(Place().x, end - .35f);
  }
}

TEST_F(Mover, ComesToRestOnTheRimButNotBefore) {
  KeepOnAMapOf(10);
  for (const bool glide : {false, true}) {
    mover->object->SetPosition({});
    mover->SetMoveTragetValue(0, 50, 0);
    if (glide) mover->DoInertia();
    RunToRest();
    EXPECT_TRUE(Near(Place(), {0, 4 * 1.28f, 0}));
  }
  KeepOnAMapOf(1500);
  mover->object->SetPosition({1234.567f, 100.1f, 0});
  mover->SetMoveTragetValue(1236.567f, 100.1f, 0);
  mover->DoInertia();
  RunToRest();
  EXPECT_NEAR(Place().x, 1246.567f, .35f);
}

TEST_F(Mover, MayBeDestroyedByItsCallback) {
  mover->onMoveChangeEvent = [&] { DestroyNow(mover->object); };
  mover->SetMoveTragetValue(9, 0, 0);
  Frames(3);
  EXPECT_EQ(diary + log.Text(), "begin");
}

TEST_F(Mover, ScriptsGiveItADiamond) {
  Lua(R"(local limit = CS.LerpMoveLimitDiamondMapping()
         assert(not pcall(limit.ClampRange, limit, Vec3()))
         limit:SetDiamondMapping(2, 1)
         limit.tileDataUMaxNum, limit.tileDataVMaxNum = 10, 16
         mapping, object = limit.diamondMapping, SceneObject.Create("eye")
         assert(mapping.TransformMatrix:MultiplyPoint(Vec3(1, 0, 0)).y == 0.5 and mapping.DiamondTile.x == 2)
         mover = object:AddComponent("LerpMove")
         mover.traget, mover.moveLimit = object, limit
         limit = nil
         collectgarbage())");
  Frames(1);
  Lua(R"(for _, case in ipairs {{7, -9, 4, -5}, {-7, 19, -5, 10}} do
           local outside = mapping:QuadToDiamond(case[1], case[2])
           object:SetPosition(Vec3(outside.x, outside.y, 3))
           mover:UpdateClamp()
           local cell = mapping:DiamondToQuad(Vec2(object:Position().x, object:Position().y))
           assert(cell.x == case[3] and cell.y == case[4] and object:Position().z == 0)
         end)");
}

TEST_F(Mover, ARectangleKeepsTheViewInsideAndItsEdgesPush) {
  const auto limit = New<LerpMoveLimitAABB>();
  EXPECT_EQ(ErrorOf([&] { limit->ClampMoveing({}); }), "MainCityCamera is null");
  const auto marker = [](float x, float y) { return New<Camera>({x, y, 0})->object; };
  limit->aabbCamera = camera;
  camera->target = Make<Texture>(2, 1, Format::Rgba8, true);  // sees 40 by 20
  limit->LeftLimitPoint = marker(-100, -50), limit->RightLimtPoint = marker(100, 50);
  limit->LE = marker(-99, 0), limit->RE = marker(500, 0), limit->DE = marker(0, -99),
  limit->UE = marker(0, 500);
  EXPECT_TRUE(Near(limit->ClampMoveing({300, 300, 2}), {84, 42, 2}));
  EXPECT_EQ(limit->MinOffset, (Vec2{-84, -42}));

  const struct {
    float left, down;
    Vec3 pushed;
  } kCases[] = {
      {-99, -99, {}}, {-15, -99, {-1, 0, 0}}, {-99, -5, {0, -2, 0}}, {-15, -5, Normalized(Vec3{20, 10, 10})}};
  for (const auto& [left, down, pushed] : kCases) {
    limit->LE->SetPosition({left, 0, 0});
    limit->DE->SetPosition({0, down, 0});
    EXPECT_TRUE(Near(limit->ClampMoveing({}), pushed));
  }
  EXPECT_EQ(log.entries.back().message, "LD   向右上移动");
}

}  // namespace
