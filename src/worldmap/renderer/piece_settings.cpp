/*
 * Builds drawable pieces from authored elements and registers them under draw ids. Init copies the
 * elements, turns each into a piece or a table of pieces, and lets Register add it to the registry
 * of terrains, edges or decorations; _elementsDrawId keeps the returned ids in element order.
 * Where a setting has a Destroy, it takes these ids out again. Mesh pieces of one kind and
 * template path share a drawer, so a value written to the drawer reaches all of them.
 * SetCuttingDrawId works on registered tables and so needs Init to have run.
 */
#include "worldmap/renderer/piece_settings.h"

#include <algorithm>

#include "base/methods.h"
#include "worldmap/renderer/instanced_drawer.h"
#include "worldmap/renderer/mesh_pieces.h"
#include "worldmap/renderer/pool_drawer.h"

using namespace platform;

namespace {

using SpriteElement = PrefabTerrainSetting::SpriteElement;
using DrawState = PrefabTerrainSetting::DrawState;

template <class T>
const T& ItemAt(const std::vector<T>& list, int index) {
  return list[std::size_t(InRange(index, {0, double(list.size()) - 1}, "index"))];
}

bool HasSprites(const SpriteElement& part) {
  // Only the first name counts: a list that begins with an empty one is treated as having no
  // sprites.
  return !part.spritesName.empty() && !part.spritesName[0].empty();
}

void KeepScaled(DrawState& state) {
  // A mesh piece multiplies its size by the scale, so 0 would give quads without area.
  if (state.scale == 0) state.scale = 1;
}

template <class Piece>
Shared<Piece> MakeSpritePiece(const SpriteElement& part) {
  const auto piece = Make<Piece>();
  piece->atlasPath = part.atlasPath;
  // A copy, as a mesh piece empties its list when the table arrives, while the element needs its
  // names for another Init.
  piece->spritesName = part.spritesName;
  piece->offset = {part.offset.x, part.offset.y, 0};
  piece->flipX = part.flipX;
  piece->flipY = part.flipY;
  return piece;
}

TiledPiece MakePooledPiece(const SpriteElement& part, int spriteLength, int ahead) {
  const auto pool = TiledDrawSpritePrefabPool::GetTiledDrawSpritePrefabPool(part.assetPath);
  if (!HasSprites(part)) {
    const auto piece = Make<TiledDrawSpritePrefabDraw>();
    piece->offset = {part.offset.x, part.offset.y, 0};
    piece->pool = pool;
    return piece;
  }
  pool->Reserve(ahead);
  const auto piece = MakeSpritePiece<TiledDrawSpritePrefabDrawFull>(part);
  piece->spriteLength = spriteLength;
  piece->pool = pool;
  return piece;
}

template <class Piece>
TiledPiece MakeMeshPiece(const SpriteElement& part, const DrawState& state, Shared<QuadMeshDrawer> drawer) {
  const auto piece = MakeSpritePiece<Piece>(part);
  piece->scale = state.scale;
  piece->tiledDrawMeshRenderDrawer = drawer;
  if constexpr (std::is_base_of_v<TiledDrawMeshRenderSpriteUVZW, Piece>) {
    // The drawer belongs to the path, so this also widens the coordinates of plain pieces that
    // share it, from the next pass on; they then write a zero tiling.
    drawer->uvNumber = 2;
    piece->textureWidth = state.defaultZWTextureSize.x;
    piece->textureHeight = state.defaultZWTextureSize.y;
  }
  return piece;
}

TiledPiece MakePiece(const SpriteElement& part, const DrawState& state) {
  if (part.assetPath.empty()) return nullptr;
  // Pooled pieces come first because they can do without sprite names, while the mesh kinds need
  // them.
  if (state.drawType == eDrawType::Instance)
    return MakePooledPiece(part, int(part.spritesName.size()), state.defaultNumber);
  if (!HasSprites(part)) return nullptr;
  const auto plain = TiledDrawMeshRenderDrawer::GetTiledDrawMeshRenderDrawer;
  const auto cutting = TiledDrawMeshRenderDrawerZWUVCutting::GetTiledDrawMeshRenderDrawerZWUVCutting;
  switch (state.drawType) {
    case eDrawType::Mesh:
      return MakeMeshPiece<TiledDrawMeshRenderSprite>(part, state, plain(part.assetPath));
    case eDrawType::MeshUVZW:
      return MakeMeshPiece<TiledDrawMeshRenderSpriteUVZW>(part, state, plain(part.assetPath));
    case eDrawType::MeshUVZWCutting:
      return MakeMeshPiece<TiledDrawMeshRenderSpriteUVZWCutting>(part, state, cutting(part.assetPath));
    default:
      return nullptr;
  }
}

PieceTable MakeFullTable(const TiledMapDrawPrefabsTerrainSetting::ElementFull& element) {
  PieceTable table;
  table.Resize(256);
  // The position in the list is the neighbour mask, so a blank element still counts. The one at 13
  // serves a tile with neighbours above, left and right and at no corner.
  for (int mask = 0; const SpriteElement& part : element.elements) {
    if (!part.assetPath.empty()) table[mask] = MakePiece(part, element.drawState);
    ++mask;
  }
  return table;
}

TiledPiece MakeDecoration(const TiledMapDrawPrefabsDecoratesSetting::Element& element) {
  const SpriteElement part{element.assetPath, element.atlasPath, element.spritesName, element.offset};
  if (element.drawType == eDrawType::Instance) return MakePooledPiece(part, 1, 0);
  if (element.drawType != eDrawType::Mesh || !HasSprites(part)) return nullptr;
  const auto drawer = TiledDrawMeshRenderDrawer::GetTiledDrawMeshRenderDrawer(part.assetPath);
  // Sorting belongs to the drawer, so mesh decorations with the same template path share it.
  // Register builds from the last element down, so the first of them in the list decides.
  drawer->isSort = element.isSort;
  return MakeMeshPiece<TiledDrawMeshRenderSprite>(part, {.defaultZWTextureSize = {}, .scale = 1}, drawer);
}

TiledPiece MakeInstanced(const InstancedSprite& part, const InstancedElement& element, int layer) {
  if (!part.sprite) return nullptr;
  const Vec2 pixels = part.sprite->Size();
  const auto drawer = Make<TiledDrawMaterial>(part.rotateX, part.scale);
  // The mesh has the sprite's size in units: 128 pixels at 100 per unit make 1.28.
  drawer->mesh =
      TiledMapRenderer::GetMesh(pixels.x / part.sprite->pixelsPerUnit, pixels.y / part.sprite->pixelsPerUnit);
  // A copy of its own, since setting the texture on the element's material would change it for the
  // other pieces, too.
  drawer->material = element.material->Copy();
  drawer->material->Set("_MainTex", part.sprite->texture);
  drawer->layer = layer;
  return drawer;
}

void SetCutting(const PieceTable& table, int cuttingDrawId, int terrainEdge) {
  for (const TiledPiece& piece : table) {
    const auto* cutting = dynamic_cast<TiledDrawMeshRenderSpriteUVZWCutting*>(piece.Get());
    if (!cutting) continue;
    // The id goes to the drawer rather than the piece, so it holds for every cutting piece with
    // this template path, even in other tables. CutterAt reads it for each tile, so a change takes
    // effect with the next tile drawn.
    cutting->Drawer()->cuttingDrawId = cuttingDrawId;
    cutting->Drawer()->isTerrainEdge = terrainEdge != 0;
  }
}

}  // namespace

