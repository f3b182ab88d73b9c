// 16 slots of 4000 tiles, each with a mesh of its own.
#include <cstring>

#include "benches/bench.h"
#include "support/terrain_stage.h"

namespace {

constexpr int kSlots = 16, kTiles = 4000;
// 16 slots of 4000 tiles with four corners each are 256,000 vertices, each a Vec3 and a Vec2.
constexpr std::size_t kVertexBytes = kSlots * kTiles * 4 * (sizeof(platform::Vec3) + sizeof(platform::Vec2));

struct Land : TerrainStage {
  Land() {
    for (int i = 0; i < kSlots; ++i) {
      const std::string path = "mesh " + std::to_string(i);
      // The same mesh under a path of its own for each slot, so that the slots do not share one.
      loader->files[path] = loader->files["mesh"];
      ids.push_back(AddTerrain(eDrawType::Mesh, Part(path, {"a", "c"})));
    }
    // Four rounds of filling, drawing and answering the loader get the loading over with before a
    // figure measures.
    for (int warm = 0; warm < 4; ++warm) {
      Fill();
      Draw();
      loader->Answer();
    }
  }
  void Fill() {
    NewPass();
    // The area is 80 by 50, which gives the 4000 tiles of `kTiles`.
    for (const int id : ids) Cover(Helper::SpawnTerrainTypeIndex(id, 3, 0), {10, 25}, {90, 75});
  }
  static void Draw() {
    Helper::BlendCurrentTerrainDatas();
    Helper::DrawCurrentTerrainDatas();
    Helper::UpdateRenderer();
  }
  std::vector<int> ids;
};

}  // namespace

FIGURE("worldmap.pass", "us") {  // blending, drawing and submitting
  Land land;
  std::vector<double> times(101);
  for (double& time : times) {
    // Filling stays outside the timed span, as worldmap.pass_adding measures it. This is also why
    // the loop keeps its own clock.
    land.Fill();
    const auto start = std::chrono::steady_clock::now();
    land.Draw();
    time = std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
  }
  // Of 101 times the one at index 50 is the median, and finding it needs no full sort.
  std::ranges::nth_element(times, times.begin() + 50);
  return times[50];
}

FIGURE("worldmap.pass_adding", "us") {
  Land land;
  return Nanoseconds([&] { land.Fill(); }, 1000);
}

FIGURE("worldmap.pass_plain_copy", "us") {  // of as many bytes as a pass writes
  std::vector<char> from(kVertexBytes, 1), to(kVertexBytes);
  return Nanoseconds([&] { Keep(std::memcpy(to.data(), from.data(), kVertexBytes)); }, 1000);
}

// Nothing is filled or blended again: what the last warm round left is submitted each time.
FIGURE("worldmap.resubmit", "us") {
  Land land;
  return Nanoseconds(Land::Helper::UpdateRenderer, 1000);
}
