/*
 * Checks how settings turn named sprite parts into tables of pieces, which a drawer looks up by
 * neighbour mask or edge bits. Init builds a table for the elements it can draw and registers it
 * under an id; GetElementDrawId or FindElementDrawId gives that id, and TableOf leads from it to
 * the pieces. To see which part serves which mask, the tests give each part a sprite named after
 * its own field and read the name back from the table. The ids live in static registries, so
 * releases and Destroy are tried against each other as well.
 */
#include "worldmap/renderer/piece_settings.h"

#include <gtest/gtest.h>

#include "platform/script/scripts.h"
#include "support/caught_log.h"
#include "support/terrain_stage.h"
#include "worldmap/renderer/instanced_drawer.h"
#include "worldmap/renderer/mesh_pieces.h"

using namespace platform;

namespace {

struct PieceSettings : testing::Test, TerrainStage {
  // Gives each piece of the element a sprite of the piece's own name.
  template <class Element>
  static void NameAll(Element& element) {
    // Goes through the reflected fields and leaves those of other types alone, so a part added to
    // the element is covered without a change here.
    for (const Field& field : TypeOf<Element>().fields) {
      if (field.type != &TypeOf<PrefabTerrainSetting::SpriteElement>()) continue;
      *static_cast<PrefabTerrainSetting::SpriteElement*>(field.In(&element)) = Part("mesh", {field.name});
    }
  }
  // Gives a dash where the table has no piece. The cast is to a reference, so a piece of another
  // kind throws instead of passing unnoticed.
  static std::string NameAt(const PieceTable& table, int index) {
    return table[index] ? dynamic_cast<TiledDrawMeshRenderSprite&>(*table[index]).spritesName[0] : "-";
  }
};

TEST_F(PieceSettings, NamedPiecesServeTheirMasks) {
  NameAll(terrains->elements.emplace_back());
  terrains->elements[0].drawType = eDrawType::Mesh;
  terrains->Init(nullptr);
  const PieceTable pieces = TiledMapTerrain::TableOf(terrains->GetElementDrawId(0));
  std::string names;
  // The bits are 1 up, 2 down, 4 left, 8 right, 16 left-up, 32 left-down, 64 right-up and 128
  // right-down. U needs 1 + 4 + 8 = 13 and ignores the diagonals, so 253 gives U too. LU needs 1 +
  // 4 + 16 = 21; plain 5 lacks the diagonal and has no piece. The last four masks are such gaps.
  for (const int mask :
       {0, 13, 253, 174, 55, 203, 21, 245, 38, 73, 138, 159, 111, 223, 239, 191, 127, 255, 5, 12, 15, 63}) {
    names += NameAt(pieces, mask) + " ";
  }
  EXPECT_EQ(names, "N U U D L R LU LU LD RU RD LU_RD LD_RU LU_RU_RD RU_RD_LD RD_LD_LU LD_LU_RU F - - - - ");
  // Eight pieces fit one mask each: N, F, the two with opposite corners and the four with three
  // corners. The four sides ignore all four diagonals, 16 masks each, and the four corners ignore
  // three bits, 8 masks each: 104 in all.
  EXPECT_EQ(std::ranges::count_if(pieces, [](const TiledPiece& piece) { return bool(piece); }),
            8 + 4 * 16 + 4 * 8);
  EXPECT_EQ(terrains->elements[0].drawState.scale, 1);
}

TEST_F(PieceSettings, EdgePiecesAreNamedAfterTheirBits) {
  const auto edges = Make<TiledMapDrawPrefabsTerrainEdgeSetting>();
  NameAll(edges->elements.emplace_back());
  edges->elements[0].drawState.drawType = eDrawType::Mesh;
  edges->Init(nullptr);
  const TiledDrawData tables = TiledMapTerrainEdge::TableOf(edges->GetElementDrawId(0));
  // A tile with no corner bits has nothing to draw, so entry 0 of the corner table stays empty.
  EXPECT_EQ(NameAt(tables.edge, 0) + NameAt(tables.corner, 0) + NameAt(tables.corner, 15), "N-C_F");
  for (int value = 1; value < 16; ++value) {
    for (int bit = 0; bit < 4; ++bit) {
      const char* const corners[] = {"RD", "LD", "RU", "LU"};
      // Value 5, for example, has bits 0 and 2, so its side piece must have R and D in its name
      // and neither L nor U.
      const bool set = value >> bit & 1;
      EXPECT_EQ(NameAt(tables.edge, value).find("RLDU"[bit]) != std::string::npos, set) << value;
      // Corner value 15 is left out because its piece is called C_F and names no corners.
      if (value < 15)
        EXPECT_EQ(NameAt(tables.corner, value).find(corners[bit]) != std::string::npos, set) << value;
    }
  }
}

TEST_F(PieceSettings, IdsAreGivenLastFirstAndFreedOnlyInTheirOwnRegistry) {
  terrains->elements.resize(3);
  terrains->elementFulls.resize(2);
  terrains->elementFulls[1] = {"road", {{}, Part("mesh", {"b"})}, {eDrawType::Mesh, {}}};
  terrains->Init(nullptr);
  // Numbering starts at 1 and runs from the last element of each list to its first: 3, 2, 1 for
  // the elements, then 5, 4 for the full ones.
  EXPECT_EQ(terrains->_elementsDrawId, (std::vector{3, 2, 1, 5, 4}));
  // The index counts through both lists: after three elements, index 4 is the second full element,
  // which also happens to have id 4.
  EXPECT_EQ(terrains->GetElementName(4), "road");
  EXPECT_EQ(NameAt(TiledMapTerrain::TableOf(4), 0) + NameAt(TiledMapTerrain::TableOf(4), 1), "-b");

  Helper::Release();
  const auto later = Make<TiledMapDrawPrefabsTerrainSetting>();
  later->elements.resize(2);
  later->Init(nullptr);
  // These ids were given by the registry from before the release. Destroying their owner must not
  // take away the two that were registered since.
  terrains->Destroy();
  EXPECT_EQ(TiledMapTerrain::tiledDrawsTerrainMap->Count(), 2);
  later->Destroy();
  EXPECT_EQ(TiledMapTerrain::tiledDrawsTerrainMap->Count(), 0);
}

TEST_F(PieceSettings, SpritesBecomeInstancedDrawersWithMaterialsOfTheirOwn) {
  const auto sprite = Make<Sprite>();
  sprite->part = {0, 0, 200, 50};
  const auto setting = Make<TiledMapDrawSpritesTerrainSetting>();
  setting->layer = 5;
  setting->elements.resize(3);
  auto& element = setting->elements[1];
  // Both elements bear the name, but only the second has a material and a sprite; the lookup has
  // to lead to that one.
  setting->elements[0].name = element.name = "marsh";
  element.material = Make<Material>("Sprites/Default");
  element.F.sprite = sprite;
  setting->Init();
  EXPECT_EQ(setting->FindElementDrawId("moor"), 0);
  const PieceTable pieces = TiledMapTerrain::TableOf(setting->FindElementDrawId("marsh"));
  EXPECT_FALSE(pieces[0]);
  const auto& drawer = dynamic_cast<TiledDrawMaterial&>(*pieces[255]);
  // 200 by 50 pixels at 100 pixels to the unit.
  EXPECT_EQ(drawer.mesh->name, "2x0.5");
  EXPECT_EQ(drawer.layer, 5);
  // The drawer works on a copy, so what it changes there doesn't reach the material in the
  // setting.
  EXPECT_NE(drawer.material, element.material);
}

TEST_F(PieceSettings, AScriptDrawsDecorations) {
  const auto setting = Make<TiledMapDrawPrefabsDecoratesSetting>();
  setting->elements.resize(3);
  setting->elements[0].assetPath = "given";
  // A decoration of this type gets no drawer, so its id is 0, as the script checks.
  setting->elements[1].drawType = eDrawType::MeshUVZW;
  setting->elements[2] = {"bush", "table", "mesh", {"a"}, {}, eDrawType::Mesh,
                          true,   false,   false,  false, 0,  {}};
  loader->files["setting"] = setting.Get();
  CaughtLog log;
  OpenScripts();
  RunScript(R"lua(
    Helper = CS.TiledMapRendererHelper
    Helper.LoadAsset("setting", function(asset) setting = asset; setting:Init(nil) end)
    Helper.LoadAsset("tree", function(asset) tree = asset end))lua");
  // Both callbacks run here; the globals setting and tree don't exist for scripts before this.
  loader->Answer();
  // Drawing id 0 raises no error, but an unknown id does. The pool gets its template by hand, so
  // it can make an instance at once, and refObject must keep a script's table alive through a
  // garbage collection.
  RunScript(R"lua(
    town, nothing, bush = setting:GetElementDrawId(0), setting:GetElementDrawId(1), setting:GetElementDrawId(2)
    assert(nothing == 0 and setting:GetElementCount() == 3 and setting:GetElementName(2) == "bush")
    Helper.AddDecorateUV(nothing, 50, 50)
    Helper.AddDecorateUV(bush, 50, 50)
    assert(not pcall(Helper.AddDecorateUV, 16, 50, 50))
    local pool = CS.TiledDrawSpritePrefabPool.GetTiledDrawSpritePrefabPool("given")
    pool.asset = tree
    Helper.AddDecorateUVAndSetSort(town, 51, 50, 77)
    assert(pool._size == 1 and pool._element[0].sp.sortingOrder == 77)
    pool._element[0].refObject = {owner = "us"}
    collectgarbage()
    assert(pool._element[0].refObject.owner == "us")
    local place = pool._element[0].trans:Position()
    local tile = CS.TiledMapSetting.CalculateXYToUV(place.x, place.y)
    assert(tile.u == 51 and tile.v == 50 and CS.eTileDirection.SidesNumber[CS.eTileDirection.SidesAll] == 2))lua");
  loader->Answer();
  RunScript(R"lua(
    assert(not pcall(Helper.AddDecorateUVAndSetSort, bush, 50, 50, 1)) -- but it is drawn
    CS.TiledMapDecorate.AddDatas(bush, {CS.UVData(1, 1), CS.UVData(2, 2), CS.UVData(3, 3)}, 2)
    CS.TiledMapRenderer.graphicsElementBeforeDrawingEvent = function() Helper.AddDecorateUV(bush, 9, 9) end
    Helper.UpdateRenderer())lua");
  CloseScripts();
  // Four quads: the one drawn before its sort order was refused, two of the three from AddDatas,
  // whose last argument limits them, and the one added by the event just before drawing. The very
  // first draw of bush only started its loads.
  EXPECT_EQ(land->Child("mesh")->Get<MeshFilter>()->mesh->VertexCount(), 16u);
  EXPECT_EQ(log.Text(), "不能添加空对象\n");
}

}  // namespace
