/*
 * Turns tiles into textured quads of a shared mesh drawer. AddDraws passes its tiles through
 * Drawable, which starts both loads and drops tiles until they are done; by then Init has turned
 * the sprite names into texture rectangles, a size and an offset. Place reserves the quads and
 * writes their corners and coordinates. The UVZW piece adds the tile's part of a repeating
 * texture, and the cutting piece also writes the rectangle of another slot's piece, which CutterAt
 * finds while drawing.
 */
#include "worldmap/renderer/mesh_pieces.h"

#include <cmath>

#include "base/methods.h"
#include "worldmap/renderer/renderer_helper.h"
#include "worldmap/renderer/sprite_table.h"

using namespace platform;

namespace {

// The piece at `index`, or the one at `fallback` if that has no shape to cut by.
TiledPiece ShapeIn(const PieceTable& table, int index, int fallback) {
  for (const int at : {index, fallback})
    if (dynamic_cast<ITiledDrawUV*>(table[at].Get())) return table[at];
  throw NullReference("null reference: the cutting table has no sprite piece at " + std::to_string(fallback));
}

template <class Slot>
const Slot& SlotOf(const std::vector<Shared<Slot>>& byDrawId, int drawId) {
  return *byDrawId[std::size_t(InRange(drawId, {0, double(byDrawId.size()) - 1}, "cuttingDrawId"))];
}

TiledPiece CutterAt(const TiledDrawMeshRenderDrawerZWUVCutting& drawer, int u, int v) {
  if (drawer.isTerrainEdge) {
    const auto& slot = SlotOf(TiledMapRendererHelper::drawTerrainEdgeArray, drawer.cuttingDrawId);
    return ShapeIn(slot.TableOf(slot.drawId).edge, slot.CellOf(u, v).direction, 0);
  }
  const auto& slot = SlotOf(TiledMapRendererHelper::drawTerrainArray, drawer.cuttingDrawId);
  // A tile where the slot has nothing is looked up at 0, whatever direction its cell holds.
  const TerrainElement& cell = slot.CellOf(u, v);
  return ShapeIn(slot.TableOf(slot.drawId), slot.IsPresent(cell) ? cell.direction : 0, eTileDirection::Full);
}

// Start and end of a tile in a repeating texture, along one axis.
Vec2 TilingSpan(float tiles, float tilePixels, float texturePixels) {
  // With tiles of 128 pixels and a texture of 1024, which holds 8, tile 10 wraps to 2 and spans
  // 0.25 to 0.375. The texture must be at least one tile wide, or fmod gets a zero divisor and
  // returns NaN.
  const float start = tilePixels * std::fmod(tiles, std::trunc(texturePixels / tilePixels));
  return {start / texturePixels, (tilePixels + start) / texturePixels};
}

}  // namespace

void TiledDrawMeshRenderSprite::Init(const TextureSpritesSetting& setting) {
  const std::vector<std::string> names = spritesName;  // copied, as logging a missing one may run scripts
  std::vector<TextureSpritesSetting::SpriteInfo> found;
  for (const std::string& name : names) {
    const int index = setting.IndexOfSpriteInfo(name);
    if (index >= 0) found.push_back(setting.spriteInfos[std::size_t(index)]);
  }
  if (found.empty() || found.size() < names.size()) return;

  uvs.clear();
  for (const auto& info : found) uvs.push_back(info.uv);
  uvLength = int(uvs.size());
  const auto& first = found[0];
  width = first.width / first.pixelsPerUnit * scale;
  height = first.height / first.pixelsPerUnit * scale;
  // Quads are placed by their centre, so this brings the pivot onto the tile: a width of 100, a
  // pivot at 20 and 100 pixels per unit add 0.3. The offset changes in place, so a second
  // successful Init would shift it again.
  offset.x -= (first.pivot.x - first.width / 2) / first.pixelsPerUnit;  // unlike the size, not scaled
  offset.y -= (first.pivot.y - first.height / 2) / first.pixelsPerUnit;
  // Mirrors the whole offset, including the configured part; the negative size swaps the quad's
  // corners.
  if (flipX) offset.x = -offset.x, width = -width;
  if (flipY) offset.y = -offset.y, height = -height;
}

std::span<const Vec4> TiledDrawMeshRenderSprite::LoadUVs() {
  if (atlasPath.empty()) return uvs;
  const auto arrive = [self = Shared(this)](Shared<TextureSpritesSetting> setting) {
    self->Init(*setting);
    self->spritesName.clear();
  };
  // Init reads spritesName, so the list is cleared only after it. This call returns nothing even
  // if the table arrives at once; the next one sees the result.
  TiledMapRendererHelper::LoadTextureSpritesSetting(std::exchange(atlasPath, {}), arrive);
  return {};
}

bool TiledDrawMeshRenderSprite::Load() {
  const Shared self(this);
  // Kept out of the condition below, where an empty LoadUVs would skip it and delay the template's
  // load.
  const bool loaded = tiledDrawMeshRenderDrawer->TryLoad();
  if (LoadUVs().empty() || !loaded) return false;
  return ready_ = true;
}

