// Bands that turn their flat side to the main camera: lines through given points, and trails behind what
// moves.
#pragma once

#include "platform/gpu/renderer.h"

namespace platform {

class RibbonRenderer : public Renderer {
 public:
  float startWidth = .1f, endWidth = .1f;
  Color startColor, endColor;

  void Draw(DrawList& draws) override;
  void Record(CommandList& list, const Shared<Material>& material, int submesh = 0) const override;
  Box Bounds() const override;

 protected:
  virtual std::vector<Vec3> Points() const = 0;  // in the world, from the start to the end

 private:
  void Fill() const;
  Shared<Mesh> mesh_ = Make<Mesh>();  // in the world
};

class LineRenderer : public RibbonRenderer {
 public:
  std::vector<Vec3> positions;
  bool useWorldSpace = true;  // else they move with the object

 protected:
  std::vector<Vec3> Points() const override;
};

class TrailRenderer : public RibbonRenderer {  // starts where the object is now
 public:
  float time = 1;  // seconds until a point is forgotten
  float minVertexDistance = .1f;

  void Clear() { trail_.clear(); }
  void OnLateFrame() override;
  void OnDisable() override { Clear(); }  // the object may come back elsewhere

 protected:
  std::vector<Vec3> Points() const override;

 private:
  struct Point {
    Vec3 place;
    double born;
  };
  std::vector<Point> trail_;  // oldest first
};

}  // namespace platform
