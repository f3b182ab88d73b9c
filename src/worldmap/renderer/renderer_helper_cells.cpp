// The helper's operations on single cells and across slots. All windows have one centre, so a tile has the
// same index in each.
#include "base/hotfix.h"
#include "worldmap/renderer/renderer_helper.h"

using namespace platform;
using Helper = TiledMapRendererHelper;
using To = eTileDirection;

namespace {

bool IsFull(const TerrainElement& cell) { return cell.direction == To::Full; }

bool HaveSameSides(const TerrainElement& a, const TerrainElement& b) {
  return !((a.direction ^ b.direction) & To::SidesAll);
}

// Whether `dest` goes on beyond the border of `source` at this cell.
bool GoesBeyond(const TerrainElement& source, const TerrainElement& dest) {
  if (IsFull(source) || !TiledMapTerrain::IsPresent(dest)) return false;
  return (dest.direction & To::SidesAll & ~source.direction) ||
         (IsFull(dest) && source.direction != To::SidesAll);
}

template <class Holds>  // holds(index of the cell)
int FindListed(const TiledMapTerrain& slot, int start, Holds holds) {
  for (int i = start; i < slot.drawArrayOffset; ++i)
    if (holds(slot.drawArray[i])) return i;
  return -1;
}

// The mask of the piece with which a common border ends at this cell: the sides on which it goes on, and the
// inside of the terrain.
int EndMask(const TiledMapTerrain& source, const TiledMapTerrain& dest, int cell) {
  const std::int64_t row = TiledMapTerrain::sceneWidth;
  const std::pair<int, std::int64_t> steps[] = {
      {To::Left, -1}, {To::Right, 1}, {To::Up, -row}, {To::Down, row}};
  int common = source.GetDirection(cell, To::Full) & dest.GetDirection(cell, To::Full);
  for (const auto& [side, step] : steps)
    if (!HaveSameSides(source.CellAt(cell + step), dest.CellAt(cell + step))) common &= ~side;
  if (!common) return 0;
  const bool across = common & (To::Left | To::Right);
  if (!source.IsPresent(source.CellAt(cell - (across ? row : 1)))) return common;
  return common | (across ? To::Up | To::Down : To::Right);
}

void DrawEdgeLike(Helper::Edge slot, int u, int v, TerrainEdgeElement like) {
  slot->ImmediatelyAddDrawUVEdge(u, v, like.direction);
  slot->ImmediatelyAddDrawUVCorner(u, v, like.corner);
}

}  // namespace

// ---- cells of terrains ----

bool Helper::IsTiledMapTerrainOfDrawing(int slot, int u, int v) {
  HOTFIX(slot, u, v);
  return TiledMapTerrain::IsPresent(TerrainAt(slot).CellOf(u, v));
}

int Helper::GetTiledMapTerrainOfDirection(int slot, int u, int v) {
  HOTFIX(slot, u, v);
  return TerrainAt(slot).CellOf(u, v).direction;
}

void Helper::SetDrawTiledMapTerrainUVOfRange(int slot, int u, int v, int range) {
  HOTFIX(slot, u, v, range);
  TerrainAt(slot).SetRange(u, v, range);
}

void Helper::CloseDrawTiledMapTerrainUV(int slot, int u, int v) {
  HOTFIX(slot, u, v);
  TerrainAt(slot).Close(u, v);
}

void Helper::AddDrawTiledMapTerrainUV(int slot, int u, int v, int direction) {
  HOTFIX(slot, u, v, direction);
  TerrainAt(slot).ImmediatelyAddDrawUV(u, v, direction);
}

void Helper::ReferAddDrawTiledMapTerrainUV(int slot, int u, int v, int referTypeIndex) {
  HOTFIX(slot, u, v, referTypeIndex);
  TerrainAt(slot).ImmediatelyAddDrawUV(u, v, TerrainAt(referTypeIndex).CellOf(u, v).direction);
}

void Helper::OverridAddDrawTiledMapTerrainUV(int slot, int u, int v, int byOverridFromTypeIndex) {
  HOTFIX(slot, u, v, byOverridFromTypeIndex);
  TerrainElement& other = TerrainAt(byOverridFromTypeIndex).CellOf(u, v);
  TiledMapTerrain::Hide(other);
  TerrainAt(slot).ImmediatelyAddDrawUV(u, v, other.direction);
}

// ---- cells of edges ----

bool Helper::IsTiledMapTerrainEdgeOfDrawing(int slot, int u, int v) {
  HOTFIX(slot, u, v);
  return TiledMapTerrainEdge::IsPresent(EdgeAt(slot).CellOf(u, v));
}

int Helper::GetTiledMapTerrainEdgeOfDirection(int slot, int u, int v) {
  HOTFIX(slot, u, v);
  return EdgeAt(slot).CellOf(u, v).direction;
}

int Helper::GetTiledMapTerrainEdgeOfDirectionCorner(int slot, int u, int v) {
  HOTFIX(slot, u, v);
  return EdgeAt(slot).CellOf(u, v).corner;
}

void Helper::SetDrawTiledMapTerrainEdgeUVOfRange(int slot, int u, int v, int range) {
  HOTFIX(slot, u, v, range);
  EdgeAt(slot).SetRange(u, v, range);
}

void Helper::CloseDrawTiledMapTerrainEdgeUV(int slot, int u, int v) {
  HOTFIX(slot, u, v);
  EdgeAt(slot).Close(u, v);
}

