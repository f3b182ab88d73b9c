/*
 * Runs the drawing passes that scripts ask for and starts their loads. In a pass, each terrain or
 * edge takes a slot from a stock, tiles are added to it by its number, and blending must come
 * before drawing. Decorations skip the slots and go straight to their pieces. UpdateRenderer then
 * submits what was drawn. The slots outlive the pass, so the next one refills them instead of
 * making new ones.
 */
#include "worldmap/renderer/renderer_helper.h"

#include <memory>

#include "assets/asseter_ex.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "worldmap/renderer/mesh_drawers.h"
#include "worldmap/renderer/pool_drawer.h"
#include "worldmap/renderer/sprite_table.h"

using namespace platform;
using Engine::Ambrel::Asset, Engine::Ambrel::BindId;
using Helper = TiledMapRendererHelper;

namespace {

// The slots of one kind: made at their first use, and taken anew by every pass.
template <class Slot>
struct SlotStock {
  std::vector<Shared<Slot>> all{16};
  int taken = 0;

  const Shared<Slot>& At(int index) const {
    // A negative index turns into a huge unsigned number, so this one test catches both ends.
    if (std::size_t(index) >= all.size()) [[unlikely]]
      throw std::out_of_range("no such slot: " + std::to_string(index));
    return all[std::size_t(index)];
  }

  // Gives out the next slot and returns its number. A draw id taken twice in a pass gets two
  // slots, which are both blended and drawn; `byDrawId` then points to the later one.
  int Take(int drawId, bool forbidden, std::vector<Shared<Slot>>& byDrawId) {
    const auto id = std::size_t(InRange(drawId, {0, 0xFFFF}, "drawId"));
    if (taken == std::ssize(all)) all.resize(all.size() * 2);
    Shared<Slot>& slot = all[std::size_t(taken)];
    if (!slot) slot = Make<Slot>();
    // The slot may still hold an earlier pass's state, so whatever must not carry over has to be
    // reset here.
    slot->drawArrayOffset = 0;
    slot->drawId = drawId;
    slot->isforbidDraw = forbidden;
    // Id 20 in a table of 16 makes it 40 long. The `id + 1` matters for id 0 in an empty table,
    // where doubling would add no room.
    if (id >= byDrawId.size()) byDrawId.resize(std::max(id * 2, id + 1));
    byDrawId[id] = slot;
    return taken++;
  }

  void Blend() const {
    for (int i = taken; i-- > 0;) At(i)->BlendDatas();
  }
  void Draw() const {
    for (int i = taken; i-- > 0;)
      if (!At(i)->isforbidDraw) At(i)->DrawDatas();
  }
  void ClearStamps() const {
    // Goes through the whole stock rather than up to `taken`, which Release has already set to 0.
    // Slots that were never used are null.
    for (const Shared<Slot>& slot : all)
      if (slot) slot->ClearStamps();
  }
};

SlotStock<TiledMapTerrain> terrains;
SlotStock<TiledMapTerrainEdge> edges;

void TellOfLoad() {
  if (Helper::loadFinishChange) Helper::loadFinishChange();
}

// Collects the sprites of one LoadSprites call. Each of its load callbacks shares the group, which
// lives until the last of them is gone.
struct SpriteGroup {
  Helper::Sprites sprites;
  std::vector<BindId> bindings;
  std::size_t missing;
  Helper::Finish<Helper::Sprites> finish;

  void Arrive(std::size_t index, Asset asset, BindId binding) {
    // Sprites may arrive in any order; the index puts each where its name stood in the request.
    sprites[int(index)] = AssetAs<Sprite>(asset);
    bindings[index] = binding;
    // Of three sprites, the first two arrivals leave 2 and 1 and stop here; the third leaves 0 and
    // completes the group.
    if (--missing) return;
    if (finish) finish(sprites);
    TellOfLoad();
    // These loads were started without an owner, so their bindings are undone by hand, and only
    // after `finish` has had the sprites.
    for (const BindId each : bindings) AsseterEx::Unbind(each);
    TellOfLoad();  // scripts are notified twice of each group
  }
};

}  // namespace

