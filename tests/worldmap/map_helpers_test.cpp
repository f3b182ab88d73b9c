// Drifting effects, visibility, the shortest path, springs and the ring of buttons.
#include <cmath>

#include "worldmap/arms_drill_find_way.h"
#include "worldmap/circle_layout.h"
#include "worldmap/map_effect_move.h"
#include "worldmap/map_stage.h"
#include "worldmap/math_utils.h"
#include "worldmap/screen_view.h"

using namespace platform;

namespace {

using MapHelpers = MapStage;

TEST_F(MapHelpers, CloudsDriftAndAreHandedBackWhenFar) {
  const struct {
    int type;
    float x, scale, drift;
    int calls;
  } kCases[] = {
      {2, 0, 1, .2f, 0}, {1, 20, 1, .2f, 2}, {3, 20, 1, .2f, 0}, {-1, 20, 1, 0, 0}, {1, 20, 0, 0, 0}};
  for (const auto& [type, x, scale, drift, calls] : kCases) {
    const auto effect = New<MapEffectMove>({x, 0, 0});
    effect->etype = type, effect->index = 4, effect->CameraTransform = camera->object;
    effect->object->SetLocalScale({scale, 1, 1});
    Lua("calls = 0 CS.MapEffectMove._ReSetObjPosition = function(object, index) calls = calls + index // 4 "
        "end");
    Frames(2, 1);
    Lua("assert(calls == " + std::to_string(calls) + ") CS.MapEffectMove.Release()");
    Frames(1, 1);
    EXPECT_TRUE(Near(effect->object->Position(), {x + drift, -drift / 2, 0})) << type;
    DestroyNow(effect->object);
  }
}

struct Watcher : ScreenViewTestAABB {
  std::string seen;
  Watcher() { viewCameraTag = "MapCamera"; }
  void BecameVisible() override { seen += '+'; }
  void BecameInvisible() override { seen += '-'; }
};

TEST_F(MapHelpers, TestersTakeTurnsToLookAtTheCamera) {
  std::vector<Ref<Watcher>> all;
  for (int i = 0; i < 4; ++i) all.push_back(New<Watcher>({0, 10.9f, 0}));
  const auto visible = [&] {
    return std::ranges::count_if(all, [](auto one) { return one->ActiveState(); });
  };
  EXPECT_EQ(visible(), 4);
  camera->object->SetPosition({0, -.2f, -10});
  for (const int left : {3, 2, 1, 0}) {
    Frames(1);
    EXPECT_EQ(visible(), left);
  }
  camera->object->SetPosition({0, 0, -10});
  camera->object->Get<ScreenViewTestAABBCamera>()->checkFrame = 0;
  Frames(1);
  EXPECT_EQ(visible(), 4);
  all[0]->CheckView();
  all[0]->ReCheckView();
  all[0]->SetEnabled(false);
  EXPECT_EQ(all[0]->seen, "+-++-");
}

TEST_F(MapHelpers, ATesterWithoutItsCameraSwitchesItselfOff) {
  Lua(R"(local tester = SceneObject.Create("town"):AddComponent("ScreenViewTestAABB")
         assert(not tester:Enabled())
         tester.viewCameraTag = "MapCamera"
         tester:SetEnabled(true)
         assert(tester.ActiveState and not tester.IsUpdateFrame)
         SceneObject.FindWithTag("MapCamera"):SetActive(false)
         assert(SceneObject.FindWithTag("MapCamera") == nil))");
  EXPECT_EQ(log.Count(LogKind::Exception), 1);
  EXPECT_NE(log.Text().find("组件初始化失败"), std::string::npos);
}

TEST_F(MapHelpers, TheShortestPathGoesRoundClosedNodes) {
  const auto graph = Make<ArmsDrillFindWay>(9);  // the last slot stays empty
  for (int i = 0; i < 8; ++i) graph->AddVertex({});
  const int kEdges[][3] = {{0, 1, 1}, {0, 1, 5}, {1, 2, 5}, {0, 2, 20},         {0, 3, 5},    {3, 2, 5},
                           {2, 4, 1}, {0, 8, 1}, {8, 4, 1}, {4, 5, 2147483647}, {4, 6, 9988}, {4, 7, 9987}};
  for (const auto& [a, b, weight] : kEdges) graph->AddEdge(a, b, weight);
  const struct {
    int end;
    std::vector<Any> closed;
    std::vector<int> path;
  } kCases[] = {
      {0, {}, {0}},  {2, {}, {0, 1, 2}}, {2, {1}, {0, 3, 2}}, {4, {1, 3}, {0, 2, 4}},   {2, {2}, {0, 2}},
      {4, {2}, {0}}, {5, {}, {0}},       {6, {}, {0}},        {7, {}, {0, 1, 2, 4, 7}}, {8, {}, {0}}};
  for (const auto& [end, closed, path] : kCases)
    EXPECT_EQ(graph->GetShortestPath(0, end, closed), path) << end;
  EXPECT_EQ(graph->GetShortestPath(8, 0, {}), std::vector{8});
  EXPECT_THROW(graph->AddEdge(0, 9, 1), std::out_of_range);
}

TEST_F(MapHelpers, ScriptsNameNodesByIndexVertexOrData) {
  Lua(R"(local graph, town = CS.ArmsDrillFindWay(), {}
         assert(not pcall(graph.AddVertex, graph, 1))
         graph:Reset(4)
         local first = graph:AddVertex(2)
         graph:AddVertex("ford") graph:AddVertex(town) graph:AddVertex(print)
         assert(select(2, pcall(graph.AddVertex, graph, 1)):find("添加顶点失败,顶点数量超过上限"))
         assert(graph[2] == town and graph[3] == print and graph[4] == nil and first.Data == 2)
         graph:AddEdge(first, "ford", 1) graph:AddEdge("ford", town, 1)
         graph:AddEdge(0, print, 2) graph:AddEdge(print, 2, 2)
         assert(graph:GetShortestPath(first, town, {})[1] == 1 and graph:GetShortestPath(0, 2, {"ford"})[1] == 3)
         assert(not pcall(graph.AddEdge, graph, {}, town, 1)))");
}

TEST_F(MapHelpers, SpringsCountMilliseconds) {
  EXPECT_EQ(MathUtils::SpringLerp(1, 5, 1000, .001f), 5);
  EXPECT_EQ(MathUtils::SpringLerp(0, 8, 500, .0025f), 6) << "2.5 steps are 2";
  EXPECT_EQ(MathUtils::SpringLerp(0, 1, 1, 2), MathUtils::SpringLerp(0, 1, 1, 1));
  const struct {
    float strength, seconds, way, left;
  } kCases[] = {{500, .002f, 10 * .75f / std::log(2.f) * .06f, 2.5f},
                {9, 0, 0, 10},
                {0, .1f, 60, 10},
                {1000, .1f, 0, 0},
                {5000, .1f, 0, 0},
                {5000, 0, 0, 10}};
  for (const auto& [strength, seconds, way, left] : kCases) {
    Vec2 velocity{0, 10};
    EXPECT_NEAR(MathUtils::SpringDampen(velocity, strength, seconds).y, way, 1e-4) << strength;
    EXPECT_NEAR(velocity.y, left, 1e-4) << strength;
  }
  Lua(R"(local Math, Bits, velocity = CS.MathUtils, CS.BitHelper, Vec3(4, 0, 0)
         assert(Math.SpringDampen(velocity, 500, 0.001).x > 0 and math.abs(velocity.x - 2) < 1e-5)
         assert(Math.GetDistance(1, 4, 10, 14) == 5 and Math.GetDistance(Vec2(0, 3), Vec2(4, 0)) == 5)
         assert(Bits.Shl(1, 33) == 2 and Bits.Shr(-8, 1) == -4 and Bits.Shl(1, 31) == -(1 << 31)))");
}

TEST_F(MapHelpers, ActiveButtonsStandOnTheArc) {
  const auto menu = New<FuncMenuCircleLayout>();
  for (int i = 0; i < 4; ++i)
    SceneObject::Create("button", menu->object)->SetLocalRotation(FromEuler({0, 0, 9}));
  const auto button = [&](int index) { return menu->object->Child(index); };
  button(1)->SetActive(false);
  menu->totalAngle = 180;
  Lua(R"(SceneObject.Find("button"):Parent():GetComponent("FuncMenuCircleLayout").CircleRadius = 100)");
  for (const auto& [index, place] : {std::pair{0, Vec3{100, 0}}, {2, {0, 100}}, {3, {-100, 0}}}) {
    EXPECT_TRUE(Near(button(index)->LocalPosition(), place));
    EXPECT_EQ(button(index)->LocalRotation(), Quat{});
  }
  button(0)->SetActive(false), button(2)->SetActive(false);
  for (const auto& [middle, place] : {std::pair{true, Vec3{0, 100}}, {false, {100, 0}}}) {
    menu->SetPosition(middle);
    EXPECT_TRUE(Near(button(3)->LocalPosition(), place));
  }
}

}  // namespace
