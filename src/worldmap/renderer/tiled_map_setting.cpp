#include "worldmap/renderer/tiled_map_setting.h"

#include <cmath>

#include "base/methods.h"

using namespace platform;

void TiledMapSetting::InitMap(int width, int height) {
  mapWidth = width;
  mapHeight = height;
  _mapHalfWidth = width / 2;
  _mapHalfHeight = height / 2;
  middle_ = {float(_mapHalfWidth), float(_mapHalfHeight)};
  mapping_ = {{tileWidth, tileHeight}};
}

void TiledMapSetting::CalculateXYToUV(float mx, float my, Out<UVData> uv) {
  const auto snap = [](double steps) { return std::int64_t(WholeOrLowest(std::floor(steps + .5))); };
  const Vec2 steps = mapping_.ToGrid({-mx, -my});
  uv = {int(snap(steps.y) + _mapHalfHeight), int(snap(steps.x) + _mapHalfWidth)};
}

DESCRIBE(UVData) {
  FIELDS(u, v);
  CONSTRUCTORS((), (int, int));
}

DESCRIBE(TiledMapSetting) {
  STATICS(mapWidth, mapHeight, tilePixelWidth, tilePixelHeight, pixelsPerUnit, tileWidth, tileHeight);
  READ_ONLY(mapWidth, mapHeight);
  METHODS(InitMap, CalculateUVToXY, CalculateXYToUV, UVToPointId);
}