int PieceSetting::GetElementDrawId(int index) const { return ItemAt(_elementsDrawId, index); }

// Building can run scripts, so every Init works from a copy of its elements.
template <class Registry, class Build>
void PieceSetting::Register(const Shared<Registry>& registry, std::size_t from, std::size_t to, Build build) {
  registry_ = registry->Id();
  // Shrinking first drops ids of an earlier Init, so that new entries start at 0 while those below
  // `from` stay. With 3 named and 2 full terrains, the first call fills entries 2, 1, 0 and the
  // second 4, 3.
  _elementsDrawId.resize(from);
  _elementsDrawId.resize(to);
  for (std::size_t i = to; i-- > from;) {
    const auto item = build(i - from);
    // Tables are added even if they have empty entries; only a single piece can be null. Its id
    // then stays 0, and the other ids keep their positions.
    if constexpr (std::is_same_v<decltype(item), const TiledPiece>) {
      if (!item) {
        LogError("不能添加空对象");
        continue;
      }
    }
    _elementsDrawId.at(i) = registry->Add(item);
  }
}

template <class Registry>
void PieceSetting::Unregister(const Shared<Registry>& registry) {
  // Taken out before the check, so that the setting forgets its ids even when there is nothing
  // left to remove.
  const std::vector<int> ids = std::exchange(_elementsDrawId, {});
  if (registry->Id() != registry_) return;  // released since: these numbers now belong to others
  std::for_each(ids.rbegin(), ids.rend(), [&](int id) { registry->Remove(id); });
}

