// Makes the demo's land from a seed: Map/Land/tiles and Map/Land/areas, below the folder that it is given.
// The build runs it from the project's root, since the files are too large to be kept.
// Grounds are decided at the corners of tiles and cover the four tiles round each, so none is too thin to
// blend.
#include <algorithm>
#include <array>
#include <cmath>
#include <iostream>

#include "base/files.h"
#include "worldmap/map_tile_datas.h"

namespace {

constexpr std::uint32_t kSeed = 7;
constexpr int kSize = 1500, kMiddle = kSize / 2, kSea = 21;  // in tiles

// As in MapDrawResConfig.txt and Demo/Map/Land.lua.
enum Thing : std::uint8_t {
  kNone,
  kSand,
  kWater,
  kField,
  kForest = 10,
  kGrove,
  kRocks,
  kMountain,
  kTown = 20,
  kVillage
};

struct Tile {
  bool sand = false, water = false, field = false;
  bool cleared = false;  // nothing tall may grow here
  Thing standing = kNone;
};

struct Place {
  int u, v;
};

// ---- chance ----

float Chance(int u, int v, int topic) {  // 0 to 1
  std::uint32_t bits =
      std::uint32_t(u) * 0x9E3779B1u + std::uint32_t(v) * 0x85EBCA77u + (kSeed << 8 | topic) * 0xC2B2AE3Du;
  bits = (bits ^ bits >> 15) * 0x2C1B3C6Du;
  bits = (bits ^ bits >> 12) * 0x297A2D39u;
  return float(bits >> 8) / (1 << 24);
}

int Among(int count, Place place, int topic) { return int(Chance(place.u, place.v, topic) * float(count)); }

struct Height {
  float value, slope;
  float WayToMiddle() const {
    return std::fabs(value - .5f) / (slope + 1e-4f);
  }  // in tiles, to the nearest point of height .5
};

// Smooth hills about `width` tiles wide, 0 to 1; turned, so that they do not follow the grid.
Height Hills(int u, int v, float width, int topic) {
  const float x = (float(u) * .8f + float(v) * .6f) / width,
              y = (float(v + kSize) * .8f - float(u) * .6f) / width;
  const int column = int(x), row = int(y);
  const float s = x - float(column), t = y - float(row), across = s * s * (3 - 2 * s),
              up = t * t * (3 - 2 * t);
  const float a = Chance(column, row, topic), b = Chance(column + 1, row, topic) - a;
  const float c = Chance(column, row + 1, topic) - a, d = Chance(column + 1, row + 1, topic) - a - b - c;
  const float riseX = 6 * s * (1 - s) * (b + d * up), riseY = 6 * t * (1 - t) * (c + d * across);
  return {a + b * across + c * up + d * across * up, std::sqrt(riseX * riseX + riseY * riseY) / width};
}

// ---- the first view, which is laid out by hand ----

float FromHome(int u, int v) {
  return std::sqrt(float((u - kMiddle) * (u - kMiddle) + (v - kMiddle) * (v - kMiddle)));
}

constexpr Place kHomeCorner{741, 741};
constexpr int kHomeRealm = 1;
// A row for each v. T town, h village, # field, f forest, g grove, o rocks, M mountain, ~ as chance has it.
constexpr std::string_view kHome[] = {
    "~~~~~~~~~~~~~~~~~~~~",  //
    "~~~~~ff~~~~~~~~~~~~~",  //
    "~~~fffffMff~~~~~~~~~",  //
    "~~~ffMMMMff~.g~~~~~~",  //
    "~~ffffMMfff.ffg.~~~~",  //
    "~~fff.fMof..fg.##~~~",  //
    "~~gf...g..h...g##g~~",  //
    "~~f....###.....ffg~~",  //
    "~~...T.###.T...fff~~",  //
    "~~g....###.....fff~~",  //
    "~~.....g.h....T.ff~~",  //
    "~~..........g....g~~",  //
    "~~~...............~~",  //
    "~~~~..............~~",  //
    "~~~~~ggg........~~~~",  //
    "~~~~~~gffg.o..~~~~~~",  //
};

// The river before the towns runs from coast to coast.
float WayToGreatRiver(int u, int v) {
  const auto along = float(u - kMiddle);
  const float bends = 1.1f * std::sin(along * .42f + .9f) + 9 * (1 - std::cos(along * .045f));
  return std::fabs(float(v - kMiddle) - 3.6f - bends);
}

// ---- the land ----

class Land {
 public:
  Land() {
    AddWaters();
    AddHome();
    AddRealms();
    AddWilds();
  }
  std::string TileFile() const;
  const std::string& AreaFile() const { return realms_; }