TiledMapTerrain& Helper::TerrainAt(int slot) { return *terrains.At(slot); }
TiledMapTerrainEdge& Helper::EdgeAt(int slot) { return *edges.At(slot); }

void Helper::Init(int w, int h, int offset) {
  HOTFIX(w, h, offset);
  // The sum is made in 64 bits because overflow of a signed int is undefined; a width of 100 with
  // an offset of 2 gives 102.
  TiledMapSetting::InitMap(int(std::int64_t(w) + offset), int(std::int64_t(h) + offset));
}

void Helper::Release() {
  HOTFIX();
  // Replaces the owner of the setting loads, so those begun before the release no longer have the
  // current one.
  refObject = Make<SharedObject>();
  ClearDraw();
  TiledMapRenderer::Release();
  terrains.ClearStamps();
  edges.ClearStamps();
  // Fresh registries count from 1 again, so an id kept from before may soon stand for something
  // else. Settings must be initialised anew to get valid ids.
  TiledMapTerrain::tiledDrawsTerrainMap = Make<TerrainTableRegistry>();
  TiledMapDecorate::tiledDrawsDecorateMap = Make<DecorateRegistry>();
  TiledMapTerrainEdge::tiledDrawsTerrainMap = Make<EdgeTableRegistry>();
  TiledDrawSpritePrefabPool::ReleaseAll();
  TiledDrawMeshRenderDrawerZWUVCutting::ReleaseAll();
  TiledDrawMeshRenderDrawer::ReleaseAll();
}

// ---- a pass ----

void Helper::ClearDraw() {
  HOTFIX();
  // Only the counts go back; the slots and their storage stay. The arrays by draw id aren't
  // cleared either, so an id that the new pass doesn't take still points to a slot of an earlier
  // one, perhaps since given to another id.
  terrains.taken = edges.taken = 0;
  TiledMapRenderer::ClearDraw();
}

void Helper::BeginDraw(int centreU, int centreV) {
  HOTFIX(centreU, centreV);
  TiledMapTerrain::SetCentreUV(centreU, centreV);
  TiledMapTerrainEdge::SetCentreUV(centreU, centreV);
}

int Helper::SpawnTerrainTypeIndex(int drawId, int tileBlendType, int isforbidDraw) {
  HOTFIX(drawId, tileBlendType, isforbidDraw);
  const int slot = terrains.Take(drawId, isforbidDraw, drawTerrainArray);
  // Take serves edges too, which have no blend type, so it is set here. It must be set in every
  // pass, as the slot is reused.
  TerrainAt(slot).tileBlendType = tileBlendType;
  return slot;
}

int Helper::SpawnTerrainEdgeTypeIndex(int drawId, int candraw, int isforbidDraw) {
  HOTFIX(drawId, candraw, isforbidDraw);
  return edges.Take(drawId, isforbidDraw, drawTerrainEdgeArray);
}

void Helper::AddTerrainUV(int slot, int u, int v) {
  HOTFIX(slot, u, v);
  TerrainAt(slot).AddData(u, v, 0);
}

void Helper::AddTerrainUVRange(int slot, int u, int v, int range) {
  HOTFIX(slot, u, v, range);
  // AddTerrainUV makes the same call with a range of 0, which stands for the tile alone.
  TerrainAt(slot).AddData(u, v, range);
}

void Helper::AddTerrainEdgeUV(int slot, int u, int v) {
  HOTFIX(slot, u, v);
  EdgeAt(slot).AddData(u, v, 0);
}

void Helper::AddTerrainEdgeUVRange(int slot, int u, int v, int range) {
  HOTFIX(slot, u, v, range);
  EdgeAt(slot).AddData(u, v, range);
}

