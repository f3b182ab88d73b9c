/*
 * Checks the slots in which a pass collects its tiles. A slot is spawned for a draw id and filled
 * with tiles; blending then works out from the neighbours which piece a tile needs, and drawing
 * calls AddDraw on that piece. Here the pieces are NotedPiece objects, which write down their
 * index and tile, so a whole pass can be compared as one string. Terrain slots draw the tiles they
 * were given, while edge slots also grow a border round them. The order of calls matters: tiles
 * added after blending take no part in it, and NewPass ends the slots in use.
 */
#include "worldmap/renderer/slots.h"

#include <gtest/gtest.h>

#include "base/error_of.h"
#include "support/caught_log.h"
#include "support/terrain_stage.h"

using namespace platform;

namespace {

// Notes "name@u,v", counted from the view's centre.
struct NotedPiece : ITiledDrawBuild {
  NotedPiece(std::string pieceName, std::string* to) : name(std::move(pieceName)), notes(to) {}
  void AddDraw(int u, int v) override {
    *notes +=
        (notes->empty() ? "" : " ") + name + "@" + std::to_string(u - 50) + "," + std::to_string(v - 50);
  }
  std::string name, *notes;
};

struct Slots : testing::Test, TerrainStage {
  using Picture = std::vector<std::string>;  // rows from the centre on; a digit is a tile of that range

  // A piece is named after its own index, so the number in a note is the mask or edge value that
  // was looked up.
  PieceTable Table(const std::string& prefix, int size) {
    PieceTable pieces;
    pieces.Resize(size);
    for (int i = 0; i < size; ++i) pieces[i] = Make<NotedPiece>(prefix + std::to_string(i), &notes);
    return pieces;
  }
  int TerrainId(const std::string& prefix) {
    return TiledMapTerrain::tiledDrawsTerrainMap->Add(Table(prefix, 256));
  }
  int EdgeId(const std::string& prefix) {
    TiledDrawData tables{Table(prefix + "s", 16), Table(prefix + "c", 16)};
    // Corner value 0 means no corner at all, so nothing may be noted for it.
    tables.corner[0] = nullptr;
    return TiledMapTerrainEdge::tiledDrawsTerrainMap->Add(tables);
  }
  // The first character stands for tile (50, 50). A dot adds nothing but still takes up its place
  // in the row.
  static int Fill(int slot, const Picture& picture, void (*add)(int, int, int, int)) {
    for (int v = 50; const std::string& row : picture) {
      for (int u = 50; const char tile : row) {
        if (tile != '.') add(slot, u, v, tile - '0');
        ++u;
      }
      ++v;
    }
    return slot;
  }
  int Terrain(const Picture& picture, const std::string& prefix = "", int blend = 3, bool forbidden = false) {
    return Fill(Helper::SpawnTerrainTypeIndex(TerrainId(prefix), blend, forbidden), picture,
                Helper::AddTerrainUVRange);
  }
  int Edge(const Picture& picture, const std::string& prefix = "") {
    return Fill(Helper::SpawnTerrainEdgeTypeIndex(EdgeId(prefix), 0, 0), picture,
                Helper::AddTerrainEdgeUVRange);
  }
  // Hands over the notes and empties them, so each check sees only what was drawn since the last
  // one.
  std::string Noted() { return std::exchange(notes, {}); }
  std::string Drawn() {
    Helper::BlendCurrentTerrainDatas();
    Helper::DrawCurrentTerrainDatas();
    // Comes after the drawing so that the next picture starts without the slots of this one.
    NewPass();
    return Noted();
  }

