// What terrain and edge slots have in common: a window of cells round the view's centre, and the list of
// those that this pass has covered. Cells with an older drawNumber hold what earlier passes left. Scripts can
// change every size, cell and list, so each index is checked against the array that it goes into.
#pragma once

#include <stdexcept>

#include "worldmap/renderer/drawer_registry.h"

template <class Cell>
class TileWindow : public platform::SharedObject {
 public:
  using TileElement = Cell;

  // Terrains have one set of these, edges another. The sizes apply to slots made afterwards.
  static inline int sceneWidth = 128, sceneHeight = 128, defaultArraySize = 6144;
  static inline int centreU = 0, centreV = 0, offsetU = 0, offsetV = 0;
  static inline int outDrawRange = Cell::kOutDrawRange, outDissociatedRange = 0, AllowDissociatedCount = 2;

  platform::Array<Cell> drawTileAll;
  platform::Array<int> drawArray;  // indices of this pass's cells, in the order of adding
  int drawArrayOffset = 0;  // how many entries of drawArray are in use
  int drawId = 0;
  bool isforbidDraw = false;  // left out when all slots are drawn

  TileWindow() {
    const int width = platform::InRange(sceneWidth, {1, 1024}, "sceneWidth");
    drawTileAll.Resize(width * platform::InRange(sceneHeight, {1, 1024}, "sceneHeight"));
    drawArray.Resize(platform::InRange(defaultArraySize, {0, 1 << 20}, "defaultArraySize"));
  }

  static void SetCentreUV(int u, int v) {
    centreU = u;
    centreV = v;
    offsetU = int(sceneWidth / 2 - std::int64_t(u));
    offsetV = int(sceneHeight / 2 - std::int64_t(v));
  }
  static bool IsPresent(const Cell& cell) { return cell.drawNumber == TiledMapRenderer::currentDrawNumber; }

  Cell& CellAt(std::int64_t index) const {
    if (std::uint64_t(index) >= std::uint64_t(drawTileAll.size())) [[unlikely]]
      ThrowOutside();
    return drawTileAll.data()[index];
  }
  Cell& CellOf(int u, int v) const { return CellAt(IndexOf(u, v)); }

  void AddData(int u, int v, int range) { Enlist(drawArray, drawArrayOffset, IndexOf(u, v), u, v, range); }
  void SetRange(int u, int v, int range) { CellOf(u, v).range = std::int8_t(range); }
  static void Hide(Cell& cell) { cell.range = std::int8_t(unsigned(outDrawRange) + 1); }
  void Close(int u, int v) { CellOf(u, v).drawNumber = kNoPass; }  // no longer present, yet still drawn
  void ClearStamps() {  // when passes are counted anew
    for (Cell& cell : drawTileAll) cell.drawNumber = 0;
  }

 protected:
  // The cells with all eight neighbours in the window. Good while no script runs.
  class Interior {
   public:
    explicit Interior(const TileWindow& window)
        : cells_(window.drawTileAll.data()), end_(window.drawTileAll.size() - row - 1) {}
    Cell* At(int index) const {
      if (index <= row || index >= end_) [[unlikely]]
        ThrowOutside();
      return cells_ + index;
    }
    const std::ptrdiff_t row = unsigned(sceneWidth);  // from a cell to the one below

   private:
    Cell* const cells_;
    const std::ptrdiff_t end_;
  };

  static std::span<const int> First(const platform::Array<int>& list, int count) {
    if (count > list.size()) throw std::out_of_range("the slot counts more tiles than its list holds");
    return {list.data(), std::size_t(count > 0 ? count : 0)};
  }

  Cell& Enlist(platform::Array<int>& list, int& count, std::int64_t index, int u, int v, int range) {
    Cell& cell = CellAt(index);
    if (count >= list.size()) throw std::out_of_range("too many tiles in one slot");
    list[count] = int(index);
    ++count;
    cell.direction = 0;
    cell.range = std::int8_t(range);
    cell.u = std::int16_t(u);
    cell.v = std::int16_t(v);
    cell.drawNumber = TiledMapRenderer::currentDrawNumber;
    return cell;
  }

 private:
  static constexpr int kNoPass = -1;

  static std::int64_t IndexOf(int u, int v) {
    return std::int16_t(u) + std::int64_t(offsetU) + sceneWidth * (std::int16_t(v) + std::int64_t(offsetV));
  }
  [[noreturn, gnu::cold]] static void ThrowOutside() {
    throw std::out_of_range("the tile lies outside the slot's window");
  }
};