void Helper::AddDecorateUV(int drawId, int u, int v) {
  HOTFIX(drawId, u, v);
  TiledMapDecorate::AddData(drawId, u, v);
}

void Helper::AddDecorateUVAndSetSort(int drawId, int u, int v, int sortingOrder) {
  HOTFIX(drawId, u, v, sortingOrder);
  // Checked before anything is placed: an order of 40000 fails here and leaves no tile behind.
  InRange(sortingOrder, {INT16_MIN, INT16_MAX}, "sortingOrder");
  const TiledPiece piece = TiledMapDecorate::tiledDrawsDecorateMap->Item(drawId);
  if (!piece) return;
  // Matches both kinds of pooled piece, as the one with sprites derives from the other.
  auto* pooled = dynamic_cast<TiledDrawSpritePrefabDraw*>(piece.Get());
  if (!pooled) {
    // The tile is drawn before the error is thrown, so a script that catches it still sees the
    // decoration, only unsorted.
    piece->AddDraw(u, v);
    throw std::invalid_argument("decoration " + std::to_string(drawId) +
                                " is not pooled: it has no sorting order");
  }
  // Place gives null while something is loading; the order is then set by the pass that follows
  // the load.
  if (const auto instance = pooled->Place(u, v)) instance->sp->sortingOrder = sortingOrder;
}

void Helper::BlendCurrentTerrainDatas() {
  HOTFIX();
  terrains.Blend();
  edges.Blend();
}

void Helper::DrawCurrentTerrainDatas() {
  HOTFIX();
  terrains.Draw();
  edges.Draw();
}

void Helper::DrawTerrainDatas(int slot) {
  HOTFIX(slot);
  TerrainAt(slot).DrawDatas();
}

void Helper::DrawTerrainEdgeDatas(int slot) {
  HOTFIX(slot);
  EdgeAt(slot).DrawDatas();
}

void Helper::ClearCurrentEdgeTerrain() {
  HOTFIX();
  // Slot numbers of edges start from 0 again within the same pass, so those handed out before must
  // not be used any more. Terrains keep theirs.
  edges.taken = 0;
}

void Helper::UpdateRenderer() {
  HOTFIX();
  TiledMapRenderer::DoDrawAll();
}

Helper::Terrain Helper::GetTiledMapTerrain(int slot) {
  HOTFIX(slot);
  // The script shares the slot itself, not a copy. If it keeps the slot beyond the pass, it will
  // see the data of whatever takes it next.
  return Terrain(&TerrainAt(slot));
}

Helper::Edge Helper::GetTiledMapTerrainEdge(int slot) {
  HOTFIX(slot);
  return Edge(&EdgeAt(slot));
}

// ---- loads ----

void Helper::LoadTextureSpritesSetting(std::string_view atlasPath,
                                       Finish<Shared<TextureSpritesSetting>> finish) {
  HOTFIX(atlasPath, finish);
  // The path is copied for the callback, since the view may not outlast the load.
  AsseterEx::LoadAssetAsync(
      atlasPath, refObject.Get(), [path = std::string(atlasPath), finish](Asset asset, BindId) {
        const auto setting = AssetAs<TextureSpritesSetting>(asset);
        // Without a setting, or with one that lists no sprites, neither `finish` nor
        // loadFinishChange is called; the log entry is the only sign.
        if (!setting || setting->spriteInfos.empty())
          return LogError("图集设置信息为null, 可以重新导入一次图集进行更新, 请检查:" + path);
        if (finish) finish(setting);
        TellOfLoad();
      });
}