std::string PrefabTerrainSetting::GetElementName(int index) const { return ItemAt(_elementsName, index); }

// ---- terrains of templates ----

void TiledMapDrawPrefabsTerrainSetting::Init(Ref<SceneObject>) {
  _elementsName.clear();
  for (Element& element : elements) {
    // The element's own drawing fields overwrite its drawState on each Init, so a change made to
    // drawState alone is lost. Only drawState gets the repaired scale.
    KeepScaled(element.drawState = element);
    _elementsName.push_back(element.name);
  }
  for (ElementFull& element : elementFulls) {
    KeepScaled(element.drawState);
    _elementsName.push_back(element.name);
  }
  // Copied after the loops, so that the builds see the repaired scales. Names and ids both list
  // named terrains before full ones, which makes one index fit both.
  const auto named = elements;
  const auto full = elementFulls;
  Register(TiledMapTerrain::tiledDrawsTerrainMap, 0, named.size(), [&](std::size_t i) {
    return named[i].MakeTable([&](const SpriteElement& part) { return MakePiece(part, named[i].drawState); });
  });
  Register(TiledMapTerrain::tiledDrawsTerrainMap, named.size(), named.size() + full.size(),
           [&](std::size_t i) { return MakeFullTable(full[i]); });
}

void TiledMapDrawPrefabsTerrainSetting::SetCuttingDrawId(int drawId, int cuttingDrawId, int terrainEdge) {
  SetCutting(TiledMapTerrain::TableOf(drawId), cuttingDrawId, terrainEdge);
}

void TiledMapDrawPrefabsTerrainSetting::Destroy() { Unregister(TiledMapTerrain::tiledDrawsTerrainMap); }

// ---- edges ----

void TiledMapDrawPrefabsTerrainEdgeSetting::Init(Ref<SceneObject>) {
  _elementsName.clear();
  for (Element& element : elements) {
    KeepScaled(element.drawState);
    _elementsName.push_back(element.name);
  }
  const auto all = elements;
  Register(TiledMapTerrainEdge::tiledDrawsTerrainMap, 0, all.size(), [&](std::size_t i) {
    DrawState state = all[i].drawState;
    // MakePooledPiece gets this as `ahead`, so edges reserve no pooled objects in advance.
    state.defaultNumber = 0;
    return all[i].MakeTable([&](const SpriteElement& part) { return MakePiece(part, state); });
  });
}

void TiledMapDrawPrefabsTerrainEdgeSetting::SetCuttingDrawId(int drawId, int cuttingDrawId, int terrainEdge) {
  // Sides and corners have tables of their own, and both can hold cutting pieces.
  const TiledDrawData tables = TiledMapTerrainEdge::TableOf(drawId);
  SetCutting(tables.edge, cuttingDrawId, terrainEdge);
  SetCutting(tables.corner, cuttingDrawId, terrainEdge);
}

void TiledMapDrawPrefabsTerrainEdgeSetting::Destroy() {
  Unregister(TiledMapTerrainEdge::tiledDrawsTerrainMap);
}

// ---- decorations of templates ----

void TiledMapDrawPrefabsDecoratesSetting::Init(Ref<SceneObject>) {
  const auto all = elements;
  // A decoration is a single piece rather than a table, so one that can't be built, such as a mesh
  // kind without sprite names, is logged and keeps the id 0.
  Register(TiledMapDecorate::tiledDrawsDecorateMap, 0, all.size(),
           [&](std::size_t i) { return MakeDecoration(all[i]); });
}

void TiledMapDrawPrefabsDecoratesSetting::Destroy() { Unregister(TiledMapDecorate::tiledDrawsDecorateMap); }

std::string TiledMapDrawPrefabsDecoratesSetting::GetElementName(int index) const {
  // Reads the elements as they are now, whereas terrains and edges of templates keep the names
  // from their last Init.
  return ItemAt(elements, index).name;
}

// ---- terrains and decorations of sprites ----

void TiledMapDrawSpritesTerrainSetting::Init() {
  const auto all = elements;
  Register(TiledMapTerrain::tiledDrawsTerrainMap, 0, all.size(), [&](std::size_t i) {
    // A part without a sprite leaves its entries null. Each other part gets one drawer, shared by
    // all the masks that it serves.
    return all[i].MakeTable([&](const InstancedSprite& part) { return MakeInstanced(part, all[i], layer); });
  });
}

void TiledMapDrawSpritesDecoratesSetting::Init() {
  const auto all = elements;
  // The element is passed twice: as the sprite to show and as the holder of the material.
  Register(TiledMapDecorate::tiledDrawsDecorateMap, 0, all.size(),
           [&](std::size_t i) { return MakeInstanced(all[i], all[i], layer); });
}

