/*
 * Turns the sprite ids of cells into the compact grid, moves the grid to and from its file, and
 * answers lookups in it. InitByBinary and Init check their input while they fill locals, and
 * assign the members last. A lookup starts with GetTileSprite; a negative result goes on, as it
 * is, to GetTileSpriteLength and GetTileSpriteByIndex, which reach the cell's list through
 * ElementAt.
 */
#include "worldmap/map_tile_datas.h"

#include <algorithm>
#include <limits>
#include <unordered_map>

#include "base/bytes.h"
#include "base/log.h"
#include "base/methods.h"
#include "core/io_helper.h"
#include "core/math.h"
#include "core/stable_sort.h"
#include "core/text.h"

using namespace platform;
using MapTileDatas = MapTileDataManager::MapTileDatas;
using TolvekCore::QNMath::ToInteger;

namespace {

constexpr Range kCount{0, std::numeric_limits<int>::max()};

// Multiplies in 64 bits, where two ints can't overflow, and checks the product afterwards: 50000
// by 50000 is 2500000000 cells, more than an int holds, and is refused.
int CellCount(int width, int height) {
  const std::int64_t cells =
      std::int64_t(InRange(width, kCount, "width")) * InRange(height, kCount, "height");
  return int(InRange(cells, kCount, "the number of cells"));
}

template <class T>
std::string_view BytesOf(const Array<T>& array) {
  if (!array) throw NullReference("null reference: the grid has no data");
  return {reinterpret_cast<const char*>(array.data()), std::size_t(array.size()) * sizeof(T)};
}

// Which of two sprites in a cell is drawn first.
class DrawingRanks {
 public:
  DrawingRanks() {
    namespace IOHelper = Engine::Ambrel::IOHelper;
    constexpr std::size_t kNamesLine = 3;
    const std::vector<std::string> lines = IOHelper::ReadAllLines(
        IOHelper::Combine({IOHelper::ProjectDir(), "Assets/TxtConfig/Game/Map/MapDrawResConfig.txt"}));
    const auto names = TolvekCore::Split(lines.size() > kNamesLine ? lines[kNamesLine] : kNoLine, "\t");
    const auto column = std::size_t(std::ranges::find(names, "ViewSort") - names.begin());
    if (column == names.size()) throw std::runtime_error("MapDrawResConfig has no column ViewSort");
    for (std::size_t line = kNamesLine + 1; line < lines.size(); ++line) {
      const auto fields = TolvekCore::Split(lines[line], "\t");
      if (fields[0].empty()) continue;
      const auto id = TolvekCore::ParseNumber<int>(fields[0]);
      const auto rank = TolvekCore::ParseNumber<int>(column < fields.size() ? fields[column] : "");
      if (!id || !rank) throw std::runtime_error("MapDrawResConfig: bad line " + std::to_string(line + 1));
      // The first row of an id wins; a later one is still parsed, but does not replace the rank.
      ranks_.try_emplace(*id, *rank);
    }
  }

  // The lower rank goes first. Equal ranks give false both ways, so the stable sort keeps the
  // order in which the cell listed them.
  bool Before(int a, int b) {
    const int* first = Find(a);
    if (!first) return true;
    const int* second = Find(b);
    return second && *first < *second;
  }

 private:
  // The pointer stays good because the ranks don't change after the constructor. The limit counts
  // failed lookups, not ids, so a single unknown id can use up all ten messages of an Init.
  const int* Find(int id) {
    constexpr int kMostComplaints = 10;
    if (const auto found = ranks_.find(id); found != ranks_.end()) return &found->second;
    if (complaints_ < kMostComplaints) {
      ++complaints_;
      LogError("配置中发现未知spriteId" + std::to_string(id));
    }
    return nullptr;
  }

  static inline const std::string kNoLine;
  std::unordered_map<int, int> ranks_;
  int complaints_ = 0;
};

}  // namespace

void MapTileDatas::InitByBinary(std::string_view bytes) {
  Reader in(bytes);
  // Declarators are initialized from left to right, so the width is read before the height, as the
  // file has them.
  const int width = in.Get<std::int32_t>(), height = in.Get<std::int32_t>(), cells = CellCount(width, height);
  const std::string_view values = in.Take(std::size_t(cells) * 4);
  const int count = InRange(in.Get<std::int32_t>(), kCount, "the number of elements");
  const std::string_view elements = in.Take(std::size_t(count) * 2);

  mapBaseTileDatas = ElementsIn<std::int32_t>(values);
  mapArrayMultiElementValues = ElementsIn<std::int16_t>(elements);
  mapWidth = width, mapHeight = height, mapSize = cells;
}

