// A piece that is its own drawer: one mesh with one material at every tile it is given, as instanced draws.
#pragma once

#include <vector>

#include "platform/gpu/material.h"
#include "platform/gpu/mesh.h"
#include "worldmap/renderer/drawer_registry.h"

class TiledDrawMaterial final : public ITiledDrawBuild, public ITiledDrawing {
 public:
  static constexpr int kBatch = 1023;  // the most instances of one draw

  platform::Shared<platform::Mesh> mesh;
  platform::Shared<platform::Material> material;
  int layer = 0;
  platform::Vec2 offset;

  // Every tile gets this matrix, moved in x and y.
  explicit TiledDrawMaterial(const platform::Matrix& templateMatrix) : _templateMatrix4x4(templateMatrix) {}
  TiledDrawMaterial(float rotateX, platform::Vec2 scale);  // `rotateX` in degrees

  void AddDraw(int u, int v) override;
  bool TryLoad() override { return false; }  // it has nothing to load
  bool OnDrawing() override;
  void DrawArray();  // draws the pass's tiles in batches

 private:
  friend void Describe(platform::Describer<TiledDrawMaterial>);
  platform::Matrix _templateMatrix4x4;
  std::vector<platform::Matrix> matrix4x4sArray{8, _templateMatrix4x4};
  int matrix4x4sArrayIndex = 0;  // how many matrices this pass uses
};
