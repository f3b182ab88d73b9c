/*
 * Checks the lines drawn on a canvas for routes, some between fixed points and some with an end
 * that follows a moving army. A line is added from C++ or from a script, frames are run, and the
 * graphic's mesh is read back as quads of four vertices. The army of the fixture moves one unit a
 * frame along y 0, so expected lengths follow from the number of frames run so far in a test, and
 * adding or removing a Frames call shifts those after it.
 */
#include "worldmap/route_lines.h"

#include "platform/canvas/canvas.h"
#include "platform/gpu/frame.h"
#include "worldmap/map_stage.h"

using namespace platform;

namespace {

class Routes : public MapStage {
 protected:
  Routes() {
    canvas->mode = CanvasMode::World;
    app.render = [] {
      CollectDraws();
      FrameDraws().Reset();
    };
    MachArmyManager::_viewChangeEvent = [](std::int64_t, bool) {};
    // From (0, 0) to (8, 0), so it arrives after eight frames of the default step.
    MachArmyManager::AddMachArmyObject(1, 7, 1, 0, 0, 8, 0);  // a unit each frame
  }
  template <class T>
  Ref<T> NewLine() {
    return SceneObject::Create("line", canvas->object)->Add<T>();
  }
  // The third vertex of a quad lies at the far end of its line, where uv.x has run up to the full
  // length.
  static std::vector<float> Lengths(const Graphic& graphic) {  // in repeats of the texture
    std::vector<float> all;
    const auto& vertices = graphic.GetMesh().vertices;
    for (std::size_t i = 2; i < vertices.size(); i += 4) all.push_back(vertices[i].uv.x);
    return all;
  }
  using Floats = std::vector<float>;
  Ref<Canvas> canvas = New<Canvas>();
};

TEST_F(Routes, AStripRunsRoundItsLine) {
  const auto lines = NewLine<MultiStraightLine>();
  lines->AddLine(Vec2{1, 0}, Vec2{4, 0});
  lines->AddLine(Vec2{2, 2}, Vec2{2, 2});
  Frames(1);
  const Color32 dark{1, 1, 1, 1};
  // The line is 3 long and .2 wide, so its uv runs to 3. A line without length still gets its four
  // vertices, all at one point, so later quads keep their places.
  const UiVertices wanted{{{1, -.1f, 0}, dark, {0, 0}}, {{1, .1f, 0}, dark, {0, 1}},
                          {{4, .1f, 0}, dark, {3, 1}},  {{4, -.1f, 0}, dark, {3, 0}},
                          {{2, 2, 0}, dark, {0, 0}},    {{2, 2, 0}, dark, {0, 1}},
                          {{2, 2, 0}, dark, {0, 1}},    {{2, 2, 0}, dark, {0, 0}}};
  ASSERT_EQ(lines->GetMesh().vertices.size(), wanted.size());
  for (std::size_t i = 0; const UiVertex& vertex : lines->GetMesh().vertices) {
    EXPECT_TRUE(Near(vertex.position, wanted[i].position, 1e-6f)) << i;
    EXPECT_TRUE(vertex.uv == wanted[i].uv && vertex.color == dark) << i;
    ++i;
  }
  EXPECT_EQ(lines->GetMesh().indices, (UiIndices{0, 1, 2, 2, 3, 0, 4, 5, 6, 6, 7, 4}));
}

TEST_F(Routes, ManyLinesFollowTheirArmiesByTurns) {
  const auto lines = NewLine<MultiStraightLine>();
  Lua(R"(lines = SceneObject.Find("line"):GetComponent("MultiStraightLine")
         assert(lines:AddLine(7, 8, 0) == 1 and lines:AddLine(Vec2(8, 0), 7) == 2))");
  // New lines are measured in the first frame, then one line takes its turn each frame: the second
  // line at army x 2 gives 6, the first at x 3 gives 5.
  for (const Floats& lengths : {Floats{7, 7}, Floats{7, 6}, Floats{5, 6}}) {
    Frames(1);
    EXPECT_EQ(Lengths(*lines), lengths);
  }
  // The first quad begins at the fixed end. The second begins at the army, where it stood when
  // that line last had its turn.
  EXPECT_EQ(lines->GetMesh().vertices[0].position.x, 8);
  EXPECT_EQ(lines->GetMesh().vertices[4].position.x, 2);

  Lua("lines:RemoveLine(9) lines:RemoveLine(1) lines.refreshRate = 0.3");
  // The army goes from 4 to 6, but after the first of these frames only .25 seconds pass, less
  // than the .3 that a new measurement takes.
  for (const float length : {4, 4, 4}) {
    Frames(1);
    EXPECT_EQ(Lengths(*lines), Floats{length});
  }
  // Ids go on after Clear instead of starting again at 1.
  Lua("lines:Clear() for id = 3, 1202 do assert(lines:AddLine(7, Vec2(id, 0)) == id) end");
  Frames(1);
  EXPECT_EQ(lines->GetMesh().vertices.size(), 4800u);
}

TEST_F(Routes, TheSegmentInProgressShrinksBehindItsArmy) {
  const auto route = NewLine<BrokenStraightLine>();
  const std::vector<Vec2> points{{0, -5}, {0, 0}, {0, 0}, {8, 0}, {8, 0}, {8, 1}, {9, 9}};
  const struct {
    int army, segment;
    Floats lengths;
  } kCases[] = {{7, 2, {28, 4}}, {0, 1, {20, 32, 4}}, {99, 2, {32, 4}}, {7, 0, {20, 32, 4}}, {7, 4, {}}};
  // The texture repeats four times a unit and segments count from 1. In the first case the army
  // stands at x 1 of segment 2, so 7 units give 28. Army 99 doesn't exist, so its segment stays
  // whole, and segment 0 keeps the full route.
  for (const auto& [army, segment, lengths] : kCases) {
    route->AddLines(nullptr, points, army, segment);
    Frames(1);
    EXPECT_EQ(Lengths(*route), lengths) << army << " " << segment;
  }
  route->refreshRate = .2f;
  route->AddLines(nullptr, points, 7, 2);
  // After .125 seconds the segment is still whole, 8 * 4 = 32. After .25 the rate of .2 has passed
  // and the army stands at x 7, which leaves 1 * 4.
  for (const float length : {32, 4}) {
    Frames(1);
    EXPECT_EQ(Lengths(*route)[0], length);
  }
  EXPECT_TRUE(Near(route->GetMesh().vertices[0].position, {8, .06f, 0}));
}

TEST_F(Routes, APolylineTakesItsTextureWithoutSpoilingOtherGraphics) {
  const auto line = NewLine<BrokenStraightLineAlpha>();
  const auto dashes = Make<Texture>(2, 2, Format::Rgba8, true);
  line->AddLines(dashes, {});
  Lua(R"(line = SceneObject.Find("line"):GetComponent("BrokenStraightLineAlpha")
         line:AddLines(nil, {Vec2(0, 0), Vec2(1, 0), Vec2(1, 2)}))");
  Frames(1);
  EXPECT_EQ(Lengths(*line), (Floats{4, 8}));
  EXPECT_EQ(line->MainTexture(), dashes);
  // The default material is shared, so the texture has to stay with this graphic.
  EXPECT_NE(DefaultUiMaterial()->Picture("_MainTex"), dashes);
  Lua("line:ClearAllLine()");
  Frames(1);
  EXPECT_EQ(Lengths(*line), Floats{});
}

}  // namespace
