#include "platform/gpu/renderer.h"

#include "base/methods.h"
#include "platform/gpu/environment.h"

namespace platform {

Showing Renderer::Shown() const {
  return {.order = sortingLayer * 0x10000 + sortingOrder, .layer = object->layer};
}

void Renderer::MakeOwn(std::size_t slot) {
  own_.resize(materials.size());
  if (materials[slot] && own_[slot] != materials[slot])
    own_[slot] = materials[slot] = materials[slot]->Copy();
}

Shared<Material> Renderer::OwnMaterial() {
  if (materials.empty()) return nullptr;
  MakeOwn(0);
  return materials[0];
}

const std::vector<Shared<Material>>& Renderer::OwnMaterials() {
  for (std::size_t slot = 0; slot < materials.size(); ++slot) MakeOwn(slot);
  return materials;
}

const Shared<Material>& Renderer::FirstMaterial() const {
  static const auto common = Make<Material>("Sprites/Default");
  return materials.empty() ? common : materials[0];
}

// ---- meshes ----

Shared<Mesh> MeshRenderer::FindMesh() const {
  const Ref<MeshFilter> filter = object->Get<MeshFilter>();
  return filter ? filter->mesh : nullptr;
}

Shared<Texture> MeshRenderer::FindLightmap() const {
  const auto index = std::size_t(lightmapIndex);
  return index < environment.lightmaps.size() ? environment.lightmaps[index] : nullptr;
}

const Shared<Properties>& MeshRenderer::Values() {
  if (lightmapIndex < 0 && !lit_) return block;
  static const Name kLightmap = "_Lightmap", kPart = "_Lightmap_ST";
  if (!lit_) lit_ = Make<Properties>();
  const Shared<Properties>& values = block ? block : lit_;
  const Shared<Texture> lightmap = FindLightmap();
  values->Set(kLightmap, lightmap);
  values->Set(kPart, lightmap ? lightmapScaleOffset : Vec4{});
  return values;
}

void MeshRenderer::Draw(DrawList& draws) {
  if (batch_) return;
  const Shared<Mesh> mesh = FindMesh();
  if (!mesh) return;
  const int parts = std::min(mesh->SubmeshCount(), int(materials.size()));
  for (int i = 0; i < parts; ++i) {
    draws.Add({.mesh = mesh, .material = materials[std::size_t(i)], .submesh = i, .block = Values()},
              object->World(), Shown());
  }
}

void MeshRenderer::Record(CommandList& list, const Shared<Material>& material, int submesh) const {
  list.Add({.mesh = FindMesh(), .material = material, .submesh = submesh, .block = block}, object->World());
}

Box MeshRenderer::Bounds() const {
  const Shared<Mesh> mesh = FindMesh();
  return mesh ? Moved(mesh->Bounds(), object->World()) : Box();
}

// ---- sprites ----

Place SpriteRenderer::Placed() const {
  const float unit = 1 / sprite->pixelsPerUnit;
  const Vec2 size = sprite->part.Size() * unit;
  const Vec2 cut{sprite->padding.left, sprite->padding.bottom};
  Vec2 center = (cut + sprite->part.Size() * .5f - sprite->Size() * sprite->pivot) * unit;
  if (flipX) center.x = -center.x;
  if (flipY) center.y = -center.y;
  const Matrix& m = object->World();
  return Matrix{m.x * size.x, m.y * size.y, m.z, m.origin + m.x * center.x + m.y * center.y};
}

Look SpriteRenderer::Looks() const {
  const Area uv = sprite->OuterUv();
  Look look{{uv.width, uv.height, uv.x, uv.y}, ToColor32(color)};
  if (flipX) look.frame.x = -uv.width, look.frame.z = uv.MaxX();
  if (flipY) look.frame.y = -uv.height, look.frame.w = uv.MaxY();
  return look;
}

void SpriteRenderer::Draw(DrawList& draws) {
  if (!sprite || color.a <= 0) return;
  const Place place = Placed();
  const Look look = Looks();
  draws.Add({.mesh = UnitQuad(), .material = FirstMaterial(), .texture = sprite->texture, .block = block},
            std::span(&place, 1), std::span(&look, 1), Shown());
}

void SpriteRenderer::Record(CommandList& list, const Shared<Material>& material, int) const {
  if (!sprite) return;
  const Place place = Placed();
  const Look look = Looks();
  list.Add({.mesh = UnitQuad(), .material = material, .texture = sprite->texture, .block = block},
           std::span(&place, 1), std::span(&look, 1));
}

Box SpriteRenderer::Bounds() const {
  if (!sprite) return {};
  const Place place = Placed();
  Box box;
  for (const Vec2 corner : {Vec2{-.5f, -.5f}, {-.5f, .5f}, {.5f, .5f}, {.5f, -.5f}}) {
    const auto row = [&](int i) {
      return place.rows[i][0] * corner.x + place.rows[i][1] * corner.y + place.rows[i][3];
    };
    box.Add({row(0), row(1), row(2)});
  }
  return box;
}

DESCRIBE(Renderer, Visible) {
  FIELDS(materials, sortingLayer, sortingOrder, block, lightmapIndex, lightmapScaleOffset);
  RANGE(sortingLayer, -32767, 32767);
  RANGE(sortingOrder, -32768, 32767);
  METHODS(OwnMaterial, OwnMaterials);
}
DESCRIBE(MeshFilter, Component) { FIELDS(mesh); }
DESCRIBE(MeshRenderer, Renderer) {}
DESCRIBE(SpriteRenderer, Renderer) { FIELDS(sprite, color, flipX, flipY); }

}  // namespace platform
