// With this, scripts draw the land. Whenever the view has changed, or a load has ended, they run a pass:
//   ClearDraw, BeginDraw; a slot for each terrain and edge, with its tiles; decorations;
//   BlendCurrentTerrainDatas; perhaps changes to cells and across slots; DrawCurrentTerrainDatas.
// In every frame they call UpdateRenderer. A warm pass allocates nothing. Unknown slots, tiles and ids throw.
#pragma once

#include <string>
#include <vector>

#include "worldmap/renderer/slots.h"

namespace platform {
class Sprite;
}
class TextureSpritesSetting;

class TiledMapRendererHelper {
 public:
  using Terrain = platform::Shared<TiledMapTerrain>;
  using Edge = platform::Shared<TiledMapTerrainEdge>;
  using Sprites = platform::Array<platform::Shared<platform::Sprite>>;
  template <class T>
  using Finish = platform::Delegate<void(T)>;

  // The slot that was last taken for each draw id.
  static inline std::vector<Terrain> drawTerrainArray{16};
  static inline std::vector<Edge> drawTerrainEdgeArray{16};
  // Called when sprites have arrived, perhaps in the middle of a pass; not for templates.
  static inline platform::Delegate<void()> loadFinishChange;
  static inline auto refObject = platform::Make<platform::SharedObject>();  // keeps loads alive until Release
  static inline platform::Ref<platform::SceneObject> parentRoot;  // parent of all that drawers make
  static inline Terrain sourceTiledMapTerrain, sourceTargetTiledMapTerrain, destTiledMapTerrain;

  static void Init(int w, int h, int offset);
  static void Release();  // all draw ids are void; the slots and the map's geometry stay

  // ---- a pass ----
  static void ClearDraw();
  static void BeginDraw(int centreU, int centreV);
  static int SpawnTerrainTypeIndex(int drawId, int tileBlendType, int isforbidDraw);
  static int SpawnTerrainEdgeTypeIndex(int drawId, int candraw, int isforbidDraw);  // `candraw` is not used
  static void AddTerrainUV(int slot, int u, int v);
  static void AddTerrainUVRange(int slot, int u, int v, int range);
  static void AddTerrainEdgeUV(int slot, int u, int v);
  static void AddTerrainEdgeUVRange(int slot, int u, int v, int range);
  static void AddDecorateUV(int drawId, int u, int v);
  static void AddDecorateUVAndSetSort(int drawId, int u, int v, int sortingOrder);  // throws unless pooled
  // Terrains, then edges; of each the last slot first, so the first covers the others.
  static void BlendCurrentTerrainDatas();
  static void DrawCurrentTerrainDatas();
  static void DrawTerrainDatas(int slot);  // also if `isforbidDraw` was set
  static void DrawTerrainEdgeDatas(int slot);
  static void ClearCurrentEdgeTerrain();
  static void UpdateRenderer();
  static Terrain GetTiledMapTerrain(int slot);
  static Edge GetTiledMapTerrainEdge(int slot);

  // ---- loads; they may end inside the call ----
  static void LoadTextureSpritesSetting(std::string_view atlasPath,
                                        Finish<platform::Shared<TextureSpritesSetting>> finish);
  static void LoadSprites(std::string_view atlasPath, std::vector<std::string> spritesPath,
                          Finish<Sprites> finish);
  static void LoadGameObject(std::string_view path, Finish<platform::Ref<platform::SceneObject>> finish);
  static void LoadAsset(std::string_view path, Finish<platform::Ref<platform::Object>> finish);

  // ---- single cells, between blending and drawing. `Refer` draws the slot's piece for another slot's mask,
  // `Overrid` also hides the other's tile. ----
  static bool IsTiledMapTerrainOfDrawing(int slot, int u, int v);
  static int GetTiledMapTerrainOfDirection(int slot, int u, int v);
  static void SetDrawTiledMapTerrainUVOfRange(int slot, int u, int v, int range);
  static void CloseDrawTiledMapTerrainUV(int slot, int u, int v);
  static void AddDrawTiledMapTerrainUV(int slot, int u, int v, int direction);
  static void ReferAddDrawTiledMapTerrainUV(int slot, int u, int v, int referTypeIndex);
  static void OverridAddDrawTiledMapTerrainUV(int slot, int u, int v, int byOverridFromTypeIndex);

  static bool IsTiledMapTerrainEdgeOfDrawing(int slot, int u, int v);
  static int GetTiledMapTerrainEdgeOfDirection(int slot, int u, int v);
  static int GetTiledMapTerrainEdgeOfDirectionCorner(int slot, int u, int v);
  static void SetDrawTiledMapTerrainEdgeUVOfRange(int slot, int u, int v, int range);
  static void CloseDrawTiledMapTerrainEdgeUV(int slot, int u, int v);
  static void AddDrawTiledMapTerrainEdgeUV(int slot, int u, int v, int direction);
  static void AddDrawTiledMapTerrainEdgeCornerUV(int slot, int u, int v, int direction);
  static void ReferAddDrawTiledMapTerrainEdgeUV(int slot, int u, int v, int referTypeIndex);
  static void OverridAddDrawTiledMapTerrainEdgeUV(int slot, int u, int v, int byOverridFromTypeIndex);

  // ---- where terrains overlap ----
  static void SetSourceTiledMapTerrain(int slot);
  static void SetSourceTargetTiledMapTerrain(int slot);
  static void SetDestTiledMapTerrain(int slot);
  // The next index in the source's list, from `startIndex` on; -1: none.
  static int GetTerrainNextSourceSide(int startIndex);  // a tile on the source's border
  static int GetTerrainNextFull(int startIndex);
  static int GetNextSourceSideHasDestIndex(
      int startIndex);  // where the destination goes on beyond that border
  // Where the destination goes on beyond the source's border, the target's pieces replace the source's.
  static void BlendTerrainSides(int sourceTypeIndex, int targetTypeIndex, int destTypeIndex);
  // Where two borders run together, pieces of `normalDrawId`; where they part, of `endDrawId`.
  static void DrawTerrainSidesDouble(int sourceTypeIndex, int destTypeIndex, int normalDrawId, int endDrawId);
  static void OverlayFull(int sourceTypeIndex,
                          int destTypeIndex);  // hides what the destination covers wholly

 private:
  static TiledMapTerrain& TerrainAt(int slot);
  static TiledMapTerrainEdge& EdgeAt(int slot);
};
