// The grid of what is drawn where on the world map, and its file. A cell's point id is x + y * mapWidth; its
// value is 0 for nothing, a sprite id, or the complement of an index in mapArrayMultiElementValues, where a
// list of sprites begins: its count, then the ids in drawing order.
// The file: int32 width, height, all values, the number of list elements; then those, int16 each.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/vector.h"
#include "platform/assets/data_assets.h"
#include "worldmap/map_tile_data_manager.h"

template <class T>
platform::Array<T> ElementsIn(std::string_view bytes) {
  platform::Array<T> array;
  array.CopyFrom(bytes.data(), int(bytes.size() / sizeof(T)), bytes.size(), nullptr);
  return array;
}

class MapTileDataManager::MapTileDatas : public platform::SharedObject {
 public:
  platform::Array<std::int32_t> mapBaseTileDatas;
  platform::Array<std::int16_t> mapArrayMultiElementValues;
  int mapWidth = 1500, mapHeight = 1500, mapSize = 1500 * 1500;

  // Both throw for data that they can't use, and then change nothing.
  void InitByBinary(std::string_view bytes);
  // From the sprite ids of every cell. Each list is sorted in place, by the ranks in the project's
  // "Assets/TxtConfig/Game/Map/MapDrawResConfig.txt".
  void Init(const std::vector<platform::Array<int>>& mapData, int mapWidth, int mapHeight);
  std::string ToBinaryArray() const;

  int GetTileSprite(int pointId) const;  // the cell's value; 0 outside the grid
  // `arrayIndex` is a negative value of a cell.
  int GetTileSpriteLength(int arrayIndex) const;
  int GetTileSpriteByIndex(int arrayIndex, int offset) const;  // -1 after the last sprite

  int UVToInt(int x, int y) const;
  int UVToInt(platform::Vec2 point) const;
  platform::Vec2 IntToUV(int piont) const;

 private:
  int ElementAt(std::int64_t position) const;
};

// The map's data as assets.
class MapCityAreaConfig : public platform::DataAsset {
 public:
  platform::Array<std::uint8_t> mapDatas;
};
class MapTiledStaticConfig : public platform::DataAsset {
 public:
  platform::Array<std::int32_t> _mapBaseTileDatas;
  platform::Array<std::int16_t> _mapArrayMultiElementValues;
};
