// What moves over the map, and the store of its tiles.
#include "benches/bench.h"
#include "platform/gpu/camera.h"
#include "platform/scene/app.h"
#include "worldmap/map_tile_datas.h"
#include "worldmap/route_lines.h"

using namespace platform;

namespace {

// So many armies on long marches; every tenth stays in view.
struct Marches {
  // As a member it is there before the constructor's body fills the scene, and it is destroyed
  // only after the destructor has released the armies.
  App app;

  explicit Marches(int count) {
    const auto camera = SceneObject::Create("eye")->Add<Camera>();
    camera->object->SetPosition({0, 0, -10});
    camera->orthographic = true;
    camera->orthographicSize = 12;
    MachArmyManager::ReSetCamera(camera);
    MachArmyManager::_viewChangeEvent = [](std::int64_t, bool) {};
    for (int i = 0; i < count; ++i) {
      // Army 0 stands at x = -9 and army 10 at -7, so every tenth has an x between -9 and 9. The
      // others are moved by 50 for each step of `i % 10`, to the right if odd and to the left if
      // even: army 1 stands at 41, army 2 at -109.
      const float x = float(i / 10 % 10 * 2 - 9) + float(i % 10) * (i % 2 ? 50 : -50),
                  y = float(i / 100 * 2 - 9);
      MachArmyManager::AddMachArmyObject(1, i + 1, 1e6f, x, y, x + 1, y + 1);
    }
    // Lets the armies settle before a figure starts to measure.
    app.Run(20);
  }
  ~Marches() { MachArmyManager::Release(); }
};

// The using-declaration makes Populate callable from here, so the strip figure can fill a mesh
// without a canvas.
struct OpenLines : MultiStraightLine {
  using MultiStraightLine::Populate;
};

Shared<MapTileDataManager::MapTileDatas> WholeGrid() {
  const auto grid = Make<MapTileDataManager::MapTileDatas>();
  std::ranges::fill_n(grid->mapBaseTileDatas.Resize(grid->mapSize), grid->mapSize, 7);
  grid->mapArrayMultiElementValues.Resize(300'000);
  return grid;
}

}  // namespace

// The 1000 given to Nanoseconds is the number of armies, so the figure is the cost of one army in
// one frame.
FIGURE("worldmap.army", "ns") {
  Marches marches(1000);
  return Nanoseconds([&] { marches.app.Step(1 / 60.0); }, 1000);
}

FIGURE("worldmap.strip", "ns") {  // followed and written into its mesh
  Marches marches(1200);
  const auto lines = SceneObject::Create("routes")->Add<OpenLines>();
  // Marches numbers its armies from 1, so these ids give each of the 1200 armies a line.
  for (int id = 1; id <= 1200; ++id) lines->AddLine(id, 3, 4);
  UiMesh mesh;
  return Nanoseconds(
      [&] {
        // The lines must follow their armies first, as Populate then writes what this call worked
        // out.
        lines->OnLateFrame();
        mesh.Clear();
        lines->Populate(mesh);
        Keep(mesh);
      },
      1200);
}

FIGURE("worldmap.tile_file", "ms") {
  const std::string file = WholeGrid()->ToBinaryArray();
  // A new grid in each run, so the time includes making it and its memory. The file is built once,
  // outside the measurement.
  return Nanoseconds([&] { Make<MapTileDataManager::MapTileDatas>()->InitByBinary(file); }) / 1e6;
}

FIGURE("worldmap.tile_file_copy", "ms") {  // to compare: its bytes, copied into new memory
  const std::string file = WholeGrid()->ToBinaryArray();
  return Nanoseconds([&] { Keep(std::string(file)); }) / 1e6;
}

FIGURE("worldmap.text", "MB/s") {
  // The static lookup reads this shared grid, so it must be set before `view` is first called;
  // Dispose clears it for the figures that follow.
  MapTileDataManager::_mapTileDatas = WholeGrid();
  const auto view = [] { return MapTileDataManager::GetStaticDataByPointID(30, 30, 1); };
  const double speed = double(view().size()) * 1e3 / Nanoseconds([&] { Keep(view()); });
  MapTileDataManager::Dispose();
  return speed;
}