 private:
  Tile& At(int u, int v) { return tiles_[std::size_t(u + v * kSize)]; }
  template <class F>
  void Each(Place from, Place to, F visit) {
    for (int v = std::max(from.v, 0); v <= std::min(to.v, kSize - 1); ++v)
      for (int u = std::max(from.u, 0); u <= std::min(to.u, kSize - 1); ++u) visit(At(u, v), u, v);
  }
  bool IsFree(Place from, Place to);

  void AddWaters();
  void AddHome();
  void AddRealms();
  void AddFarm(Place town, int topic);
  void Claim(Place middle, float reachU, float reachV, int realm);
  void AddWilds();

  std::vector<Tile> tiles_{kSize * kSize};
  std::string realms_ = std::string(kSize * kSize, 0);
};

void Land::AddWaters() {
  Each({0, 0}, {kSize, kSize}, [&](Tile&, int u, int v) {
    const float shyness = std::max(0.f, 1 - FromHome(u, v) / 18) * 9;  // other waters keep away from home
    const float pools = Hills(u, v, 9, 1).value;
    const float river = Hills(u, v, 46, 2).WayToMiddle() - .55f - .5f * pools;
    const float lake = (.9f - Hills(u, v, 17, 3).value * .85f - pools * .2f) * 22;
    const float sea = float(std::min({u, v, kSize - u, kSize - v}) - kSea) + 4 * (pools - .5f);
    const float dry = std::min({std::min(river, lake) + shyness, sea, WayToGreatRiver(u, v) - .8f});
    if (dry > 2 || dry > std::max(0.f, (Hills(u, v, 7, 4).value - .55f) * 5)) return;
    Each({u - 1, v - 1}, {u, v}, [&](Tile& tile, int, int) { tile.sand = true, tile.water |= dry <= 0; });
  });
}

void Land::AddHome() {
  for (int v = kHomeCorner.v; const std::string_view row : kHome) {
    for (int u = kHomeCorner.u; const char sign : row) {
      Tile& tile = At(u++, v);
      if (sign == '~') continue;
      tile.cleared = true;
      if (tile.water) continue;
      tile.field = sign == '#';
      constexpr std::pair<char, Thing> kSigns[] = {{'T', kTown},  {'h', kVillage}, {'f', kForest},
                                                   {'g', kGrove}, {'o', kRocks},   {'M', kMountain}};
      for (const auto& [its, thing] : kSigns) tile.standing = its == sign ? thing : tile.standing;
    }
    ++v;
  }
  Claim({kMiddle, kMiddle - 2}, 7.2f, 3.6f, kHomeRealm);
}

bool Land::IsFree(Place from, Place to) {
  bool free = true;
  Each(from, to, [&](Tile& tile, int, int) { free &= !tile.sand && !tile.field && !tile.cleared; });
  return free;
}

// A town in most squares of a coarse grid. Their colours alternate like the squares, so neighbours differ.
void Land::AddRealms() {
  constexpr int kSquare = 9, kColours = 4;
  for (int row = 0; row < kSize / kSquare; ++row) {
    for (int column = 0; column < kSize / kSquare; ++column) {
      const Place square{column, row};
      const Place town{column * kSquare + 2 + Among(5, square, 10), row * kSquare + 2 + Among(5, square, 11)};
      const Place from{town.u - 1, town.v - 1}, to{town.u + 1, town.v + 1};
      if (!IsFree(from, to)) continue;
      Each(from, to, [](Tile& tile, int, int) { tile.cleared = true; });
      At(town.u, town.v).standing = kTown;
      for (const int topic : {12, 13}) AddFarm(town, topic);
      const int colour = column % 2 + row % 2 * 2;
      if (Among(3, square, 14) == 0 || (colour == kHomeRealm && FromHome(town.u, town.v) < 16)) continue;
      Claim(town, 3.2f + float(Among(3, square, 15)), 3.2f + float(Among(3, square, 16)),
            colour + kColours * (1 + Among(63, square, 17)));
    }
  }
}

void Land::AddFarm(Place town, int topic) {
  constexpr Place kCorners[] = {{2, -1}, {-4, 0}, {-1, 2}, {0, -4}, {2, 1}, {-3, -3}};
  const Place corner = kCorners[Among(std::size(kCorners), town, topic)];
  const Place from{town.u + corner.u, town.v + corner.v}, to{from.u + 2, from.v + 1};
  const Place village{from.u + 1, to.v + 1};
  if (!IsFree(from, to)) return;
  Each(from, to, [](Tile& tile, int, int) { tile.field = tile.cleared = true; });
  if (IsFree(village, village))
    Each(village, village, [](Tile& tile, int, int) { tile = {.cleared = true, .standing = kVillage}; });
}

// Gives a realm the free tiles within a rounded box, in steps of two tiles: single ones make a ragged border.
void Land::Claim(Place middle, float reachU, float reachV, int realm) {
  const int reach = int(std::max(reachU, reachV)) + 1;
  Each({middle.u - reach, middle.v - reach}, {middle.u + reach, middle.v + reach}, [&](Tile&, int u, int v) {
    const float a = (float(u / 2 * 2 - middle.u) + .5f) / reachU,
                b = (float(v / 2 * 2 - middle.v) + .5f) / reachV;
    char& owner = realms_[std::size_t(u + v * kSize)];
    if (!owner && a * a * a * a + b * b * b * b < 1) owner = char(realm);
  });
}

void Land::AddWilds() {
  Each({0, 0}, {kSize, kSize}, [](Tile& tile, int u, int v) {
    if (tile.cleared || tile.water) return;
    const float luck = Chance(u, v, 20);
    if (tile.sand) return void(tile.standing = luck < .08f ? kRocks : kNone);
    const float fromRidge =
        Hills(u, v, 21, 21).WayToMiddle() + std::max(0.f, .55f - Hills(u, v, 15, 22).value) * 14;
    const float wood = Hills(u, v, 5.5f, 23).value + (fromRidge < 2.5f ? .2f : 0) + luck * .12f;
    if (fromRidge < .9f)
      tile.standing = kMountain;
    else if (wood > .62f)
      tile.standing = wood > .72f ? kForest : kGrove;
    else if (luck < (fromRidge < 2 ? .3f : .015f))
      tile.standing = kRocks;
    else if (luck > .96f)
      tile.standing = kGrove;
  });
}

std::string Land::TileFile() const {
  // Tiles that hold the same share one list: there are only a few dozen kinds.
  std::array<platform::Array<int>, 8 * (kVillage + 1)> lists;
  std::vector<platform::Array<int>> cells;
  cells.reserve(tiles_.size());
  for (const Tile& tile : tiles_) {
    platform::Array<int>& list =
        lists[std::size_t(tile.standing * 8 + tile.field * 4 + tile.water * 2 + tile.sand)];
    if (!list) {
      std::vector<int> ids{tile.standing, tile.field * kField, tile.water * kWater, tile.sand * kSand};
      std::erase(ids, kNone);
      std::ranges::copy(ids, list.Resize(std::max(int(ids.size()), 1)));
    }
    cells.push_back(list);
  }
  const auto grid = platform::Make<MapTileDataManager::MapTileDatas>();
  grid->Init(cells, kSize, kSize);
  return grid->ToBinaryArray();
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return std::cerr << "usage: map_files FOLDER\n", 1;
  const std::string folder = arguments[1];
  platform::GetFolders().data = "demo/makers";  // the folder with MapDrawResConfig.txt
  const Land land;
  platform::ReplaceFile(folder + "/Map/Land/tiles.bytes", land.TileFile());
  platform::ReplaceFile(folder + "/Map/Land/areas.bytes", land.AreaFile());
}
