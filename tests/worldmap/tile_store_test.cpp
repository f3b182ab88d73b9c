#include "base/files.h"
#include "platform/script/script_table.h"
#include "support/slow_loader.h"
#include "worldmap/map_stage.h"
#include "worldmap/map_tile_datas.h"

using namespace platform;
using Engine::Ambrel::Asseter;

namespace {

using Store = MapTileDataManager;
using Grid = Store::MapTileDatas;

template <class T>
std::vector<int> ListOf(const Array<T>& array) {
  return {array.begin(), array.end()};
}

class TileStore : public MapStage {
 protected:
  TileStore() {
    GetFolders().data = phone.saved.Path();
    Asseter::Initialize(loader);
    WriteRanks(
        "\n\n\nId\tName\tViewSort\n3\ta\t20\n7\tb\t10\n\tnote\n6\tc\t2\n8\td\t3\n9\te\t1\n3\tagain\t0\n");
  }
  ~TileStore() override {
    Store::Dispose();
    Store::Width = Store::Height = 1500, Store::Size = 1500 * 1500;
    Asseter::Release();
  }
  static void WriteRanks(std::string_view text) {
    ReplaceFile(GetFolders().data + "/Assets/TxtConfig/Game/Map/MapDrawResConfig.txt", text);
  }
  static Shared<Grid> GridOf(const std::vector<Array<int>>& cells, int width) {
    const auto grid = Make<Grid>();
    grid->Init(cells, width, int(cells.size()) / width);
    return grid;
  }
  void Provide(const std::string& path, const std::string& bytes) {
    const Shared<TextAsset>& asset = assets.emplace_back(Make<TextAsset>());
    asset->bytes = bytes;
    loader->files[path] = asset.Get();
  }
  void LoadTiles(const Shared<Grid>& grid) {
    Provide("tiles", grid->ToBinaryArray());
    Store::LoadMapTileDatas("tiles", nullptr);
    loader->Answer();
  }

