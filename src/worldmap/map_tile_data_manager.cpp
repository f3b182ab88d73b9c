/*
 * Holds the map's static data, one area byte per point and a grid of tile sprites, and answers
 * scripts' questions about single points or a whole view. Both parts are loaded from assets on
 * their own; a newer load or Dispose makes an older one stale, so that its data is ignored while
 * its callback still runs. The tile grid's size is published only once its bytes are read.
 */
#include "worldmap/map_tile_data_manager.h"

#include <charconv>
#include <limits>

#include "assets/asseter.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "worldmap/map_tile_datas.h"

using namespace platform;
using Engine::Ambrel::Asset, Engine::Ambrel::Asseter, Engine::Ambrel::BindId;

Shared<MapTileDataManager::MapTileDatas> MapTileDataManager::_mapTileDatas;

namespace {

void AppendCell(std::string& out, int u, int v, int pointId) {
  // The length of -2147483648. Three such numbers and 27 characters of text make 60, which fits
  // the entry.
  constexpr int kMostDigits = 11;
  char entry[64], *at = entry;
  const auto text = [&](std::string_view part) { at += part.copy(at, part.size()); };
  const auto number = [&](int value) { at = std::to_chars(at, at + kMostDigits, value).ptr; };
  text("{ u = "), number(u), text(", v = "), number(v), text(", pointId = "), number(pointId), text(" },");
  out.append(entry, at);
}

}  // namespace

// ---- filling ----

void MapTileDataManager::LoadAll(std::string_view areaPath, std::string_view tilePath, Done finishEvent) {
  HOTFIX(areaPath, tilePath, finishEvent);
  const TolvekCore::AsyncCombiner both;
  // Both handles are taken before either load starts, so that one ending at once leaves the
  // other's still open.
  const auto areas = both.CreateAsyncHandle(), tiles = both.CreateAsyncHandle();
  both.AddCompletionCall([finishEvent] {
    if (finishEvent) finishEvent();
  });
  LoadMapAreaDatas(areaPath, [areas] { areas.Finish(); });
  LoadMapTileDatas(tilePath, [tiles] { tiles.Finish(); });
}

void MapTileDataManager::LoadMapAreaDatas(std::string_view path, Done finishEvent) {
  HOTFIX(path, finishEvent);
  // A new object for every load serves as its mark: the callback stores the bytes only if its own
  // is still the current one.
  _refObject = Make<SharedObject>();
  Asseter::LoadAssetAsync(path, _refObject.Get(), [holder = _refObject, finishEvent](Asset asset, BindId) {
    const Text bytes = asset.As<TextAsset>()->bytes;
    if (holder == _refObject) _mapAreaDatas = ElementsIn<std::uint8_t>(bytes);
    if (finishEvent) finishEvent();
  });
}

void MapTileDataManager::LoadMapTileDatas(std::string_view path, Done finishEvent) {
  HOTFIX(path, finishEvent);
  const Shared<MapTileDatas> grid = _mapTileDatas = Make<MapTileDatas>();
  Asseter::LoadAssetAsync(path, grid.Get(), [grid, finishEvent](Asset asset, BindId bindId) {
    const Text bytes = asset.As<TextAsset>()->bytes;
    Asseter::Unbind(bindId);
    grid->InitByBinary(bytes);
    // Width, Height and Size must describe the current grid, so a load that was overtaken fills
    // only its own.
    if (grid == _mapTileDatas) Width = grid->mapWidth, Height = grid->mapHeight, Size = grid->mapSize;
    if (finishEvent) finishEvent();
  });
}

void MapTileDataManager::SetMapAreaDatas(Array<std::uint8_t> datas) {
  HOTFIX(datas);
  _mapAreaDatas = std::move(datas);
}

void MapTileDataManager::SetMapTileDatas(const MapTiledStaticConfig*) {
  LogError("SetMapTileDatas 函数已废弃, 请修改直接使用 MapTileDatas 类, 注意编辑器需要独立");
}