// Each dropped tile tries Load again, so those after the arrival are kept. Even if both loads
// finish within the first try, three tiles come out as two, because LoadUVs returns nothing on the
// call that starts its load.
std::span<const UVData> TiledDrawMeshRenderSprite::Drawable(std::span<const UVData> tiles) {
  while (!tiles.empty() && !ready_ && !Load()) tiles = tiles.subspan(1);
  return tiles;
}

template <class Tiling>
int TiledDrawMeshRenderSprite::Place(std::span<const UVData> tiles, Tiling tiling) {
  QuadMeshDrawer& drawer = *tiledDrawMeshRenderDrawer;
  // Must come before the drawer's pointers are read, as it may move them.
  const int first = drawer.SpawnIndex(int(tiles.size()));
  int at = first;
  for (const auto [u, v] : tiles) {
    const Vec4 rect = uvs[VariantAt(u, v, unsigned(uvLength))];
    const Vec2 centre = TiledMapSetting::PlaceOf(u, v) + Vec2{offset.x, offset.y};
    MapQuad::SetCorners(drawer.vertices + at, centre, {width, height});
    drawer.uvs ? MapQuad::SetUVs(drawer.uvs + at, rect)
               : MapQuad::SetUVs(drawer.uvszw + at, rect, tiling(u, v));
    at += 4;
  }
  return first;
}

void TiledDrawMeshRenderSprite::AddDraws(std::span<const UVData> tiles) {
  tiles = Drawable(tiles);
  // A UVZW piece with the same template may have made the shared drawer wide; then the tiling is
  // zero.
  if (!tiles.empty()) Place(tiles, [](int, int) { return Vec4{}; });
}

Vec4 TiledDrawMeshRenderSpriteUVZW::TilingAt(int u, int v) const {
  using Map = TiledMapSetting;
  const Vec2 place = Map::PlaceOf(u, v);
  // fmod keeps its operand's sign, so adding the map's size avoids negative starts for places up
  // to that many tiles before the origin.
  const Vec2 across =
      TilingSpan(place.x / Map::tileWidth + float(Map::mapWidth), Map::tilePixelWidth, textureWidth);
  const Vec2 up =
      TilingSpan(place.y / Map::tileHeight + float(Map::mapHeight), Map::tilePixelHeight, textureHeight);
  return {across.x, up.x, across.y, up.y};
}

void TiledDrawMeshRenderSpriteUVZW::AddDraws(std::span<const UVData> tiles) {
  tiles = Drawable(tiles);
  if (!tiles.empty()) Place(tiles, [this](int u, int v) { return TilingAt(u, v); });
}

Ref<TiledDrawMeshRenderDrawerZWUVCutting> TiledDrawMeshRenderSpriteUVZWCutting::Drawer() const {
  return dynamic_cast<TiledDrawMeshRenderDrawerZWUVCutting*>(tiledDrawMeshRenderDrawer.Get());
}

// The cutting piece may belong to a slot that is never drawn, so its table is loaded from here, too.
void TiledDrawMeshRenderSpriteUVZWCutting::AddDraws(std::span<const UVData> tiles) {
  const auto tiling = [this](int u, int v) { return TilingAt(u, v); };
  for (const UVData& tile : Drawable(tiles)) {
    const auto [u, v] = tile;
    TiledDrawMeshRenderDrawerZWUVCutting& drawer = *Drawer();
    const TiledPiece cutter = CutterAt(drawer, u, v);
    const std::span<const Vec4> shapes = dynamic_cast<ITiledDrawUV&>(*cutter).LoadUVs();
    if (shapes.empty()) continue;
    // Tiles go in one by one, since each is skipped while its cutter has no shapes.
    const int first = Place({&tile, 1}, tiling);
    // The cutter's own count gives VariantAt the same arguments as the cutter's own Place, so both
    // pick the same variant.
    MapQuad::SetUVs(drawer.uvs1 + first, shapes[VariantAt(u, v, unsigned(shapes.size()))]);
  }
}

DESCRIBE(TiledDrawMeshRenderSprite, ITiledDrawBuild) {
  INTERFACES(ITiledDrawUV);
  LOCALS(atlasPath, spritesName, flipX, flipY, scale, offset, tiledDrawMeshRenderDrawer, uvs, uvLength, width,
         height);
  READ_ONLY(uvs, uvLength);
  HIDDEN(ready_);
  CONSTRUCTORS(());
  METHODS(Init);
}
DESCRIBE(TiledDrawMeshRenderSpriteUVZW, TiledDrawMeshRenderSprite) {
  LOCALS(textureWidth, textureHeight);
  CONSTRUCTORS(());
}
DESCRIBE(TiledDrawMeshRenderSpriteUVZWCutting, TiledDrawMeshRenderSpriteUVZW) { CONSTRUCTORS(()); }
