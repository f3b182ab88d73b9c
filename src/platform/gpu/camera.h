// Cameras look along their object's z. Each picks from the frame's draws by layer. Cameras with a lower
// `depth` draw first, later ones on top.
#pragma once

#include <array>

#include "platform/gpu/draw_list.h"
#include "platform/scene/scene.h"

namespace platform {

// Works on the whole picture that a camera has drawn. Implemented by components beside the camera, which run
// in their order there.
struct ImageEffect {
  virtual ~ImageEffect() = default;
  // `to` is null for the window. An effect that draws nothing leaves the picture as it is.
  virtual void RenderImage(const Shared<Texture>& from, const Shared<Texture>& to) = 0;
};

class MaterialEffect : public Component, public ImageEffect {
 public:
  Shared<Material> material;
  void RenderImage(const Shared<Texture>& from, const Shared<Texture>& to) override;
};

enum class ClearFlags : int { Skybox = 1, SolidColor = 2, Depth = 3, Nothing = 4 };

class Camera : public Component {
 public:
  float depth = 0;
  int cullingMask = -1;  // a bit for each layer
  ClearFlags clearFlags = ClearFlags::SolidColor;  // there is no sky: Skybox clears like SolidColor
  Color background{0, 0, 0, 1};
  bool orthographic = false;
  float orthographicSize = 5;  // half the height that is seen, in units
  float fieldOfView = 60;  // in degrees, from top to bottom
  float nearClipPlane = .3f, farClipPlane = 1000;
  Area viewport{0, 0, 1, 1};  // part of the target that it fills
  Shared<Texture> target;  // null: the screen
  bool allowHDR = false;  // colours may exceed 1, until the last of its image effects has drawn
  bool allowMSAA = false;  // its edges are smooth, as far as the quality allows
  // Without effect here: kept for those who copy and blend cameras.
  int renderingPath = -1;
  bool useOcclusionCulling = false;

  // Run between the camera's draws and its image effects.
  std::vector<Shared<CommandList>> beforeEffects;

  static Ref<Camera> Main();  // the first running one whose object is tagged "MainCamera"; may be null
  static std::vector<Ref<Camera>> Running();  // lowest depth first
  static inline Ref<Camera> current;  // the virtual camera that the main one follows

  // Pixels count from the lower left of the screen or target, the viewport's parts from 0 to 1; z is the
  // distance in front of the camera.
  Vec3 WorldToScreen(Vec3 world) const;
  Vec3 ScreenToWorld(Vec3 screen) const;
  Vec3 WorldToViewport(Vec3 world) const;
  Vec3 ViewportToWorld(Vec3 viewport) const;
  Ray ScreenRay(Vec2 screen) const;
  Ray ViewportRay(Vec2 viewport) const;

  Vec2 TargetSize() const;  // in pixels
  float Aspect() const;  // width by height of what it fills
  Matrix WorldToCamera() const;
  Matrix Projection() const;
  std::array<Plane, 6> Frustum() const;  // left, right, bottom, top, near, far; inside is positive

  // Appends what this camera shows, without choosing a target.
  void Record(const DrawList& draws, CommandList& out) const;

 private:
  void OnEnable() override;
  void OnDisable() override;
  Vec2 HalfSizeAt(float distance) const;
};

bool Sees(const std::array<Plane, 6>& frustum, const Box& box);

}  // namespace platform