void Helper::LoadSprites(std::string_view atlasPath, std::vector<std::string> spritesPath,
                         Finish<Sprites> finish) {
  HOTFIX(atlasPath, spritesPath, finish);
  const std::size_t count = spritesPath.size();
  // The count of missing sprites starts at the full number because loads may end inside the loop;
  // counting up per request would let an early arrival complete the group too soon. An empty list
  // starts no load and never calls `finish`.
  const auto group =
      std::make_shared<SpriteGroup>(SpriteGroup{{}, std::vector<BindId>(count), count, finish});
  group->sprites.Resize(int(count));
  for (std::size_t i = count; i-- > 0;) {
    AsseterEx::LoadSubAssetAsync(atlasPath, spritesPath[i], nullptr, [group, i](Asset asset, BindId binding) {
      group->Arrive(i, asset, binding);
    });
  }
}

void Helper::LoadGameObject(std::string_view path, Finish<Ref<SceneObject>> finish) {
  HOTFIX(path, finish);
  // `hadParent` tells a parent that has gone from one that was never set: the first yields null,
  // the second passes on what was made.
  const auto arrive = [parent = parentRoot, hadParent = bool(parentRoot), finish](Ref<SceneObject> made,
                                                                                  BindId) {
    // If the parent has gone, `made` is the template itself, which nobody may change.
    if (finish) finish(hadParent && !parent ? nullptr : made);
  };
  AsseterEx::LoadAssetAsyncAndInst(path, parentRoot, arrive);
}

void Helper::LoadAsset(std::string_view path, Finish<Ref<Object>> finish) {
  HOTFIX(path, finish);
  // The owner is parentRoot, not refObject, so Release doesn't replace the owner of these loads.
  AsseterEx::LoadAssetAsync(path, parentRoot, [finish](Asset asset, BindId) {
    if (finish) finish(asset);
  });
}

// Scripts call these members by the names given here, so even an odd spelling such as
// OverridAddDrawTiledMapTerrainUV can't change without changing the scripts.
DESCRIBE(TiledMapRendererHelper) {
  STATICS(drawTerrainArray, drawTerrainEdgeArray, loadFinishChange, refObject, parentRoot,
          sourceTiledMapTerrain, sourceTargetTiledMapTerrain, destTiledMapTerrain);
  METHODS(Init, Release, ClearDraw, BeginDraw, SpawnTerrainTypeIndex, SpawnTerrainEdgeTypeIndex, AddTerrainUV,
          AddTerrainUVRange, AddTerrainEdgeUV, AddTerrainEdgeUVRange, AddDecorateUV, AddDecorateUVAndSetSort,
          BlendCurrentTerrainDatas, DrawCurrentTerrainDatas, DrawTerrainDatas, DrawTerrainEdgeDatas,
          ClearCurrentEdgeTerrain, UpdateRenderer, GetTiledMapTerrain, GetTiledMapTerrainEdge);
  METHODS(LoadTextureSpritesSetting, LoadSprites, LoadGameObject, LoadAsset);
  METHODS(IsTiledMapTerrainOfDrawing, GetTiledMapTerrainOfDirection, SetDrawTiledMapTerrainUVOfRange,
          CloseDrawTiledMapTerrainUV, AddDrawTiledMapTerrainUV, ReferAddDrawTiledMapTerrainUV,
          OverridAddDrawTiledMapTerrainUV);
  METHODS(IsTiledMapTerrainEdgeOfDrawing, GetTiledMapTerrainEdgeOfDirection,
          GetTiledMapTerrainEdgeOfDirectionCorner, SetDrawTiledMapTerrainEdgeUVOfRange,
          CloseDrawTiledMapTerrainEdgeUV, AddDrawTiledMapTerrainEdgeUV, AddDrawTiledMapTerrainEdgeCornerUV,
          ReferAddDrawTiledMapTerrainEdgeUV, OverridAddDrawTiledMapTerrainEdgeUV);
  METHODS(SetSourceTiledMapTerrain, SetSourceTargetTiledMapTerrain, SetDestTiledMapTerrain,
          GetTerrainNextSourceSide, GetTerrainNextFull, GetNextSourceSideHasDestIndex, BlendTerrainSides,
          DrawTerrainSidesDouble, OverlayFull);
}