// Example: the cells {7} and {9, 4}, where 4 has the lower rank, become the values 7 and -1 and
// the elements 2, 4, 9. A next list would begin at index 3, so its cell would hold ~3, which is
// -4.
void MapTileDatas::Init(const std::vector<Array<int>>& mapData, int width, int height) {
  DrawingRanks ranks;
  const int cells = CellCount(width, height);
  Array<std::int32_t> values;
  std::vector<std::int16_t> elements;
  std::int32_t* value = values.Resize(int(mapData.size()));
  for (const Array<int>& ids : mapData) {
    // A cell without sprites has to come as the single id 0, since an empty list is refused. The
    // upper limit is that of int16, in which the count is stored.
    const int count = InRange(ids.size(), {1, std::numeric_limits<std::int16_t>::max()}, "sprites in a cell");
    *value++ = count == 1 ? ids[0] : ~int(elements.size());
    if (count == 1) continue;
    TolvekCore::StableSort(ids, [&](int a, int b) { return ranks.Before(a, b); });
    elements.push_back(std::int16_t(count));
    for (const int id : ids) elements.push_back(std::int16_t(id));
  }

  mapBaseTileDatas = values;
  std::ranges::copy(elements, mapArrayMultiElementValues.Resize(int(elements.size())));
  mapWidth = width, mapHeight = height, mapSize = cells;
}

std::string MapTileDatas::ToBinaryArray() const {
  const std::string_view values = BytesOf(mapBaseTileDatas), elements = BytesOf(mapArrayMultiElementValues);
  std::string file;
  file.reserve(12 + values.size() + elements.size());
  Put<std::int32_t>(file, mapWidth);
  Put<std::int32_t>(file, mapHeight);
  file += values;
  Put<std::int32_t>(file, mapArrayMultiElementValues.size());
  file += elements;
  return file;
}

int MapTileDatas::GetTileSprite(int pointId) const {
  return pointId < 0 || pointId >= mapSize ? 0 : mapBaseTileDatas[pointId];
}

// A position that is negative or too large for an int becomes -1; a bare cast could wrap it round
// to the index of some other element.
int MapTileDatas::ElementAt(std::int64_t position) const {
  return mapArrayMultiElementValues[position > kCount.most || position < 0 ? -1 : int(position)];
}

int MapTileDatas::GetTileSpriteLength(int arrayIndex) const { return ElementAt(~arrayIndex); }

int MapTileDatas::GetTileSpriteByIndex(int arrayIndex, int offset) const {
  // The count is at ~arrayIndex and the ids follow it, so for -4 the count is at 3 and the id of
  // offset 0 at 0 + 4 = 4. The subtraction has 64 bits because it could overflow an int.
  return offset >= GetTileSpriteLength(arrayIndex) ? -1 : ElementAt(std::int64_t(offset) - arrayIndex);
}

int MapTileDatas::UVToInt(int x, int y) const { return int(x + std::int64_t(y) * mapWidth); }
int MapTileDatas::UVToInt(Vec2 point) const {
  return UVToInt(ToInteger<int>(point.x), ToInteger<int>(point.y));
}

// Undoes UVToInt for an x within the width: at 1500 columns, 150100 gives (100, 100). CellCount
// accepts a width of 0, so it is caught here, before the division.
Vec2 MapTileDatas::IntToUV(int piont) const {
  if (mapWidth == 0) throw std::domain_error("the grid has no width");
  return {float(std::int64_t(piont) % mapWidth), float(std::int64_t(piont) / mapWidth)};
}

DESCRIBE(MapTileDatas, SharedObject) {
  FIELDS(mapBaseTileDatas, mapArrayMultiElementValues, mapWidth, mapHeight, mapSize);
  CONSTRUCTORS(());
  METHODS(InitByBinary, Init, ToBinaryArray, GetTileSprite, GetTileSpriteLength, GetTileSpriteByIndex,
          IntToUV);
  METHOD("UVToInt", [](const MapTileDatas& self, int x, int y) { return self.UVToInt(x, y); });
  METHOD("UVToInt", [](const MapTileDatas& self, Vec2 point) { return self.UVToInt(point); });
}
DESCRIBE(MapCityAreaConfig, DataAsset) { FIELDS(mapDatas); }
DESCRIBE(MapTiledStaticConfig, DataAsset) { FIELDS(_mapBaseTileDatas, _mapArrayMultiElementValues); }
