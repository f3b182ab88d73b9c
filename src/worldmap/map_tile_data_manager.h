// What never changes on the world map: the sprites of every cell and the area of every point. Scripts fill it
// when the map opens and ask it while they draw; a soft restart empties it. Asking before the data is there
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
  static platform::Shared<MapTileDatas> _mapTileDatas;  // a new, empty one from the start of a load

  // A file that is missing or broken throws where it arrives, and `finishEvent` is not called. One that was
  // overtaken by another load or by Dispose changes nothing.
  static void LoadAll(std::string_view areaPath, std::string_view tilePath, Done finishEvent);
  static void LoadMapAreaDatas(std::string_view path, Done finishEvent);
  static void LoadMapTileDatas(std::string_view path, Done finishEvent);
  static void SetMapAreaDatas(platform::Array<std::uint8_t> datas);
  static void SetMapTileDatas(const MapTiledStaticConfig* mapTiledStaticConfig);  // retired: only complains
  static void Dispose();  // keeps the sizes

  static int GetAreaId(int pointId);  // 0 behind the last
  static int GetTileSprite(int pointId);  // these three: as the grid's
  static int GetTileSpriteLength(int arrayIndex);
  static int GetTileSpriteByIndex(int arrayIndex, int offset);

  static int ViewUVToPoint(int u, int v);  // view cell (0, 0) is cell (100, 100)
  static bool ExistStaticDataByPointID(int pointID);  // these ids count from 1

  // The cells of a view of so many diamonds, as a Lua chunk: "return {{ u = 0, v = 0, pointId = 150100 },}".
  // With `needCheckNoneStaticData` 1, only those that hold something. Valid until the next call.
  static std::string_view GetStaticDataByPointID(int width, int height, int needCheckNoneStaticData);

 private:
  static inline platform::Shared<platform::SharedObject> _refObject;  // holds the area file
  static inline std::string builder;
};