void Helper::AddDrawTiledMapTerrainEdgeUV(int slot, int u, int v, int direction) {
  HOTFIX(slot, u, v, direction);
  EdgeAt(slot).ImmediatelyAddDrawUVEdge(u, v, direction);
}

void Helper::AddDrawTiledMapTerrainEdgeCornerUV(int slot, int u, int v, int direction) {
  HOTFIX(slot, u, v, direction);
  EdgeAt(slot).ImmediatelyAddDrawUVCorner(u, v, direction);
}

void Helper::ReferAddDrawTiledMapTerrainEdgeUV(int slot, int u, int v, int referTypeIndex) {
  HOTFIX(slot, u, v, referTypeIndex);
  DrawEdgeLike(Edge(&EdgeAt(slot)), u, v, EdgeAt(referTypeIndex).CellOf(u, v));
}

void Helper::OverridAddDrawTiledMapTerrainEdgeUV(int slot, int u, int v, int byOverridFromTypeIndex) {
  HOTFIX(slot, u, v, byOverridFromTypeIndex);
  TerrainEdgeElement& other = EdgeAt(byOverridFromTypeIndex).CellOf(u, v);
  TiledMapTerrainEdge::Hide(other);
  DrawEdgeLike(Edge(&EdgeAt(slot)), u, v, other);
}

// ---- where terrains overlap ----

void Helper::SetSourceTiledMapTerrain(int slot) {
  HOTFIX(slot);
  sourceTiledMapTerrain = Terrain(&TerrainAt(slot));
}

void Helper::SetSourceTargetTiledMapTerrain(int slot) {
  HOTFIX(slot);
  sourceTargetTiledMapTerrain = Terrain(&TerrainAt(slot));
}

void Helper::SetDestTiledMapTerrain(int slot) {
  HOTFIX(slot);
  destTiledMapTerrain = Terrain(&TerrainAt(slot));
}

int Helper::GetTerrainNextSourceSide(int startIndex) {
  HOTFIX(startIndex);
  const TiledMapTerrain& source = *sourceTiledMapTerrain;
  return FindListed(source, startIndex, [&](int cell) { return !IsFull(source.CellAt(cell)); });
}

int Helper::GetTerrainNextFull(int startIndex) {
  HOTFIX(startIndex);
  const TiledMapTerrain& source = *sourceTiledMapTerrain;
  return FindListed(source, startIndex, [&](int cell) { return IsFull(source.CellAt(cell)); });
}

int Helper::GetNextSourceSideHasDestIndex(int startIndex) {
  HOTFIX(startIndex);
  const TiledMapTerrain &source = *sourceTiledMapTerrain, &dest = *destTiledMapTerrain;
  return FindListed(source, startIndex,
                    [&](int cell) { return GoesBeyond(source.CellAt(cell), dest.CellAt(cell)); });
}

void Helper::BlendTerrainSides(int sourceTypeIndex, int targetTypeIndex, int destTypeIndex) {
  HOTFIX(sourceTypeIndex, targetTypeIndex, destTypeIndex);
  const Terrain source = sourceTiledMapTerrain = Terrain(&TerrainAt(sourceTypeIndex));
  const Terrain target = sourceTargetTiledMapTerrain = Terrain(&TerrainAt(targetTypeIndex));
  const Terrain dest = destTiledMapTerrain = Terrain(&TerrainAt(destTypeIndex));
  for (int i = 0; i < source->drawArrayOffset; ++i) {
    const int cell = source->drawArray[i];
    TerrainElement& tile = source->CellAt(cell);
    if (!GoesBeyond(tile, dest->CellAt(cell))) continue;
    TiledMapTerrain::Hide(tile);
    target->ImmediatelyAddDrawUV(tile.u, tile.v, tile.direction);
  }
}

void Helper::DrawTerrainSidesDouble(int sourceTypeIndex, int destTypeIndex, int normalDrawId, int endDrawId) {
  HOTFIX(sourceTypeIndex, destTypeIndex, normalDrawId, endDrawId);
  const Terrain source(&TerrainAt(sourceTypeIndex)), dest(&TerrainAt(destTypeIndex));
  for (int i = 0; i < source->drawArrayOffset; ++i) {
    const int cell = source->drawArray[i];
    const TerrainElement a = source->CellAt(cell), b = dest->CellAt(cell);
    if (IsFull(a) || !TiledMapTerrain::IsPresent(b) || IsFull(b)) continue;
    if (HaveSameSides(a, b))
      DrawPiece(TiledMapTerrain::TableOf(normalDrawId), a.direction, a.u, a.v);
    else
      DrawPiece(TiledMapTerrain::TableOf(endDrawId), EndMask(*source, *dest, cell), b.u, b.v);
  }
}

void Helper::OverlayFull(int sourceTypeIndex, int destTypeIndex) {
  HOTFIX(sourceTypeIndex, destTypeIndex);
  const TiledMapTerrain& source = *(sourceTiledMapTerrain = Terrain(&TerrainAt(sourceTypeIndex)));
  const TiledMapTerrain& dest = *(destTiledMapTerrain = Terrain(&TerrainAt(destTypeIndex)));
  for (int i = 0; i < source.drawArrayOffset; ++i) {
    const int cell = source.drawArray[i];
    const TerrainElement& over = dest.CellAt(cell);
    if (TiledMapTerrain::IsPresent(over) && IsFull(over) && IsFull(source.CellAt(cell)))
      TiledMapTerrain::Hide(source.CellAt(cell));
  }
}
