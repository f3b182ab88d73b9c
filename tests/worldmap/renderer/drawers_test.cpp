/*
 * Checks what map pieces hand to the scene: quads in a mesh, pooled copies of a template or
 * instanced batches. A piece comes from a terrain's table, its first draw starts the loads and
 * loader->Answer finishes them. From then on NewPass begins a fresh set of tiles, AddDraw collects
 * them and Helper::UpdateRenderer submits them, so results can be read only after that last call.
 * The registry of drawers is reached through static calls and shared between pieces, so some tests
 * also watch how it empties after a release or an idle pass.
 */
#include <gtest/gtest.h>

#include <random>

#include "platform/gpu/camera.h"
#include "support/caught_log.h"
#include "support/near.h"
#include "support/terrain_stage.h"
#include "worldmap/renderer/instanced_drawer.h"
#include "worldmap/renderer/mesh_pieces.h"
#include "worldmap/renderer/pool_drawer.h"

using namespace platform;

namespace {

struct Drawers : testing::Test, TerrainStage {
  // Returns entry 0 of the table, the piece for a tile without neighbours, with its loads
  // answered. The caller's next draw is the first one that can show.
  TiledPiece Loaded(eDrawType type, const PrefabTerrainSetting::SpriteElement& part) {
    const TiledPiece piece = TiledMapTerrain::TableOf(AddTerrain(type, part))[0];
    piece->AddDraw(50, 50);
    loader->Answer();
    return piece;
  }
  // The reference is to the mesh in the scene itself, so it shows the contents of later
  // submissions too.
  const Mesh& Submitted(std::string_view name = "mesh") {
    Helper::UpdateRenderer();
    return *land->Child(name)->Get<MeshFilter>()->mesh;
  }
  // One character for each child in order: # for an active one, a dot for a hidden one.
  std::string Shown() {  // of the pooled instances, after a submission
    Helper::UpdateRenderer();
    std::string shown;
    for (const auto& child : land->Children()) shown += child->ActiveSelf() ? '#' : '.';
    return shown;
  }
  // Lays the tiles in rows of 50 from (50, 50), so 1300 tiles fill 26 rows. With 0 tiles it is
  // just an empty pass.
  static void Pass(const TiledPiece& piece, int tiles) {
    NewPass();
    for (int i = 0; i < tiles; ++i) piece->AddDraw(50 + i % 50, 50 + i / 50);
  }
};

template <class T>
std::vector<T> All(const Mesh& mesh, Channel channel) {
  return {mesh.Get<T>(channel).begin(), mesh.Get<T>(channel).end()};
}

TEST_F(Drawers, ASpriteIsAQuadWithItsPivotOnTheTile) {
  auto part = Part("mesh", {"b", "a", "c"});
  part.offset = {.2f, 0};
  part.flipX = true;
  const TiledPiece piece = Loaded(eDrawType::Mesh, part);
  EXPECT_EQ(Submitted().VertexCount(), 0u);  // the first draw only started the loads
  piece->AddDraw(50, 50);
  piece->AddDraw(52, 54);
  const Mesh& mesh = Submitted();
  // The flip mirrors the offset along with the picture: unflipped the quad would run from -1.08 to
  // 1.48, flipped it runs from 1.08 to -1.48. Corners 0 and 1 are opposite ends of a diagonal,
  // which both triangles share.
  const Vec3 corners[] = {{1.08f, 0}, {-1.48f, 1.28f}, {-1.48f, 0}, {1.08f, 1.28f}};
  for (std::size_t i = 0; i < 4; ++i) EXPECT_TRUE(Near(mesh.Get<Vec3>(Channel::Position)[i], corners[i]));
  // Each sprite is a quarter of the texture wide. The first tile takes the first name, b, from .25
  // to .5; the second takes the third name, c, from .5 to .75.
  EXPECT_EQ(All<Vec2>(mesh, Channel::Uv0),
            (std::vector<Vec2>{
                {.25f, 0}, {.5f, .5f}, {.5f, 0}, {.25f, .5f}, {.5f, 0}, {.75f, .5f}, {.75f, 0}, {.5f, .5f}}));
  EXPECT_TRUE(std::ranges::equal(mesh.GetTriangles(),
                                 std::vector<std::uint32_t>{0, 1, 2, 1, 0, 3, 4, 5, 6, 5, 4, 7}));
}

TEST_F(Drawers, AMeshHoldsWhatWasLastSubmitted) {
  const TiledPiece piece = Loaded(eDrawType::Mesh, Part("mesh", {"a"}));
  // The counts go up and down so that both growing the mesh and leaving out the rest of a larger
  // pass are tried.
  for (const int tiles : {3, 1300, 2, 700}) {
    Pass(piece, tiles);
    const Mesh& mesh = Submitted();
    ASSERT_EQ(mesh.VertexCount(), tiles * 4u);
    EXPECT_EQ(mesh.GetTriangles().size(), tiles * 6u);
    // The six indices of a quad end with its fourth vertex, so the last index is one less than the
    // vertex count.
    EXPECT_EQ(mesh.GetTriangles().back(), tiles * 4u - 1);
    EXPECT_TRUE(Near(mesh.Get<Vec3>(Channel::Position)[0], {-1.28f, -.64f}));
  }
  const Mesh& shown = Submitted();
  const auto before = All<Vec3>(shown, Channel::Position);
  // The draw is only collected until the next submission. It then follows the 700 quads already
  // there, making 701 quads or 2804 vertices, and submitting twice in one pass adds nothing.
  piece->AddDraw(0, 0);  // the same pass goes on
  EXPECT_EQ(All<Vec3>(shown, Channel::Position), before);
  EXPECT_TRUE(std::ranges::equal(Submitted().Get<Vec3>(Channel::Position).first(2800), before));
  EXPECT_EQ(Submitted().VertexCount(), 2804u);

  // A submission after an idle pass empties the mesh and drops the drawer from the registry; the
  // next draw must bring it back.
  NewPass();
  EXPECT_EQ(Submitted().VertexCount(), 0u);
  EXPECT_EQ(TiledMapRenderer::GetTiledDrawArrayCount(), 0);
  Pass(piece, 1);
  EXPECT_EQ(Submitted().VertexCount(), 4u);
}

TEST_F(Drawers, SortedQuadsGoBackToFrontThenLeftToRight) {
  Loaded(eDrawType::Mesh, Part("mesh", {"a"}));
  const auto drawer = TiledDrawMeshRenderDrawer::GetTiledDrawMeshRenderDrawer("mesh");
  drawer->isSort = true;
  const auto sorted = [&](const std::vector<Vec2>& corners) {
    NewPass();
    for (float number = 0; const Vec2 corner : corners) {
      const int first = drawer->SpawnIndex();
      // Only the first corner is set, as the key to sort by. The number goes into the fourth
      // vertex's uv, from where it is read back to tell which quad landed where.
      drawer->vertices[first] = {corner.x, corner.y};
      drawer->uvs[first + 3].x = number++;
    }
    std::vector<float> order;
    const auto uvs = Submitted().Get<Vec2>(Channel::Uv0);
    for (std::size_t i = 3; i < uvs.size(); i += 4) order.push_back(uvs[i].x);
    return order;
  };
  // Quad 3 has the highest y and comes first, quad 2 the lowest and comes last. The .004 of quad 0
  // counts as level with 0, so x decides there: 1 and 4 at x 1, in the order they were spawned,
  // then 0 at x 2.
  EXPECT_EQ(sorted({{2, .004f}, {1, 0}, {5, -1}, {9, 1}, {1, 0}}), (std::vector<float>{3, 1, 4, 0, 2}));

  // With a tolerance, a may equal b and b equal c while a and c differ, which breaks the rules
  // std::sort relies on. No exact order is asked for, only that each of the 900 numbers comes out
  // once.
  std::mt19937 random(1);  // so close together that the order contradicts itself
  std::vector<Vec2> crowd(900);
  for (Vec2& corner : crowd) corner = {float(random() % 100), float(random() % 40) / 1000};
  std::vector<float> order = sorted(crowd);
  std::ranges::sort(order);
  EXPECT_EQ(order.size(), 900u);
  EXPECT_EQ(std::ranges::adjacent_find(order), order.end());
}

TEST_F(Drawers, TheTilingTextureRunsOnFromTileToTile) {
  const TiledPiece piece = Loaded(eDrawType::MeshUVZW, Part("mesh", {"a"}));
  piece->AddDraw(50, 50);
  piece->AddDraw(51, 50);
  const auto uvs = All<Vec4>(Submitted(), Channel::Uv0);
  EXPECT_EQ(uvs[0], (Vec4{0, 0, 0, 0}));
  // x and y pick the sprite, z and w the place in the tiling texture, of which one tile spans .25.
  EXPECT_EQ(uvs[1], (Vec4{.25f, .5f, .25f, .25f}));
  // Half of .25 is .125. Downwards that gives -.125, which wraps round to .875.
  EXPECT_EQ(uvs[4], (Vec4{0, 0, .125f, .875f}));  // half a tile to the right and down
  EXPECT_EQ(uvs[6], (Vec4{.25f, 0, .375f, .875f}));
}

TEST_F(Drawers, ACuttingPieceTakesTheShapeOfAnotherSlotsPiece) {
  const int cutterId = AddTerrain(eDrawType::Mesh, Part("mesh2", {"c"}));
  terrains->elements[0].N = Part("mesh2", {"b"});
  // Tile (50, 50) has neighbours to the right, below and between these, which asks for RD. Without
  // that piece the fallback has to step in.
  terrains->elements[0].RD = {};
  terrains->Init(nullptr);
  const int shapesId = terrains->GetElementDrawId(0),
            cutId = AddTerrain(eDrawType::MeshUVZWCutting, Part("mesh", {"a"}));
  const auto pass = [&] {
    NewPass();
    Cover(Helper::SpawnTerrainTypeIndex(shapesId, 3, true), {50, 50}, {52, 52});  // never drawn itself
    // The upper bounds are exclusive, so this covers (49, 50) and (50, 50), which makes eight
    // vertices.
    Cover(Helper::SpawnTerrainTypeIndex(cutId, 0, false), {49, 50}, {51, 51});
    Helper::BlendCurrentTerrainDatas();
    Helper::DrawCurrentTerrainDatas();
    loader->Answer();
  };
  terrains->SetCuttingDrawId(cutId, shapesId, 0);
  // Loads begin while a pass is drawn and are answered at its end, so it takes more than one pass
  // until both quads have their shapes.
  for (int i = 0; i < 3; ++i) pass();
  const auto shapes = All<Vec2>(Submitted(), Channel::Uv1);
  ASSERT_EQ(shapes.size(), 8u);
  EXPECT_EQ(shapes[1], (Vec2{.75f, .5f}));  // its mask has no piece: piece F
  EXPECT_EQ(shapes[5], (Vec2{.5f, .5f}));  // not covered by the other slot: piece N

  const auto edges = Make<TiledMapDrawPrefabsTerrainEdgeSetting>();
  auto& edge = edges->elements.emplace_back();
  edge.drawState.drawType = eDrawType::Mesh;
  edge.N = Part("mesh2", {"b"});
  edge.R = Part("mesh2", {"c"});
  edges->Init(nullptr);
  // The last argument tells which registry the shape's id belongs to: 0 for terrains, 1 for edges.
  terrains->SetCuttingDrawId(cutId, edges->GetElementDrawId(0), 1);
  for (int i = 0; i < 2; ++i) {
    NewPass();
    Helper::AddTerrainEdgeUV(Helper::SpawnTerrainEdgeTypeIndex(edges->GetElementDrawId(0), 0, true), 50, 50);
    Cover(Helper::SpawnTerrainTypeIndex(cutId, 0, false), {49, 50}, {52, 51});
    Helper::BlendCurrentTerrainDatas();
    Helper::DrawCurrentTerrainDatas();
    loader->Answer();
  }
  const auto sides = All<Vec2>(Submitted(), Channel::Uv1);
  // Quads come last tile first: 51, 50, 49. Only tile 49 has the covered tile on its right and
  // finds a piece for that, R with c at .5. Tile 51 would need L, which is not set, and so gets N
  // like tile 50.
  EXPECT_EQ((std::vector{sides.at(0).x, sides.at(4).x, sides.at(8).x}), (std::vector{.25f, .25f, .5f}));

  // An id that no registry has given out is found only when the pass draws.
  terrains->SetCuttingDrawId(cutId, cutterId + 5000, 0);
  EXPECT_ANY_THROW(pass());
}

TEST_F(Drawers, APieceWithoutAllItsSpritesNeverDraws) {
  CaughtLog log;
  int told = 0;
  Helper::loadFinishChange = [&] { ++told; };
  // A missing name doesn't keep the load from finishing, so the callback comes; a missing atlas
  // brings no callback.
  Loaded(eDrawType::Mesh, Part("mesh", {"a", "x"}))->AddDraw(50, 50);
  EXPECT_EQ(told, 1);
  Loaded(eDrawType::Mesh, {"mesh", "lost", {"a"}, {}})->AddDraw(50, 50);
  EXPECT_EQ(told, 1);
  EXPECT_EQ(Submitted().VertexCount(), 0u);
  // Both pieces were drawn twice, yet each problem is logged once.
  EXPECT_EQ(log.Text(),
            "table中未发现SpritesName: x\n\n图集设置信息为null, 可以重新导入一次图集进行更新, 请检查:lost\n");
}

TEST_F(Drawers, AReleaseDestroysTemplatesAlsoThoseOnTheirWay) {
  Loaded(eDrawType::Mesh, Part("mesh", {"a"}));
  // Requested but not answered yet, so the release has no template to destroy and the late answer
  // must not leave one behind.
  TiledDrawMeshRenderDrawer::GetTiledDrawMeshRenderDrawer("mesh2")->TryLoad();
  Helper::Release();
  loader->Answer();
  app.Step(.01);
  EXPECT_EQ(land->ChildCount(), 0);

  TiledDrawMeshRenderDrawer::GetTiledDrawMeshRenderDrawer("mesh2")->TryLoad();
  Helper::Release();
  // The answer now finds neither its request nor the parent object it would have gone to.
  DestroyNow(land);
  loader->Answer();
  app.Step(.01);
  EXPECT_TRUE(loader->files["mesh2"]);  // the template isn't destroyed as a copy would be
}

TEST_F(Drawers, ALoadMayEndInAScriptThatReleasesAllInTheMiddleOfAPass) {
  struct Hasty : ITiledDrawBuild {
    explicit Hasty(SlowLoader& slow) : loader(slow) {}
    void AddDraw(int, int) override { loader.Answer(); }
    SlowLoader& loader;
  };
  const int id = AddTerrain(eDrawType::Mesh, Part("mesh", {"a"}));
  // Entry 255 serves tiles with all eight neighbours, here the inner 3 by 3 of the 5 by 5 tiles.
  // Drawing runs last first, so border tiles come before it, and its draw then answers their loads
  // while the loop is still running.
  TiledMapTerrain::TableOf(id)[255] = Make<Hasty>(*loader);
  int told = 0;
  Helper::loadFinishChange = [&] {
    ++told;
    Helper::Release();
  };
  Cover(Helper::SpawnTerrainTypeIndex(id, 3, 0), {50, 50}, {55, 55});
  Helper::BlendCurrentTerrainDatas();
  Helper::DrawCurrentTerrainDatas();
  Helper::UpdateRenderer();
  app.Step(.01);
  EXPECT_GT(told, 0);
  EXPECT_EQ(land->ChildCount(), 0);
}

TEST_F(Drawers, APoolHidesWhatAPassLeavesOver) {
  const TiledPiece piece = Loaded(eDrawType::Instance, Part("tree", {}));
  EXPECT_EQ(Shown(), "");
  // The pool grows to the largest pass so far and doesn't shrink; spare instances are only hidden
  // and are used again from the front.
  for (const auto& [tiles, shown] :
       {std::pair(4, "####"), {2, "##.."}, {5, "#####"}, {0, "....."}, {1, "#...."}}) {
    Pass(piece, tiles);
    EXPECT_EQ(Shown(), shown);
  }
  Pass(piece, 18);  // two passes between submissions
  Pass(piece, 2);
  EXPECT_EQ(Shown(), "##................");
  EXPECT_TRUE(Near(land->Child(1)->Position(), {1.28f, -.64f}));

  // With this change, leftovers are moved far away instead of being switched off, so the second
  // instance still counts as active.
  TiledDrawSpritePrefabPool::GetTiledDrawSpritePrefabPool("tree")->drawChange = DrawMove::Instance();
  Pass(piece, 1);
  EXPECT_EQ(Shown(), "##................");
  EXPECT_TRUE(Near(land->Child(1)->Position(), {20000, 20000, 20000}));
}

TEST_F(Drawers, PooledSpritesWaitForTemplateAndSprites) {
  const auto sprite = Make<Sprite>();
  loader->files["atlas"] = sprite.Get();
  int told = 0;
  Helper::loadFinishChange = [&] { ++told; };
  auto& element = terrains->elements.emplace_back();
  element.N = {"tree", "atlas", {"a", "b"}, {0, 1}, true};
  // This many instances are made in advance, and hidden, once the template is there.
  element.defaultNumber = 3;
  terrains->Init(nullptr);
  const TiledPiece piece = TiledMapTerrain::TableOf(terrains->GetElementDrawId(0))[0];
  Pass(piece, 2);
  EXPECT_EQ(Shown(), "");
  loader->Answer();
  // One call for the template and one for the sprites. The two draws made before that are lost, so
  // the three instances stay hidden.
  EXPECT_EQ(told, 2);
  EXPECT_EQ(Shown(), "...");

  const auto other = Make<Sprite>();
  // Gives the second tile a sprite of its own, to show that neighbouring tiles take different
  // entries.
  dynamic_cast<TiledDrawSpritePrefabDrawFull&>(*piece).sprites[1] = other;
  Pass(piece, 2);
  EXPECT_EQ(Shown(), "##.");
  EXPECT_EQ(land->Child(0)->Get<SpriteRenderer>()->sprite, sprite);
  EXPECT_EQ(land->Child(1)->Get<SpriteRenderer>()->sprite, other);
  EXPECT_TRUE(land->Child(1)->Get<SpriteRenderer>()->flipX);
  EXPECT_TRUE(Near(land->Child(0)->Position(), {0, 1}));
}

TEST_F(Drawers, InstancesGoInBatchesToTheirCameras) {
  const auto camera = SceneObject::Create("eye")->Add<Camera>();
  const auto drawer = Make<TiledDrawMaterial>(0.f, Vec2{1, 1});
  drawer->mesh = TiledMapRenderer::GetMesh(2.56f, 1);
  drawer->material = Make<Material>("Sprites/Default");
  EXPECT_EQ(drawer->mesh, TiledMapRenderer::GetMesh(2.56f, 1));
  EXPECT_EQ(drawer->mesh->name, "2.56x1");
  const auto seen = [&](int tiles) {
    Pass(drawer, tiles);
    // Cleared before and after, so that only this submission is counted and nothing reaches the
    // next call.
    FrameDraws().Reset();
    Helper::UpdateRenderer();
    CommandList commands;
    camera->Record(FrameDraws(), commands);
    FrameDraws().Reset();
    const std::string text = commands.Text();
    int instances = 0;
    // Adds up the numbers that follow each " x" in the recorded commands, since one pass may be
    // split over several batches.
    for (auto at = text.find(" x"); at != text.npos; at = text.find(" x", at + 1))
      instances += std::atoi(&text[at + 2]);
    return instances;
  };
  for (const int tiles : {9, 1023, 1024, 2500, 0, 1}) EXPECT_EQ(seen(tiles), tiles);
  Helper::Release();  // a drawer that outlives the release registers again
  EXPECT_EQ(seen(2), 2);
  // Instances now go to the other camera alone, so the recorded one sees none.
  TiledMapRenderer::targetCamera = SceneObject::Create("other")->Add<Camera>();
  EXPECT_EQ(seen(5), 0);
  TiledMapRenderer::instancedDraw = false;  // plain renderers show to all cameras
  EXPECT_EQ(seen(5), 5);
}

TEST_F(Drawers, TheRegistryGrowsAndForgetsExactlyTheUnused) {
  std::vector<TiledPiece> drawers(1100);
  for (TiledPiece& drawer : drawers) (drawer = Make<TiledDrawMaterial>(Matrix()))->AddDraw(0, 0);
  NewPass();
  // Every fourth of 1100 drawers draws again, which leaves 275. They must close ranks at the front
  // of the registry, since the loop below reads places 0 to 274.
  for (std::size_t i = 0; i < drawers.size(); i += 4) drawers[i]->AddDraw(0, 0);
  Helper::UpdateRenderer();
  EXPECT_EQ(TiledMapRenderer::GetTiledDrawArrayCount(), 275);
  for (int i = 0; i < 275; ++i) EXPECT_TRUE(TiledMapRenderer::GetTiledDrawing(i)->OnDrawing());
}

}  // namespace