void MapTileDataManager::Dispose() {
  HOTFIX();
  // Dropping this object and the grid also turns away loads still under way.
  _refObject = nullptr;
  _mapAreaDatas = {};
  _mapTileDatas = nullptr;
}

// ---- reading ----

int MapTileDataManager::GetAreaId(int pointId) {
  HOTFIX(pointId);
  if (!_mapAreaDatas) throw NullReference("null reference: the map's areas are not loaded");
  return pointId >= _mapAreaDatas.size() ? 0 : _mapAreaDatas[pointId];
}

int MapTileDataManager::GetTileSprite(int pointId) {
  HOTFIX(pointId);
  // A negative entry is no sprite but the arrayIndex of a list, to be read with
  // GetTileSpriteByIndex.
  return pointId < 0 || pointId >= Size ? 0 : _mapTileDatas->mapBaseTileDatas[pointId];
}

int MapTileDataManager::GetTileSpriteLength(int arrayIndex) {
  HOTFIX(arrayIndex);
  return _mapTileDatas->GetTileSpriteLength(arrayIndex);
}

int MapTileDataManager::GetTileSpriteByIndex(int arrayIndex, int offset) {
  HOTFIX(arrayIndex, offset);
  return _mapTileDatas->GetTileSpriteByIndex(arrayIndex, offset);
}

int MapTileDataManager::ViewUVToPoint(int u, int v) {
  constexpr std::int64_t kOrigin = 100;
  // Point ids start at 1: u -99 and v -100 give 1. With a Width of 1000, u -5 and v 3 give 95 +
  // 103 * 1000 = 103095. The 64-bit origin keeps the product from overflowing int.
  return int(u + kOrigin + (v + kOrigin) * Width);
}

// Answers are not cached: reading the grid is quicker, and never out of date.
bool MapTileDataManager::ExistStaticDataByPointID(int pointID) {
  // The id counts from 1, the grid's index from 0. For a negative entry, the first sprite of its
  // list decides.
  const int tile = pointID > 0 ? GetTileSprite(pointID - 1) : 0;
  return tile < 0 ? GetTileSpriteByIndex(tile, 0) >= 0 : tile > 0;
}

// Writes the cells of a view as the source text of a script table. The result points into
// `builder`, so the next call overwrites it.
std::string_view MapTileDataManager::GetStaticDataByPointID(int width, int height,
                                                            int needCheckNoneStaticData) {
  HOTFIX(width, height, needCheckNoneStaticData);
  constexpr Range kDiamonds{0, 512};
  width = InRange(std::max(width, 0), kDiamonds, "width");
  height = InRange(std::max(height, 0), kDiamonds, "height");
  const int half = (width + height) / 2;
  builder = "return {";
  for (const int inner : {0, 1}) {  // the rows of whole diamonds, then those between them
    for (int i = 1; i <= height - inner; ++i) {
      for (int j = 1; j <= width - inner; ++j) {
        // A view of 2 by 2 lists (0, -1), (-1, 0), (1, 0) and (0, 1), then with `inner` 1 the cell
        // between them, (0, 0).
        const int u = width - half + i - j, v = i + j - 1 + inner - half, point = ViewUVToPoint(u, v);
        // Only the value 1 leaves out cells without a sprite; any other lists them all.
        if (needCheckNoneStaticData != 1 || ExistStaticDataByPointID(point)) AppendCell(builder, u, v, point);
      }
    }
  }
  return builder += '}';
}

DESCRIBE(MapTileDataManager) {
  STATICS(Width, Height, Size, _mapAreaDatas, _mapTileDatas);
  METHODS(LoadAll, LoadMapAreaDatas, LoadMapTileDatas, SetMapAreaDatas, Dispose, GetAreaId, GetTileSprite,
          GetTileSpriteLength, GetTileSpriteByIndex, GetStaticDataByPointID);
  // A second form under the same name, for scripts that pass the areas as a string of bytes.
  METHOD("SetMapAreaDatas", [](std::string_view bytes) {
    MapTileDataManager::SetMapAreaDatas(ElementsIn<std::uint8_t>(bytes));
  });
}
