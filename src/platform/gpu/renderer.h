// Components that show a mesh or a sprite where their object stands.
#pragma once

#include "platform/gpu/frame.h"
#include "platform/gpu/sprite.h"
#include "platform/scene/scene.h"

namespace platform {

class Renderer : public Visible {
 public:
  std::vector<Shared<Material>> materials;  // one for each submesh; others may share them
  int sortingLayer = 0, sortingOrder = 0;  // lower ones are drawn first, among canvases too
  Shared<Properties> block;  // values of this renderer alone
  // Index in `environment.lightmaps`, and this renderer's part of that lightmap. Shaders read it as _Lightmap
  // at the second texture coordinates.
  int lightmapIndex = -1;
  Vec4 lightmapScaleOffset{1, 1, 0, 0};

  // Replaces the first material by a copy, so that changes show here only. Null without materials.
  Shared<Material> OwnMaterial();
  const std::vector<Shared<Material>>& OwnMaterials();  // replaces all materials by copies
  const Shared<Material>& FirstMaterial() const;  // without any: "Sprites/Default"
  virtual Box Bounds() const = 0;  // in the world

  // Draws one submesh with another material, where the object stands now. Its own material still poses it.
  virtual void Record(CommandList& list, const Shared<Material>& material, int submesh = 0) const = 0;

  ShadowCasting casting = ShadowCasting::Off;  // see ShadowCaster

 protected:
  Showing Shown() const;
  Shared<Material> Pose(int submesh = 0) const;  // the submesh's own material, which poses it; may be null

 private:
  void MakeOwn(std::size_t slot);
  std::vector<Shared<Material>> own_;
};

class MeshFilter : public Component {  // names the mesh that the renderer beside it shows
 public:
  Shared<Mesh> mesh;
};

class MeshRenderer : public Renderer {
 public:
  void Draw(DrawList& draws) override;
  void Record(CommandList& list, const Shared<Material>& material, int submesh = 0) const override;
  Box Bounds() const override;

 private:
  friend class StaticBatch;
  Shared<Mesh> FindMesh() const;
  Shared<Texture> FindLightmap() const;
  const Shared<Properties>& Values();  // `block`, with the lightmap's values added

  Shared<Properties> lit_;  // the values of a renderer with a lightmap and no block
  Ref<Component> batch_;  // a StaticBatch that draws in its place
};

enum class SpriteDrawMode : int {
  Simple,  // at the sprite's own size
  Sliced,  // the border keeps its size, the middle stretches
  Tiled  // the middle repeats
};

class SpriteRenderer : public Renderer {  // without a material it takes "Sprites/Default"
 public:
  Shared<Sprite> sprite;
  Color color;
  bool flipX = false, flipY = false;  // about the pivot
  SpriteDrawMode drawMode = SpriteDrawMode::Simple;
  Vec2 size{1, 1};  // in the object's units; Simple ignores it

  void Draw(DrawList& draws) override;
  void Record(CommandList& list, const Shared<Material>& material, int submesh = 0) const override;
  Box Bounds() const override;

 private:
  Area Covered() const;  // in the object's units, before flipping
  Place Placed(const Area& area) const;  // of the unit quad, to cover `area`
  Look Looks(const Area& uv) const;
  template <class F>
  void Pieces(F add) const;
};

}  // namespace platform