// ---- descriptions ----

#define TERRAIN_PIECES N, U, D, L, R, LU, LD, RU, RD, LU_RD, LD_RU, LU_RU_RD, RU_RD_LD, RD_LD_LU, LD_LU_RU, F

DESCRIBE_ENUM(eDrawType, Instance, Mesh, MeshUVZW, MeshUVZWCutting)
DESCRIBE(DrawStateDrawAttribute, Engine::Ambrel::Attribute) {}

DESCRIBE(PieceSetting, DataAsset) {
  READ_ONLY_LOCALS(_elementsDrawId);
  HIDDEN(registry_);
  METHODS(GetElementDrawId);
}

DESCRIBE(PrefabTerrainSetting::SpriteElement) {
  FIELDS(assetPath, atlasPath, spritesName, offset, flipX, flipY);
}
DESCRIBE(PrefabTerrainSetting::DrawState) {
  FIELDS(drawType, defaultZWTextureSize, scale, defaultNumber, move);
}
// Init fills _elementsName, so before it no index is valid for GetElementName.
DESCRIBE(PrefabTerrainSetting, PieceSetting) {
  READ_ONLY_LOCALS(_elementsName);
  METHODS(GetElementCount, GetElementName);
}

DESCRIBE(TiledMapDrawPrefabsTerrainSetting::Element) {
  FIELDS(name, TERRAIN_PIECES, drawState, defaultNumber, move, drawType, defaultZWTextureSize, scale);
}
DESCRIBE(TiledMapDrawPrefabsTerrainSetting::ElementFull) { FIELDS(name, elements, drawState); }
DESCRIBE(TiledMapDrawPrefabsTerrainSetting, PrefabTerrainSetting) {
  FIELDS(elements, elementFulls);
  METHODS(Init, SetCuttingDrawId, Destroy);
}

DESCRIBE(TiledMapDrawPrefabsTerrainEdgeSetting::Element) {
  FIELDS(name, N, U, D, L, R, LU, RU, LD, RD, UD, LR, ULR, DLR, UDL, UDR, UDLR, C_LU, C_RU, C_LD, C_RD,
         C_LU_RU, C_LD_RD, C_LU_LD, C_RU_RD, C_LU_RD, C_LD_RU, C_LU_RU_LD, C_LU_RU_RD, C_LU_LD_RD, C_RU_LD_RD,
         C_F, drawState);
}
DESCRIBE(TiledMapDrawPrefabsTerrainEdgeSetting, PrefabTerrainSetting) {
  FIELDS(elements);
  METHODS(Init, SetCuttingDrawId, Destroy);
}

DESCRIBE(TiledMapDrawPrefabsDecoratesSetting::Element) {
  FIELDS(name, atlasPath, spritesName, assetPath, offset, flipX, flipY, defaultNumber, drawType,
         defaultZWTextureSize, needClear, isSort);
}
DESCRIBE(TiledMapDrawPrefabsDecoratesSetting, PieceSetting) {
  FIELDS(elements, isDots);
  METHODS(Init, Destroy, GetElementCount, GetElementName);
}

// Both settings of sprites have the members used here, so one template describes them. Names come
// straight from the elements, through ItemAt's range check.
template <class Setting>
static void DescribeSpritesSetting(Describer<Setting> d) {
  FIELDS(elements, layer);
  RANGE(layer, 0, 31);
  METHODS(Init);
  METHOD("GetElementCount", [](Setting& self) { return int(self.elements.size()); });
  METHOD("GetElementName", [](Setting& self, int index) { return ItemAt(self.elements, index).name; });
  METHOD("GetElementsDrawId", [](Setting& self) { return self._elementsDrawId; });
  METHOD("FindElementDrawId",
         [](Setting& self, std::string_view name) { return self.FindElementDrawId(name); });
}

DESCRIBE(InstancedSprite) { FIELDS(sprite, rotateX, scale); }
DESCRIBE(SpritesTerrainElement) { FIELDS(name, TERRAIN_PIECES, layer, material); }
DESCRIBE(TiledMapDrawSpritesTerrainSetting, PieceSetting) { DescribeSpritesSetting(d); }
DESCRIBE(SpritesDecorateElement) { FIELDS(name, sprite, material, layer, rotateX, scale); }
DESCRIBE(TiledMapDrawSpritesDecoratesSetting, PieceSetting) { DescribeSpritesSetting(d); }
