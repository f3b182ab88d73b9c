/*
 * Rewrites the meshes and materials of canvas graphics so that little art fills much space. The
 * mirror reads the finished triangles, presses them into the first half and appends a reflected
 * copy, or flips the texture of every second tile. The tiled sprite leaves the shape alone: it
 * writes cell numbers into the corners' uv and hands the cells' data to the material. Setters of
 * both only mark the vertices dirty, and the change takes effect when Modify runs again. The gray
 * switch just swaps materials.
 */
#include "ui/components/effects/image_effects.h"

#include <cmath>

#include "base/log.h"
#include "base/methods.h"
#include "base/same_place.h"
#include "platform/canvas/rects.h"

using namespace platform;

// ---- mirrors ----

namespace {

using Triangles = UiVertices;

float& Along(UiVertex& vertex, int axis) { return axis ? vertex.position.y : vertex.position.x; }

// Moves the mesh into the first half of the rectangle; a border keeps its size, as far as it fits there.
void Squeeze(Triangles& triangles, const Area& area, int axis, float border) {
  // With a rectangle from 0 to 100 and no border, 80 moves to 40. With a border of 20, 20 stays,
  // 30 would move to 15 and is held at 20, and 100 moves to 50. With a border of 60, which reaches
  // past the middle, everything beyond 50 is cut back to 50.
  const float low = At(area.Min(), axis), middle = At(area.Center(), axis);
  for (UiVertex& vertex : triangles) {
    float& at = Along(vertex, axis);
    if (low + border > middle)
      at = std::min(at, middle);
    else if (const float kept = low + border; at > kept)
      at = std::max((at + low) / 2, kept);
  }
}

// Returns the left or lower border in canvas units. When the rectangle is too small for both
// borders they share the room in proportion: 30 and 10 in a room of 20 make the first 15. The test
// for zero avoids dividing by it when the size is negative and there are no borders.
float FirstBorder(const Image& image, const Area& area, int axis) {
  const Border& border = image.ActiveSprite()->border;
  const float first = (axis ? border.bottom : border.left) / image.PixelsPerUnit();
  const float both = first + (axis ? border.top : border.right) / image.PixelsPerUnit();
  const float room = At(area.Size(), axis);
  return room < both && both != 0 ? first * room / both : first;
}

// Removes triangles with two corners in one place, which Squeeze leaves where it pushes several
// slice lines together. The list must hold whole triangles, three vertices each.
void DropDegenerate(Triangles& triangles) {
  const auto same = [&](std::size_t a, std::size_t b) {
    return IsSamePlace(triangles[a].position, triangles[b].position);
  };
  for (std::size_t at = 0; at < triangles.size();) {
    // The last triangle takes the place of the removed one, so the order changes, and `at` stays
    // put because the moved triangle must be tested too.
    if (same(at, at + 1) || same(at + 1, at + 2) || same(at + 2, at))
      for (std::size_t i = 3; i--; triangles.pop_back()) triangles[at + i] = triangles.back();
    else
      at += 3;
  }
}

void AppendMirrored(Triangles& triangles, const Area& area, int axis) {
  const std::size_t count = triangles.size();
  triangles.reserve(2 * count);
  for (std::size_t i = 0; i < count; ++i) {
    float& at = Along(triangles.emplace_back(triangles[i]), axis);
    // Reflects about the middle: with the center at 50, 40 goes to 60. Vertices on the middle stay
    // there, so the halves meet without a gap. A second call for the other axis copies both
    // halves, which gives four quarters.
    at = 2 * At(area.Center(), axis) - at;
  }
}

void FlipOddTiles(Triangles& triangles, const Image& image, const Area& area, int axis) {
  const float tile = At(image.ActiveSprite()->Size(), axis) / image.PixelsPerUnit();
  const Area inner = image.ActiveSprite()->InnerUv();
  for (std::size_t at = 0; at < triangles.size(); at += 3) {
    const std::span corners(&triangles[at], 3);
    // The triangle's middle decides its tile, since its corners lie on the tiles' edges, where
    // rounding could go either way. With tiles of 20, a triangle from 20 to 40 has its middle at
    // 30, which is tile 1 and is flipped; one from 40 to 60 is tile 2 and stays.
    const auto [low, high] =
        std::minmax({Along(corners[0], axis), Along(corners[1], axis), Along(corners[2], axis)});
    if (std::fmod(std::floor(((low + high) / 2 - At(area.Min(), axis)) / tile), 2.f) != 1) continue;
    // Reflects the uv within the sprite's inner part: in a range from .1 to .5, .2 becomes .4.
    for (UiVertex& corner : corners)
      At(corner.uv, axis) = At(inner.Min(), axis) + (At(inner.Max(), axis) - At(corner.uv, axis));
  }
}

}  // namespace

void UIImageMirror::SetMirrorType(MirrorType value) {
  if (std::exchange(m_MirrorType, value) != value) SetVerticesDirty();
}

void UIImageMirror::SetNativeSize() {
  const Ref<Image> image = object->Get<Image>();
  if (!image || !image->ActiveSprite()) return;
  const Vec2 size = image->ActiveSprite()->Size() * Vec2{Mirrors(0) ? 2.f : 1.f, Mirrors(1) ? 2.f : 1.f};
  Rect rect = *object->GetRect();
  // With both anchors in one point, sizeDelta is the size itself and not an addition to the
  // parent's. A sprite of 100 by 50 pixels at one pixel per unit gives 200 by 100 as a Quarter.
  rect.anchorMax = rect.anchorMin;
  rect.sizeDelta = size * (1 / image->PixelsPerUnit());
  object->SetRect(rect);
  SetVerticesDirty();
}

