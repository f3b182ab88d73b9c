// What draw ids stand for: a table of pieces for a terrain, two for an edge, one piece for a decoration. Each
// kind has a registry, which the renderer's release replaces. Tables are shared, so whoever draws from one
// keeps a copy: it may be unregistered while a piece runs.
#pragma once

#include "core/index_map.h"
#include "worldmap/renderer/drawer_registry.h"
#include "worldmap/renderer/tiled_map_setting.h"

using TiledPiece = platform::Shared<ITiledDrawBuild>;
using PieceTable = platform::Array<TiledPiece>;

inline const TiledPiece& PieceAt(const PieceTable& table, int index) {
  const bool inside = unsigned(index) < unsigned(table.size());  // spares every tile a call; [] throws
  return inside ? table.data()[index] : table[index];
}

// Draws the piece at `index`; false when the table has none there.
inline bool DrawPiece(const PieceTable& table, int index, int u, int v) {
  ITiledDrawBuild* piece = PieceAt(table, index).Get();
  if (piece) piece->AddDraw(u, v);
  return piece;
}

// Draws many tiles in their order. Neighbours mostly share a piece, which then gets them together.
class TileRun {
 public:
  // False when the table has no piece at `index`.
  [[gnu::always_inline]] bool Add(const PieceTable& table, int index, int u, int v) {
    const TiledPiece& piece = PieceAt(table, index);
    if (!piece) return false;
    if (piece.Get() != piece_.Get() || count_ == std::size(tiles_)) [[unlikely]]
      GoOnWith(piece);
    tiles_[count_++] = {u, v};
    return true;
  }
  void Finish() {
    const std::span<const UVData> tiles(tiles_, std::exchange(count_, 0));
    if (piece_) piece_->AddDraws(tiles);
  }

 private:
  void GoOnWith(TiledPiece next) {  // by value: Finish can run scripts that change the table
    Finish();
    piece_ = std::move(next);
  }
  TiledPiece piece_;
  std::size_t count_ = 0;
  UVData tiles_[64];
};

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
