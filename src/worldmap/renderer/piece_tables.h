// What draw ids stand for: a table of pieces for a terrain, two for an edge, one piece for a decoration. Each
// kind has a registry, which the renderer's release replaces. Tables are shared, so whoever draws from one
// keeps a copy: it may be unregistered while a piece runs.
#pragma once

#include "core/index_map.h"
#include "worldmap/renderer/drawer_registry.h"
#include "worldmap/renderer/tiled_map_setting.h"

using TiledPiece = platform::Shared<ITiledDrawBuild>;
using PieceTable = platform::Array<TiledPiece>;

// Draws the piece at `index`; false when the table has none there.
inline bool DrawPiece(const PieceTable& table, int index, int u, int v) {
  const bool inside = unsigned(index) < unsigned(table.size());  // spares every tile a call; [] throws
  ITiledDrawBuild* piece = (inside ? table.data()[index] : table[index]).Get();
  if (piece) piece->AddDraw(u, v);
  return piece;
}

struct TiledDrawData {
  PieceTable edge, corner;  // 16 each, by side value and by corner value
};

template <class T>
class DrawIdRegistry : public platform::SharedObject {
 public:
  T Item(int drawId) { return map_[drawId]; }  // empty for a free id; throws beyond the capacity
  T Find(int drawId) { return map_.Has(drawId) ? map_[drawId] : T(); }
  int Add(T item) {  // its draw id, from 1
    const int drawId = map_.SpawnIndex();
    map_[drawId] = std::move(item);
    return drawId;
  }
  void Remove(int drawId) { map_.DeSpawnIndex(drawId); }
  int Count() const { return map_.Count(); }

 protected:
  template <class Registry>
  friend void DescribeRegistry(platform::Describer<Registry>);
  IndexMap<T> map_;
};

class TerrainTableRegistry final : public DrawIdRegistry<PieceTable> {};
class EdgeTableRegistry final : public DrawIdRegistry<TiledDrawData> {};
class DecorateRegistry final : public DrawIdRegistry<TiledPiece> {};

class TiledMapDecorate {
 public:
  static platform::Shared<DecorateRegistry> tiledDrawsDecorateMap;

  // Both do nothing for an id without a piece.
  static void AddData(int drawId, int u, int v);
  static void AddDatas(int drawId, platform::Array<UVData> array, int arrayLength);  // the last first
};