  std::string notes;
};

TEST_F(Slots, TilesAndPlacesMapToEachOther) {
  TiledMapSetting::InitMap(101, 51);  // v goes with the half width
  EXPECT_EQ(TiledMapSetting::PlaceOf(25, 50), (Vec2{0, 0}));
  EXPECT_EQ(TiledMapSetting::PlaceOf(26, 50), (Vec2{1.28f, -.64f}));
  EXPECT_EQ(TiledMapSetting::PlaceOf(25, 51), (Vec2{-1.28f, -.64f}));
  // v times the width plus u: 2 * 101 + 3.
  EXPECT_EQ(TiledMapSetting::UVToPointId(3, 2), 205);
  const auto tileAt = [](Vec2 place) {
    UVData uv;
    TiledMapSetting::CalculateXYToUV(place.x, place.y, uv);
    return std::pair(uv.u, uv.v);
  };
  // This place is halfway between tiles 25 and 26, the next one halfway between 24 and 25.
  // Rounding away from zero would give 24 there.
  EXPECT_EQ(tileAt({.64f, -.32f}), std::pair(26, 50));  // halves go up, on both sides of the middle
  EXPECT_EQ(tileAt({-.64f, .32f}), std::pair(25, 50));
  TiledMapSetting::InitMap(1500, 1500);
  // The far corners are where float error is largest, and must still lead back to the same tile.
  for (const auto& tile : {std::pair(0, 0), {1499, 0}, {3, 1499}, {1499, 1499}, {751, 749}})
    EXPECT_EQ(tileAt(TiledMapSetting::PlaceOf(tile.first, tile.second)), tile);
}

TEST_F(Slots, ATerrainsTilesAreDrawnByTheirNeighboursLastFirst) {
  const struct {
    Picture tiles;
    const char* drawn;
    int blend = 3;
  } cases[] = {
      {{"000", "000", "000"}, "21@2,2 93@1,2 73@0,2 55@2,1 255@1,1 203@0,1 38@2,0 174@1,0 138@0,0"},
      {{"000"}, "0@2,0 0@1,0 0@0,0"},  // a strip one tile wide falls apart,
      {{"111"}, "4@2,0 12@1,0 8@0,0"},  // but not in ranges further out
      {{"000", "00."}, "21@1,1 73@0,1 0@2,0 38@1,0 138@0,0"},
      {{"03", "33"}, "138@0,0"},
      {{"00", "00"}, "0@1,1 0@0,1 0@1,0 0@0,0", 0},
      {{"00", "00"}, "21@1,1 73@0,1 38@1,0 138@0,0", 1},
  };
  for (const auto& [tiles, drawn, blend] : cases) {
    Terrain(tiles, "", blend);
    EXPECT_EQ(Drawn(), drawn);
  }
}

TEST_F(Slots, AMaskWithoutAPieceFallsBackOnlyNearTheCentre) {
  const PieceTable pieces =
      TiledMapTerrain::TableOf(Helper::GetTiledMapTerrain(Terrain({"01", "00"}))->drawId);
  // The handle shares its entries with the registered table, so this takes the pieces away from
  // the slot too. The tile of range 0 then falls back to piece 0, while the one of range 1 isn't
  // drawn.
  pieces[138] = pieces[38] = nullptr;
  EXPECT_EQ(Drawn(), "21@1,1 73@0,1 0@0,0");
}

TEST_F(Slots, TheFirstSlotIsDrawnLastAndEdgesAfterTerrains) {
  Terrain({"0"}, "a");
  const int forbidden = Terrain({"0"}, "b", 3, true);
  // Blended while still empty, so the tile added next gets no border.
  Helper::GetTiledMapTerrainEdge(Helper::SpawnTerrainEdgeTypeIndex(EdgeId("e"), 0, 1))->BlendDatas();
  Helper::AddTerrainEdgeUV(0, 50, 50);  // too late to form a border
  Terrain({"0"}, "c");
  // The flag only keeps a slot out of DrawCurrentTerrainDatas; a direct call still draws it.
  Helper::DrawTerrainDatas(forbidden);
  Helper::DrawTerrainEdgeDatas(0);
  EXPECT_EQ(Noted(), "b0@0,0 es0@0,0");
  Helper::GetTiledMapTerrainEdge(0)->isforbidDraw = false;
  Helper::DrawCurrentTerrainDatas();
  EXPECT_EQ(Noted(), "c0@0,0 a0@0,0 es0@0,0");
  Helper::ClearCurrentEdgeTerrain();
  EXPECT_EQ(Drawn(), "c0@0,0 a0@0,0");
}

TEST_F(Slots, AnEdgeGrowsRoundWhatItCovers) {
  Edge({"9"});
  // Side bits tell where the covered tile lies: 1 right, 2 left, 4 below, 8 above. Corner bits do
  // the same for the diagonals: 1 left-up, 2 right-up, 4 left-down, 8 right-down.
  EXPECT_EQ(Drawn(), "s0@0,0 c1@1,1 c2@-1,1 c4@1,-1 c8@-1,-1 s2@1,0 s1@-1,0 s8@0,1 s4@0,-1");
  const struct {
    Picture tiles;
    int u, v, side, corner;
  } cases[] = {
      {{"0.0"}, 1, 0, 3, 0},       {{"0.0"}, 1, 1, 0, 3},
      {{"00", "0."}, 1, 1, 10, 0}, {{"0.", "..", ".0"}, 1, 1, 4, 1},
      {{"0.", ".0"}, 1, 0, 6, 0},  {{"0.0", "...", "0.0"}, 1, 1, 0, 15},
  };
  for (const auto& [tiles, u, v, side, corner] : cases) {
    const int slot = Edge(tiles);
    Helper::BlendCurrentTerrainDatas();
    EXPECT_EQ(Helper::GetTiledMapTerrainEdgeOfDirection(slot, 50 + u, 50 + v), side);
    EXPECT_EQ(Helper::GetTiledMapTerrainEdgeOfDirectionCorner(slot, 50 + u, 50 + v), corner);
    NewPass();
  }
}

TEST_F(Slots, CellsFromBeforeAReleaseAreNotPresent) {
  Edge({"000", "000", "000"});
  Drawn();
  Helper::Release();
  NewPass();
  Edge({"...", ".0."});
  // The full ring round one tile. Any old cell still taken for covered would change these values.
  EXPECT_EQ(Drawn(), "s0@1,1 c1@2,2 c2@0,2 c4@2,0 c8@0,0 s2@2,1 s1@0,1 s8@1,2 s4@1,0");
}

TEST_F(Slots, AClosedCellIsPresentInNoPass) {
  // Goes through several passes because a closed mark must not come to look present again when the
  // pass changes.
  for (int pass = 1; pass < 9; ++pass) {
    const int terrain = Terrain({"0"}), edge = Edge({"0"});
    ASSERT_TRUE(Helper::IsTiledMapTerrainOfDrawing(terrain, 50, 50));
    ASSERT_TRUE(Helper::IsTiledMapTerrainEdgeOfDrawing(edge, 50, 50));
    Helper::CloseDrawTiledMapTerrainUV(terrain, 50, 50);
    Helper::CloseDrawTiledMapTerrainEdgeUV(edge, 50, 50);
    EXPECT_FALSE(Helper::IsTiledMapTerrainOfDrawing(terrain, 50, 50)) << pass;
    EXPECT_FALSE(Helper::IsTiledMapTerrainEdgeOfDrawing(edge, 50, 50)) << pass;
    // Closing affects only the question whether a cell is present. The tile is still in the slot's
    // list and is drawn.
    EXPECT_TRUE(Drawn().starts_with("0@0,0 s0@0,0"));
  }
}

TEST_F(Slots, WhatDoesNotFitIsAnError) {
  const std::string outside = "the tile lies outside the slot's window";
  const int slot = Terrain({});
  // The window is 128 tiles wide with tile 50 at its middle, so it reaches from -14 to 113.
  EXPECT_EQ(ErrorOf([&] { Helper::AddTerrainUV(slot, 50, 114); }), outside);
  EXPECT_EQ(ErrorOf([&] { Helper::AddTerrainUV(99, 50, 50); }), "no such slot: 99");
  Helper::AddTerrainUV(slot, -14, -14);  // the first cell, which has no neighbours above and is never drawn
  EXPECT_EQ(ErrorOf(Helper::BlendCurrentTerrainDatas), outside);
  Helper::DrawCurrentTerrainDatas();
  EXPECT_EQ(Noted(), "");
  // Starts at 1 because the tile at (-14, -14) already took a place. Adding the same tile again
  // takes a new place each time.
  for (int i = 1; i < 6144; ++i) Helper::AddTerrainUV(slot, 50, 50);
  EXPECT_EQ(ErrorOf([&] { Helper::AddTerrainUV(slot, 50, 50); }), "too many tiles in one slot");

  NewPass();
  Terrain({"0"});
  TiledMapTerrain::sceneWidth = 9000;  // the window stays as small as it was made
  EXPECT_EQ(ErrorOf(Helper::BlendCurrentTerrainDatas), outside);
  // Put back at once, as the value is static and would reach the slots made afterwards.
  TiledMapTerrain::sceneWidth = 128;

  NewPass();
  CaughtLog log;
  // No edge has this id: it is logged and nothing is drawn. For a terrain the unknown id shows
  // only when drawing throws.
  Helper::AddTerrainEdgeUV(Helper::SpawnTerrainEdgeTypeIndex(7, 0, 0), 50, 50);
  EXPECT_EQ(Drawn() + log.Text(), "drawId: 7\n");
  Helper::AddTerrainUV(Helper::SpawnTerrainTypeIndex(40, 3, 0), 50, 50);
  EXPECT_GE(Helper::drawTerrainArray.size(), 80u);
  EXPECT_THROW(Helper::DrawCurrentTerrainDatas(), NullReference);
}

TEST_F(Slots, OneSlotDrawsInAnothersPlace) {
  const int a = Terrain({"00", "00"}, "a"), b = Terrain({}, "b");
  const int border = Edge({"0"}, "e"), other = Edge({}, "f");
  Helper::BlendCurrentTerrainDatas();
  Helper::OverridAddDrawTiledMapTerrainUV(b, 50, 50, a);
  Helper::ReferAddDrawTiledMapTerrainUV(b, 51, 50, a);
  Helper::AddDrawTiledMapTerrainUV(b, 52, 50, 7);
  Helper::SetDrawTiledMapTerrainUVOfRange(a, 51, 51, 3);
  Helper::DrawTerrainDatas(a);
  // The first call takes tile (0, 0) away from a and the second leaves (1, 0) with it, so only the
  // latter is noted for both. The tile at (1, 1) was set to range 3 and so isn't drawn.
  EXPECT_EQ(Noted(), "b138@0,0 b38@1,0 b7@2,0 a73@0,1 a38@1,0");
  Helper::OverridAddDrawTiledMapTerrainEdgeUV(other, 51, 51, border);
  Helper::ReferAddDrawTiledMapTerrainEdgeUV(other, 51, 50, border);
  Helper::AddDrawTiledMapTerrainEdgeUV(other, 50, 50, 5);
  Helper::AddDrawTiledMapTerrainEdgeCornerUV(other, 50, 50, 6);
  // Tile (1, 1) of the border has side 0 and corner 1, so both tables note it. Tile (1, 0) has
  // side 2 and no corner, so only the side is noted.
  EXPECT_EQ(Noted(), "fs0@1,1 fc1@1,1 fs2@1,0 fs5@0,0 fc6@0,0");
  EXPECT_EQ(Helper::GetTiledMapTerrainEdge(border)->CellOf(51, 51).range, 7);
}

TEST_F(Slots, OverlappingTerrainsAreCombined) {
  const int source = Terrain({"000", "000", "000"}, "s"), target = Terrain({}, "t");
  const int dest = Terrain({"0000", "0000", "0000"}, "d");  // goes on to the right
  Helper::BlendCurrentTerrainDatas();
  Helper::BlendTerrainSides(source, target, dest);
  // Only the right column of source is drawn, with source's own masks, because there dest goes on
  // beyond it.
  EXPECT_EQ(Noted(), "t38@2,0 t55@2,1 t21@2,2");
  // Indices follow the order in which tiles were added, so in the 3 by 3 source the centre is 4
  // and the right column 2, 5 and 8. A result of -1 means that none is left.
  EXPECT_EQ(Helper::GetNextSourceSideHasDestIndex(3), 5);
  EXPECT_EQ(Helper::GetTerrainNextFull(0), 4);
  EXPECT_EQ(Helper::GetTerrainNextFull(5), -1);
  EXPECT_EQ(Helper::GetTerrainNextSourceSide(4), 5);

  Helper::DrawTerrainSidesDouble(source, dest, TerrainId("n"), TerrainId("e"));
  // Where both outlines agree, the first table is used with the shared mask. Where dest runs on
  // past the corners of source, the second gives 4 and 7. The side between them, (2, 1), gets
  // nothing.
  EXPECT_EQ(Noted(), "n138@0,0 n174@1,0 e4@2,0 n203@0,1 n73@0,2 n93@1,2 e7@2,2");

  Helper::OverlayFull(source, dest);
  Helper::DrawTerrainDatas(source);
  // What is left of source are the tiles whose masks are the same in dest; the centre and the
  // right column are gone.
  EXPECT_EQ(Noted(), "s93@1,2 s73@0,2 s203@0,1 s174@1,0 s138@0,0");
}

}  // namespace
