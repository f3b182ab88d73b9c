// The unchanging data of the world map: the sprites of every cell and the area of every point. Scripts load
// it when the map opens and read it while they draw; a soft restart empties it. Reading before it is loaded
// throws. Main thread only.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/callback.h"

class MapTiledStaticConfig;

class MapTileDataManager {
 public:
  class MapTileDatas;  // map_tile_datas.h
  using Done = TolvekCore::CallBack<>;

  static inline int Width = 1500, Height = 1500, Size = 1500 * 1500;  // of the grid that was loaded last
  static inline platform::Array<std::uint8_t> _mapAreaDatas;  // by point id
  static platform::Shared<MapTileDatas> _mapTileDatas;  // replaced by an empty grid when a load starts

  // A missing or broken file throws where it arrives, and `finishEvent` is not called. Files that arrive
  // after another load or Dispose change nothing.
  static void LoadAll(std::string_view areaPath, std::string_view tilePath, Done finishEvent);
  static void LoadMapAreaDatas(std::string_view path, Done finishEvent);
  static void LoadMapTileDatas(std::string_view path, Done finishEvent);
  static void SetMapAreaDatas(platform::Array<std::uint8_t> datas);
  static void SetMapTileDatas(const MapTiledStaticConfig* mapTiledStaticConfig);  // retired: logs an error
  static void Dispose();  // keeps the sizes

  static int GetAreaId(int pointId);  // 0 beyond the last point
  static int GetTileSprite(int pointId);  // as in MapTileDatas, like the next two
  static int GetTileSpriteLength(int arrayIndex);
  static int GetTileSpriteByIndex(int arrayIndex, int offset);

  static int ViewUVToPoint(int u, int v);  // view cell (0, 0) is cell (100, 100)
  static bool ExistStaticDataByPointID(int pointID);  // `pointID` counts from 1 here

  // The cells of a view, as a Lua chunk: "return {{ u = 0, v = 0, pointId = 150100 },}". The size is in
  // diamonds. With `needCheckNoneStaticData` 1, only cells that hold something. Valid until the next call.
  static std::string_view GetStaticDataByPointID(int width, int height, int needCheckNoneStaticData);

 private:
  static inline platform::Shared<platform::SharedObject> _refObject;  // holds the area file
  static inline std::string builder;
};
