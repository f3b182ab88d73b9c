// The terrain renderer on a map of 100 by 100 tiles, with a loader that answers when a test calls it. It has
// the templates "mesh", "mesh2" and "tree", and the table "table" of the sprites a, b and c.
#pragma once

#include "platform/gpu/renderer.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"
#include "support/slow_loader.h"
#include "worldmap/renderer/piece_settings.h"
#include "worldmap/renderer/renderer_helper.h"
#include "worldmap/renderer/sprite_table.h"

struct TerrainStage {
  using Helper = TiledMapRendererHelper;

  platform::App app;
  platform::Shared<SlowLoader> loader = platform::Make<SlowLoader>();
  platform::Shared<TextureSpritesSetting> table = platform::Make<TextureSpritesSetting>();
  platform::Ref<platform::SceneObject> land = platform::SceneObject::Create("land");

  TerrainStage() {
    Engine::Ambrel::Asseter::Initialize(loader);
    for (const std::string name : {"mesh", "mesh2"}) {
      loader->files[name] =
          platform::LoadTemplate(R"({"name": ")" + name + R"(", "components": [{"class": "MeshFilter"}]})");
    }
    loader->files["tree"] =
        platform::LoadTemplate(R"({"name": "tree", "components": [{"class": "SpriteRenderer"}]})");
    table->name = "table";
    table->spriteInfos = {{"a", 256, 128, {0, 0, .25f, .5f}, {128, 64}},
                          {"b", 256, 128, {.25f, 0, .5f, .5f}, {128, 0}},
                          {"c", 256, 128, {.5f, 0, .75f, .5f}, {128, 64}}};
    loader->files["table"] = table.Get();
    Helper::Init(98, 98, 2);
    Helper::parentRoot = land;
    NewPass();
  }
  ~TerrainStage() {
    Helper::loadFinishChange = nullptr;
    Helper::Release();
    loader->Answer();
    Engine::Ambrel::Asseter::Release();
  }

  static void NewPass() {
    Helper::ClearDraw();
    Helper::BeginDraw(50, 50);
  }
  // Adds the tiles from `low` to before `high`, row by row.
  static void Cover(int slot, UVData low, UVData high, int range = 0) {
    for (int v = low.v; v < high.v; ++v)
      for (int u = low.u; u < high.u; ++u) Helper::AddTerrainUVRange(slot, u, v, range);
  }
  // Adds a terrain whose sixteen pieces are all `part`; returns its draw id.
  int AddTerrain(eDrawType type, const PrefabTerrainSetting::SpriteElement& part) {
    terrains->elements.assign(1, {});
    auto& e = terrains->elements[0];
    e.N = e.U = e.D = e.L = e.R = e.LU = e.LD = e.RU = e.RD = e.LU_RD = e.LD_RU = part;
    e.LU_RU_RD = e.RU_RD_LD = e.RD_LD_LU = e.LD_LU_RU = e.F = part;
    e.drawType = type;
    e.defaultZWTextureSize = {1024, 512};
    terrains->Init(nullptr);
    return terrains->GetElementDrawId(0);
  }
  static PrefabTerrainSetting::SpriteElement Part(std::string templatePath,
                                                  std::vector<std::string> sprites) {
    return {std::move(templatePath), "table", std::move(sprites), {}};
  }

  platform::Shared<TiledMapDrawPrefabsTerrainSetting> terrains =
      platform::Make<TiledMapDrawPrefabsTerrainSetting>();
};