  Shared<SlowLoader> loader = Make<SlowLoader>();
  std::vector<Shared<TextAsset>> assets;
};

TEST_F(TileStore, AGridSortsItsListsByRankAndSurvivesItsFile) {
  const std::string file = GridOf({{5}, {3, 7}, {0}, {8, 6, 9}}, 2)->ToBinaryArray();
  EXPECT_EQ(file.size(), 12u + 4 * 4 + 2 * 7);
  const auto grid = Make<Grid>();
  grid->InitByBinary(file + "ignored");
  EXPECT_EQ(ListOf(grid->mapBaseTileDatas), (std::vector{5, -1, 0, -4}));
  EXPECT_EQ(ListOf(grid->mapArrayMultiElementValues), (std::vector{2, 7, 3, 3, 9, 6, 8}));
  EXPECT_EQ(grid->GetTileSprite(-1) + grid->GetTileSprite(4), 0);
  EXPECT_EQ(grid->GetTileSpriteLength(-4), 3);
  EXPECT_EQ(grid->GetTileSpriteByIndex(-4, 0), 9);
  EXPECT_EQ(grid->GetTileSpriteByIndex(-4, 3), -1);
  EXPECT_THROW(grid->GetTileSpriteLength(-8), std::out_of_range);
  EXPECT_EQ(grid->UVToInt(Vec2{1.9f, 1.2f}), 3);
  EXPECT_EQ(grid->IntToUV(-3), (Vec2{-1, -1}));
}

TEST_F(TileStore, UnknownRanksAreToldTenTimesAndBadInputIsRefused) {
  GridOf(std::vector<Array<int>>(30, {40, 41, 3}), 30);
  EXPECT_EQ(log.Count(LogKind::Error), 10);
  EXPECT_TRUE(log.entries[0].message.starts_with("配置中发现未知spriteId4"));
  EXPECT_THROW(GridOf({{1}, Array<int>()}, 2), std::out_of_range);
  WriteRanks("\n\n\nId\tName\n");
  EXPECT_THROW(GridOf({{1}}, 1), std::runtime_error);
}

TEST_F(TileStore, ACutOrAlteredFileChangesNothing) {
  const auto grid = GridOf({{5}, {3, 7}}, 2);
  const std::string sound = grid->ToBinaryArray(), other = GridOf({{1}, {6, 8}, {2}}, 1)->ToBinaryArray();
  std::vector<std::string> broken;
  for (std::size_t size = 0; size < other.size(); ++size) broken.push_back(other.substr(0, size));
  for (const std::size_t number : {0, 4, 20})  // width, height, count
    for (const char highest : {'\x7f', '\x40', '\xff'}) broken.emplace_back(other)[number + 3] = highest;
  for (const std::string& file : broken) {
    EXPECT_ANY_THROW(grid->InitByBinary(file));
    EXPECT_EQ(grid->ToBinaryArray(), sound);
  }
}

TEST_F(TileStore, ScriptsLoadBothFilesAndHearOfItOnce) {
  Lua(R"(local grid = CS.MapTileDataManager.MapTileDatas()
         grid:Init({{5}, {3, 7}, {0}}, 3, 1)
         file = grid:ToBinaryArray())");
  Provide("tiles", ScriptTable::Globals().Get<std::string>("file"));
  Provide("areas", "\x01\xff");
  Lua(R"(Store, done = CS.MapTileDataManager, 0
         Store.LoadAll("areas", "tiles", function() done = done + 1 end)
         assert(not pcall(Store.GetAreaId, 0) and not pcall(Store.GetTileSprite, 0)))");
  loader->Answer();
  Lua(R"(assert(done == 1 and Store.Width == 3 and Store.Height == 1 and Store.Size == 3)
         assert(Store.GetAreaId(1) == 255 and Store.GetAreaId(2) == 0 and not pcall(Store.GetAreaId, -1))
         local list = Store.GetTileSprite(1)
         assert(Store.GetTileSpriteLength(list) == 2 and Store.GetTileSpriteByIndex(list, 1) == 3)
         Store.SetMapAreaDatas("\9")
         assert(Store.GetAreaId(0) == 9)
         Store.Dispose()
         assert(Store.Width == 3 and Store._mapTileDatas == nil and Store._mapAreaDatas == nil))");
}

TEST_F(TileStore, MissingFilesAreNotReportedAsLoadedAndLateOnesAreDropped) {
  Provide("areas", "a");
  Store::LoadAll("areas", "nothing", Note("done"));
  EXPECT_THROW(loader->Answer(), NullReference);
  EXPECT_EQ(diary, "");

  Provide("tiles", GridOf({{1}}, 1)->ToBinaryArray());
  Store::LoadAll("areas", "tiles", nullptr);
  Store::Dispose();
  loader->Answer();
  EXPECT_FALSE(Store::_mapAreaDatas || Store::_mapTileDatas);
  EXPECT_EQ(Store::Width, 1500);
}

TEST_F(TileStore, AViewListsItsCellsFromTheGridInUse) {
  EXPECT_EQ(Store::GetStaticDataByPointID(1, 1, 0), "return {{ u = 0, v = 0, pointId = 150100 },}");
  EXPECT_EQ(Store::GetStaticDataByPointID(0, 5, 0), "return {}");
  Lua(R"(local cells = ""
         for _, cell in ipairs(load(CS.MapTileDataManager.GetStaticDataByPointID(3, 3, 2))()) do
           cells = cells .. " " .. cell.u .. "," .. cell.v
         end
         assert(cells == " 0,-2 -1,-1 -2,0 1,-1 0,0 -1,1 2,0 1,1 0,2 0,-1 -1,0 1,0 0,1", cells))");

  std::vector<Array<int>> cells(200 * 200, {0});
  LoadTiles(GridOf(cells, 200));
  EXPECT_EQ(Store::GetStaticDataByPointID(3, 3, 1), "return {}");
  cells[20100] = {3, 7};
  LoadTiles(GridOf(cells, 200));
  EXPECT_EQ(Store::GetStaticDataByPointID(3, 3, 1), "return {{ u = 1, v = 0, pointId = 20101 },}");
}

}  // namespace
