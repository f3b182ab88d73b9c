// The two kinds of slot that a pass fills with the tiles of one terrain. A terrain slot chooses each tile's
// piece by which of its eight neighbours it also covers; an edge slot grows a border round what it covers.
// Within a pass: AddData for every tile, BlendDatas, DrawDatas. Both draw the last added first.
#pragma once

#include "worldmap/renderer/piece_tables.h"
#include "worldmap/renderer/tile_window.h"

struct eTileDirection {  // bits of a terrain's mask; up is v - 1, left is u - 1
  static constexpr int None = 0, Up = 1, Down = 2, Left = 4, Right = 8;
  static constexpr int LU = 16, LD = 32, RU = 64, RD = 128;
  static constexpr int SidesAll = 15, CornerAll = 240, Full = 255;

  // On how many of the two axes a tile has neighbours.
  static constexpr int SidesNumber(int mask) {
    return bool(mask & (Up | Down)) + bool(mask & (Left | Right));
  }
};

enum class eTileBlendType : int { None, Corners, Sides, Full };  // all but None blend alike

struct TerrainElement {
  static constexpr int kOutDrawRange = 3;
  std::int16_t direction = 0;
  std::int8_t range = 0;  // from outDrawRange on it is not drawn, but shapes its neighbours
  std::int16_t u = 0, v = 0;
  int drawNumber = 0;
};

class TiledMapTerrain final : public TileWindow<TerrainElement> {
 public:
  static platform::Shared<TerrainTableRegistry> tiledDrawsTerrainMap;
  static PieceTable TableOf(int drawId);  // throws when there is none

  int tileBlendType = int(eTileBlendType::Full);

  void BlendDatas();  // sets the masks; strands one tile wide fall apart into single tiles
  void DrawDatas();
  void ImmediatelyAddDrawUV(int u, int v, int direction);

  // The sides of `pos` on which a cell is present whose mask is not `checkD`. CheckDirection: 255 if `pos`
  // itself is such a cell.
  int GetDirection(int pos, int checkD) const;
  int CheckDirection(int pos, int checkD) const { return Differs(pos, checkD) ? eTileDirection::Full : 0; }

 private:
  bool Differs(std::int64_t pos, int mask) const;
  bool CutStrandsLoose();
};

struct eTileEdgeDirection {
  static constexpr int None = 0, Full = 15;
  static constexpr int Up = 8, Down = 4, Left = 2, Right = 1;  // where an edge cell has a covered tile
  static constexpr int LeftUp = 8, RightUp = 4, LeftDown = 2, RightDown = 1;  // which outer corner it forms
};

struct TerrainEdgeElement {
  static constexpr int kOutDrawRange = 6, kEdge = -100;
  std::int16_t direction = 0, corner = 0;
  std::int8_t range = 0;  // kEdge: made by blending. Edges are drawn whatever their range.
  std::int16_t u = 0, v = 0;
  int drawNumber = 0;
};

class TiledMapTerrainEdge final : public TileWindow<TerrainEdgeElement> {
 public:
  static platform::Shared<EdgeTableRegistry> tiledDrawsTerrainMap;
  static TiledDrawData TableOf(int drawId);  // throws when there is none

  platform::Array<int> drawArrayEdge;  // the cells that the last blend made
  int drawArrayOffsetEdge = 0;

  TiledMapTerrainEdge() { drawArrayEdge.Resize(drawArray.size()); }

  void BlendDatas();
  void DrawDatas();  // without a table it logs an error
  void ImmediatelyAddDrawUVEdge(int u, int v, int direction);
  void ImmediatelyAddDrawUVCorner(int u, int v, int direction);

 private:
  TileElement& Claim(int index, int du, int dv);
  void MarkBorder(int index, const Interior& interior);
};
