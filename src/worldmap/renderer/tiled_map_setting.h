// The geometry of the one world map: its size, and where on the plane a tile (u, v) lies. A step in u goes
// right and down, one in v left and down; the middle tile stands at the origin, and before InitMap all do.
#pragma once

#include <cstdint>

#include "base/type.h"
#include "worldmap/isometric.h"

struct UVData {
  int u = 0, v = 0;
};

class TiledMapSetting {
 public:
  static inline int mapWidth = 0, mapHeight = 0;  // in tiles
  static inline float tilePixelWidth = 256, tilePixelHeight = 128, pixelsPerUnit = 100;
  static constexpr float tileWidth = 2.56f, tileHeight = 1.28f;

  static void InitMap(int width, int height);
  static platform::Vec2 PlaceOf(int u, int v) {  // the tile's centre
    return mapping_.ToPlane(middle_ - platform::Vec2{float(v), float(u)});
  }
  static void CalculateUVToXY(int mu, int mv, platform::Out<platform::Vec2> pos) { pos = PlaceOf(mu, mv); }
  static void CalculateXYToUV(float mx, float my, platform::Out<UVData> uv);  // nearest tile; halves round up
  static int UVToPointId(int u, int v) { return int(u + std::int64_t(v) * mapWidth); }

 private:
  static inline int _mapHalfWidth = 0, _mapHalfHeight = 0;
  static inline platform::Vec2 middle_;  // both halves as a vector, for PlaceOf
  static inline Isometric mapping_;
};

// Toward zero; the lowest int for whatever does not fit.
inline int WholeOrLowest(double value) {
  return value > INT32_MIN && value < 0x1p31 ? int(value) : INT32_MIN;
}

// Which of `count` pictures a tile shows, so that a surface does not repeat too visibly.
inline unsigned VariantAt(int u, int v, unsigned count) {
  return count == 1 ? 0 : (u < v ? unsigned(v) - unsigned(u) : unsigned(u) - unsigned(v)) % count;
}