void UIImageMirror::Modify(UiMesh& mesh) {
  const Ref<Image> image = object->Get<Image>();
  const ImageType type = image ? image->type : ImageType::Simple;
  const Shared<Sprite> sprite = image ? image->ActiveSprite() : nullptr;
  // Tiles can't be measured without a sprite. A graphic that is no Image counts as Simple and is
  // mirrored without borders.
  if (!IsRunning() || type == ImageType::Filled || (type == ImageType::Tiled && !sprite)) return;
  const bool sliced = type == ImageType::Sliced && sprite && sprite->border != Border{};
  const Area area = GetGraphic()->GetPixelAdjustedRect();
  const auto onMirroredAxes = [&](auto change) {
    for (const int axis : {0, 1})
      if (Mirrors(axis)) change(axis);
  };

  // Kept between calls to reuse its memory, so Modify must not run on two threads at once.
  static Triangles triangles;
  mesh.Read(triangles);
  if (type == ImageType::Tiled) {
    onMirroredAxes([&](int axis) { FlipOddTiles(triangles, *image, area, axis); });
  } else {
    // All squeezing comes before the copying, and degenerate triangles go in between, so that they
    // are not copied as well.
    onMirroredAxes(
        [&](int axis) { Squeeze(triangles, area, axis, sliced ? FirstBorder(*image, area, axis) : 0); });
    if (sliced) DropDegenerate(triangles);
    onMirroredAxes([&](int axis) { AppendMirrored(triangles, area, axis); });
  }
  mesh.Write(triangles);
}

// ---- tiles ----

void SpriteTiled::SetRowColumn(int row, int column) {
  _row = row;
  _column = column;
  SetVerticesDirty();
}

void SpriteTiled::SetOffsetData(std::vector<Vec4> offsets) {
  _offsetDatas = std::move(offsets);
  SetVerticesDirty();
}

void SpriteTiled::SetOffsetAt(int index, Vec4 offset) {
  if (index < 0 || index >= kCells) return;
  // SetOffsetData may have left fewer entries than there are cells.
  if (_offsetDatas.size() < kCells) _offsetDatas.resize(kCells);
  _offsetDatas[std::size_t(index)] = offset;
  SetVerticesDirty();
}

void SpriteTiled::OnStart() {
  // Taken once, so the graphic needs its material before this component starts; Modify writes to
  // this one from then on.
  if (const Ref<Graphic> image = GetGraphic()) _material = image->material;
  if (_offsetDatas.empty()) _offsetDatas.resize(kCells);
  SetVerticesDirty();
  if (!_outerUVs.empty()) return;
  if (sprites.empty()) return LogError(object->Path() + ": SpriteTiled needs a sprite");
  for (std::size_t cell = 0; cell < kCells; ++cell) {
    // The sprites repeat over the cells: with three of them, cell 4 shows sprite 1.
    const Area uv = sprites[cell % sprites.size()]->OuterUv();
    _outerUVs.push_back({uv.x, uv.y, uv.MaxX(), uv.MaxY()});
  }
}

void SpriteTiled::Modify(UiMesh& mesh) {
  if (!IsRunning()) return;
  if (_material) {
    _material->Set("_OffSetData", _offsetDatas);
    _material->Set("_uvRect", _outerUVs);
    _material->Set("_Column", _column);
  }
  // Expects the four corners of a simple quad, starting at the lower left and going up first. With
  // 2 rows and 6 columns they get (0,0), (0,2), (6,2) and (6,0), so the whole part of a uv is the
  // cell's column and row. The row count reaches the shader in this way alone.
  for (std::size_t i = 0; i < mesh.vertices.size(); ++i)
    mesh.vertices[i].uv = {i < 2 ? 0 : float(_column), i == 0 || i == 3 ? 0 : float(_row)};
}

// ---- gray ----

void UISaturationSet::SetSaturationGray(bool gray) {
  // Generic because the two arrays hold different types of graphics; empty entries are skipped.
  const auto dress = [&](const auto& graphics) {
    for (const Ref<Graphic> graphic : graphics)
      if (graphic) graphic->SetMaterial(gray ? SaturationMat : NormalMat);
  };
  dress(uiImageArray);
  dress(uiRawImageArray);
}

DESCRIBE_ENUM(UIImageMirror::MirrorType, Horizontal, Vertical, Quarter)
DESCRIBE(UIImageMirror, GraphicEffect) {
  FIELDS(m_MirrorType);
  PROPERTY(mirrorType, mirrorType, SetMirrorType);
  METHODS(SetNativeSize);
}
DESCRIBE(SpriteTiled, GraphicEffect) {
  FIELDS(sprites, _row, _column, _outerUVs, _offsetDatas);
  METHODS(SetRowColumn, SetOffsetData, SetOffsetAt);
}
DESCRIBE(UISaturationSet, Component) {
  FIELDS(uiImageArray, uiRawImageArray, SaturationMat, NormalMat);
  METHODS(SetSaturationGray);
}
