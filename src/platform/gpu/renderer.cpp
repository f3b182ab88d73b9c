/*
 * Turns meshes and sprites into draws. Draw adds them to a DrawList with the sorting from Shown,
 * while Record adds them to a CommandList under the caller's material and passes the renderer's
 * own one as `pose`. A mesh comes from the MeshFilter beside the renderer, looked up each time; a
 * sprite becomes unit quads, which Pieces lays out through Covered, Placed and Looks.
 */
#include "platform/gpu/renderer.h"

#include "base/methods.h"
#include "platform/gpu/environment.h"

namespace platform {

Showing Renderer::Shown() const {
  // The factor keeps layers apart: layer 0 with order 32767 gives 32767, layer 1 with order -32768
  // gives 32768.
  return {.order = sortingLayer * 0x10000 + sortingOrder, .layer = object->layer, .casting = casting};
}

// `own_` remembers the copy made for each slot, so a second call finds the same pointer and copies
// nothing. Once another material is put into the slot the two differ, and the next call copies
// again.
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

Shared<Material> Renderer::Pose(int submesh) const {
  return std::size_t(submesh) < materials.size() ? materials[std::size_t(submesh)] : nullptr;
}

// ---- meshes ----

Shared<Mesh> MeshRenderer::FindMesh() const {
  const Ref<MeshFilter> filter = object->Get<MeshFilter>();
  return filter ? filter->mesh : nullptr;
}

Shared<Texture> MeshRenderer::FindLightmap() const {
  // An index of -1 becomes a huge unsigned number, so the one comparison below covers both ends.
  const auto index = std::size_t(lightmapIndex);
  return index < environment.lightmaps.size() ? environment.lightmaps[index] : nullptr;
}

const Shared<Properties>& MeshRenderer::Values() {
  // Once `lit_` exists the values are written at each call, even when the index is negative again:
  // null and zeros then replace the lightmap set before. So `lit_` is made even if `block` takes
  // the values.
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
  // Submeshes without a material are not drawn, nor are materials beyond the last submesh used.
  const int parts = std::min(mesh->SubmeshCount(), int(materials.size()));
  for (int i = 0; i < parts; ++i) {
    draws.Add({.mesh = mesh, .material = materials[std::size_t(i)], .submesh = i, .block = Values()},
              object->World(), Shown());
  }
}

void MeshRenderer::Record(CommandList& list, const Shared<Material>& material, int submesh) const {
  list.Add(
      {.mesh = FindMesh(), .material = material, .submesh = submesh, .block = block, .pose = Pose(submesh)},
      object->World());
}

Box MeshRenderer::Bounds() const {
  const Shared<Mesh> mesh = FindMesh();
  return mesh ? Moved(mesh->Bounds(), object->World()) : Box();
}

// ---- sprites ----

namespace {

struct Strip {  // along one axis: where a row of pieces lies, and its part of the texture
  float from, length, uvFrom, uvLength;
};

// `low`, `middle`, `high`: lengths of the sprite's three parts, in units.
void CutStrips(const Strip& whole, float low, float middle, float high, bool tiled,
               std::vector<Strip>& strips) {
  constexpr float kMostTiles = 64;  // beyond that they stretch
  strips.clear();
  if (!(whole.length > 0 && low + middle + high > 0)) return;
  // `fit` shrinks the ends when they have too little space: with `low` and `high` 1 and a length
  // of 1 it is .5, `room` is 0 and the loop adds no middle.
  const float toUv = whole.uvLength / (low + middle + high), fit = std::min(1.f, whole.length / (low + high));
  const float start = whole.from + low * fit, room = whole.length - (low + high) * fit;
  const float tile = tiled ? std::max(middle, room / kMostTiles) : room;
  if (low > 0) strips.push_back({whole.from, low * fit, whole.uvFrom, low * toUv});
  // Tiled, with `middle` 1 and `room` 2.5, gives lengths 1, 1 and .5, the last with half of the
  // middle's texture. Otherwise `tile` equals `room` and one strip fills it.
  for (float n = 0; n < kMostTiles && n * tile < room; ++n) {
    const float length = std::min(tile, room - n * tile);
    strips.push_back({start + n * tile, length, whole.uvFrom + low * toUv, middle * toUv * length / tile});
  }
  if (high > 0)
    strips.push_back({start + room, high * fit, whole.uvFrom + (low + middle) * toUv, high * toUv});
}

}  // namespace

Area SpriteRenderer::Covered() const {
  if (drawMode != SpriteDrawMode::Simple)
    return {-size.x * sprite->pivot.x, -size.y * sprite->pivot.y, size.x, size.y};
  const float unit = 1 / sprite->pixelsPerUnit;
  // The pivot counts from the full size, but the drawn part starts after the padding: at 100
  // pixels per unit, size 100, pivot .5 and left padding 10 put the left edge at -.4.
  const Vec2 corner =
      (Vec2{sprite->padding.left, sprite->padding.bottom} - sprite->Size() * sprite->pivot) * unit;
  return {corner.x, corner.y, sprite->part.width * unit, sprite->part.height * unit};
}

Place SpriteRenderer::Placed(const Area& area) const {
  // Flipping mirrors only the center about the pivot: an area from 1 to 3 moves to -3 to -1. The
  // picture itself is mirrored by Looks, so the scales keep their sign and the triangles their
  // winding.
  Vec2 center = area.Center();
  if (flipX) center.x = -center.x;
  if (flipY) center.y = -center.y;
  const Matrix& m = object->World();
  return Matrix{m.x * area.width, m.y * area.height, m.z, m.origin + m.x * center.x + m.y * center.y};
}

Look SpriteRenderer::Looks(const Area& uv) const {
  Look look{{uv.width, uv.height, uv.x, uv.y}, ToColor32(color)};
  // The frame holds scale, then offset. For x .25 and width .5 this gives -.5 and .75, so the
  // quad's 0 reads .75 and its 1 reads .25.
  if (flipX) look.frame.x = -uv.width, look.frame.z = uv.MaxX();
  if (flipY) look.frame.y = -uv.height, look.frame.w = uv.MaxY();
  return look;
}

// Gives `add` the places and looks of the sprite's quads.
template <class F>
void SpriteRenderer::Pieces(F add) const {
  const Area area = Covered(), uv = sprite->OuterUv();
  if (drawMode == SpriteDrawMode::Simple) {
    const Place place = Placed(area);
    const Look look = Looks(uv);
    return add(std::span(&place, 1), std::span(&look, 1));
  }
  // Shared by all sprite renderers to keep their memory: the spans given to `add` hold only until
  // the next call.
  static std::vector<Strip> columns, rows;
  static std::vector<Place> places;
  static std::vector<Look> looks;
  const float unit = 1 / sprite->pixelsPerUnit;
  const Border& b = sprite->border;
  const bool tiled = drawMode == SpriteDrawMode::Tiled;
  CutStrips({area.x, area.width, uv.x, uv.width}, b.left * unit,
            (sprite->part.width - b.left - b.right) * unit, b.right * unit, tiled, columns);
  CutStrips({area.y, area.height, uv.y, uv.height}, b.bottom * unit,
            (sprite->part.height - b.bottom - b.top) * unit, b.top * unit, tiled, rows);
  places.clear();
  looks.clear();
  for (const Strip& y : rows) {
    for (const Strip& x : columns) {
      places.push_back(Placed({x.from, y.from, x.length, y.length}));
      looks.push_back(Looks({x.uvFrom, y.uvFrom, x.uvLength, y.uvLength}));
    }
  }
  add(places, looks);
}

void SpriteRenderer::Draw(DrawList& draws) {
  if (!sprite || color.a <= 0) return;
  Pieces([&](std::span<const Place> places, std::span<const Look> looks) {
    draws.Add({.mesh = UnitQuad(), .material = FirstMaterial(), .texture = sprite->texture, .block = block},
              places, looks, Shown());
  });
}

void SpriteRenderer::Record(CommandList& list, const Shared<Material>& material, int) const {
  if (!sprite) return;
  Pieces([&](std::span<const Place> places, std::span<const Look> looks) {
    list.Add({.mesh = UnitQuad(),
              .material = material,
              .texture = sprite->texture,
              .block = block,
              .pose = Pose()},
             places, looks);
  });
}

Box SpriteRenderer::Bounds() const {
  if (!sprite) return {};
  const Place place = Placed(Covered());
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
  // With these limits the smallest order in Shown is -2147450880, which still fits 32 bits.
  RANGE(sortingLayer, -32767, 32767);
  RANGE(sortingOrder, -32768, 32767);
  METHODS(OwnMaterial, OwnMaterials);
}
DESCRIBE(MeshFilter, Component) { FIELDS(mesh); }
DESCRIBE(MeshRenderer, Renderer) {}
DESCRIBE_ENUM(SpriteDrawMode, Simple, Sliced, Tiled)
DESCRIBE(SpriteRenderer, Renderer) { FIELDS(sprite, color, flipX, flipY, drawMode, size); }

}  // namespace platform
