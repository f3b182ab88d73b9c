#include "platform/canvas/image.h"

#include <cmath>
#include <numbers>

#include "base/log.h"
#include "base/methods.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/nine_slice.h"

namespace platform {
namespace {

Vec2 Mix(const Area& area, Vec2 part) { return area.Min() + area.Size() * part; }

// The part of a unit square that a clock hand sweeps round a corner, the middle of an edge or the centre; the
// first point is the hand's pivot. Degrees count clockwise from straight up.
std::vector<Vec2> Wedge(FillMethod method, int origin, float amount, bool clockwise) {
  static constexpr Vec2 kCorners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}},
                        kEdges[] = {{.5f, 0}, {0, .5f}, {.5f, 1}, {1, .5f}};
  origin = std::clamp(origin, 0, 3);
  Vec2 center{.5f, .5f};
  float start = 180 - 90 * float(origin), whole = 360;
  if (method == FillMethod::Radial90) {
    center = kCorners[origin];
    start = 90 * float(origin);
    whole = 90;
  } else if (method == FillMethod::Radial180) {
    center = kEdges[origin];
    start = 90 * float(origin + 3);
    whole = 180;
  }
  if (!clockwise) start += whole * (1 - amount);
  const float end = start + whole * amount;

  const Vec2 reach{std::max(center.x, 1 - center.x), std::max(center.y, 1 - center.y)};
  const auto edge = [&](float degrees) {
    const float angle = degrees * std::numbers::pi_v<float> / 180;
    const Vec2 way{std::sin(angle), std::cos(angle)};
    return center + way * reach * (1 / std::max(std::fabs(way.x), std::fabs(way.y)));
  };
  std::vector<Vec2> shape{center, edge(start)};
  for (float corner = std::floor((start + 45) / 90) * 90 + 45; corner < end; corner += 90)
    shape.push_back(edge(corner));
  shape.push_back(edge(end));
  return shape;
}

}  // namespace

void Image::SetSprite(Shared<Sprite> value) {
  if (sprite == value) return;
  sprite = std::move(value);
  SetAllDirty();
}
void Image::SetOverrideSprite(Shared<Sprite> value) {
  if (overrideSprite == value) return;
  overrideSprite = std::move(value);
  SetAllDirty();
}
void Image::SetFillAmount(float amount) {
  amount = std::clamp(amount, 0.f, 1.f);
  if (std::exchange(fillAmount, amount) != amount) SetVerticesDirty();
}

float Image::PixelsPerUnit() const {
  const Ref<Canvas> canvas = GetCanvas();
  const Shared<Sprite>& shown = ActiveSprite();
  return (shown ? shown->pixelsPerUnit : 100) / (canvas ? canvas->PixelsPerUnit() : 100);
}

void Image::SetNativeSize() {
  const Shared<Sprite>& shown = ActiveSprite();
  if (!shown) return;
  Rect rect = *object->GetRect();
  rect.anchorMax = rect.anchorMin;
  rect.sizeDelta = shown->Size() * (1 / PixelsPerUnit());
  object->SetRect(rect);
}

Shared<Texture> Image::MainTexture() const {
  const Shared<Sprite>& shown = ActiveSprite();
  if (shown && shown->texture) return shown->texture;
  static const Name kMainTexture = "_MainTex";
  const Shared<Texture> ofMaterial = material ? material->Picture(kMainTexture) : nullptr;
  return ofMaterial ? ofMaterial : Graphic::MainTexture();
}

LayoutSize Image::GetLayoutSize(int axis) {
  const Shared<Sprite>& shown = ActiveSprite();
  if (!shown) return {0, 0, -1};
  if (type == ImageType::Simple || type == ImageType::Filled)
    return {0, At(shown->Size(), axis) / PixelsPerUnit(), -1};
  const Border& border = shown->border;
  return {0, (axis ? border.bottom + border.top : border.left + border.right) / PixelsPerUnit(), -1};
}

// ---- meshes ----

Area Image::DrawingArea(bool keepAspect) const {
  Area area = GetPixelAdjustedRect();
  const Shared<Sprite>& shown = ActiveSprite();
  if (!shown) return area;
  const Vec2 size{std::round(shown->Size().x), std::round(shown->Size().y)};
  if (size.x <= 0 || size.y <= 0) return area;
  if (keepAspect && !area.IsEmpty()) {
    const float wide = size.x / size.y;
    const Vec2 old = area.Size(), pivot = object->GetRect()->pivot;
    if (wide > old.x / old.y)
      area.height = old.x / wide;
    else
      area.width = old.y * wide;
    area.x += (old.x - area.width) * pivot.x;
    area.y += (old.y - area.height) * pivot.y;
  }
  const Border& cut = shown->padding;
  return AreaBetween(Mix(area, {cut.left / size.x, cut.bottom / size.y}),
                     Mix(area, {(size.x - cut.right) / size.x, (size.y - cut.top) / size.y}));
}

void Image::Populate(UiMesh& mesh) {
  const Shared<Sprite>& shown = ActiveSprite();
  const bool framed = shown && shown->border != Border{};
  if (type == ImageType::Filled) {
    AddFilled(mesh);
  } else if (shown && type == ImageType::Tiled) {
    AddTiled(mesh, PixelsPerUnit() * pixelsPerUnitMultiplier);
  } else if (framed && type == ImageType::Sliced) {
    AddSliced(mesh, PixelsPerUnit() * pixelsPerUnitMultiplier);
  } else {
    const Area uv = shown ? shown->OuterUv() : Area{0, 0, 1, 1};
    mesh.AddQuad(DrawingArea(preserveAspect && type == ImageType::Simple), uv, ToColor32(color));
  }
}

void Image::AddSliced(UiMesh& mesh, float pixelsPerUnit) const {
  const NineSlice grid(*ActiveSprite(), GetPixelAdjustedRect(), pixelsPerUnit);
  for (int column = 0; column < 3; ++column) {
    for (int row = 0; row < 3; ++row) {
      const Area part = grid.Part(column, row);
      if (part.IsEmpty() || (column == 1 && row == 1 && !fillCenter)) continue;
      mesh.AddQuad(part, grid.Uv(column, row), ToColor32(color));
    }
  }
}

// The middle repeats both ways, each edge along its length; the last tiles are cut.
void Image::AddTiled(UiMesh& mesh, float pixelsPerUnit) const {
  constexpr float kMostTiles = 16250;  // in all: more would be a mistake of the author
  const Sprite& tiled = *ActiveSprite();
  const NineSlice grid(tiled, GetPixelAdjustedRect(), pixelsPerUnit);
  const Vec2 inner =
      tiled.Size() - Vec2{tiled.border.left + tiled.border.right, tiled.border.bottom + tiled.border.top};
  Vec2 tile = inner * (1 / pixelsPerUnit);
  const Vec2 room = grid.Part(1, 1).Size();
  if (!(tile.x > 0)) tile.x = std::max(room.x, 1.f);
  if (!(tile.y > 0)) tile.y = std::max(room.y, 1.f);
  const auto along = [&](float length, float one) {
    return std::fmin(std::fmax(std::ceil(length / one), 1.f), kMostTiles);
  };
  if (const float count = along(room.x, tile.x) * along(room.y, tile.y); count >= kMostTiles) {
    LogWarning(object->Path() + ": too many tiles; they are drawn larger");
    tile = Vec2{std::max(tile.x, room.x / kMostTiles), std::max(tile.y, room.y / kMostTiles)} *
           std::sqrt(count / kMostTiles) * 1.01f;
  }

  const auto add = [&](int column, int row) {
    const Area part = grid.Part(column, row), uv = grid.Uv(column, row);
    if (part.IsEmpty() || !std::isfinite(part.width + part.height)) return;
    const Vec2 step{column == 1 ? tile.x : part.width, row == 1 ? tile.y : part.height};
    for (float y = 0; y < part.height; y += step.y) {
      for (float x = 0; x < part.width; x += step.x) {
        const Vec2 size{std::min(step.x, part.width - x), std::min(step.y, part.height - y)};
        if (size.x < 1e-3f || size.y < 1e-3f) continue;
        mesh.AddQuad({part.x + x, part.y + y, size.x, size.y},
                     {uv.x, uv.y, uv.width * size.x / step.x, uv.height * size.y / step.y}, ToColor32(color));
      }
    }
  };
  for (int column = 0; column < 3; ++column) {
    for (int row = 0; row < 3; ++row)
      if (fillCenter || column != 1 || row != 1) add(column, row);
  }
}

void Image::AddFilled(UiMesh& mesh) const {
  const float amount = std::clamp(fillAmount, 0.f, 1.f);
  if (amount <= 0) return;
  const Area area = DrawingArea(preserveAspect);
  const Area uv = ActiveSprite() ? ActiveSprite()->OuterUv() : Area{0, 0, 1, 1};
  std::vector<Vec2> shape;  // what is seen of a unit square, as a fan round its first point
  if (amount == 1 || fillMethod == FillMethod::Horizontal || fillMethod == FillMethod::Vertical) {
    Vec2 low, high{1, 1};
    const int axis = fillMethod == FillMethod::Vertical;
    fillOrigin ? At(low, axis) = 1 - amount : At(high, axis) = amount;
    shape = {low, {low.x, high.y}, high, {high.x, low.y}};
  } else {
    shape = Wedge(fillMethod, fillOrigin, amount, fillClockwise);
  }
  const auto first = std::uint32_t(mesh.vertices.size());
  for (const Vec2 point : shape) {
    const Vec2 place = Mix(area, point);
    mesh.vertices.push_back({{place.x, place.y}, ToColor32(color), Mix(uv, point), {}});
  }
  for (std::uint32_t i = 2; i < shape.size(); ++i)
    mesh.indices.insert(mesh.indices.end(), {first, first + i - 1, first + i});
}

// ---- whole textures ----

void RawImage::SetTexture(Shared<Texture> value) {
  if (texture == value) return;
  texture = std::move(value);
  SetVerticesDirty();
}

void RawImage::SetNativeSize() {
  if (!texture) return;
  Rect rect = *object->GetRect();
  rect.anchorMax = rect.anchorMin;
  rect.sizeDelta = texture->Size() * uvRect.Size();
  object->SetRect(rect);
}

Shared<Texture> RawImage::MainTexture() const { return texture ? texture : Graphic::MainTexture(); }

void RawImage::Populate(UiMesh& mesh) { mesh.AddQuad(GetPixelAdjustedRect(), uvRect, ToColor32(color)); }

DESCRIBE_ENUM(ImageType, Simple, Sliced, Tiled, Filled)
DESCRIBE_ENUM(FillMethod, Horizontal, Vertical, Radial90, Radial180, Radial360)
DESCRIBE(Image, Graphic) {
  FIELDS(sprite, overrideSprite, type, preserveAspect, fillCenter, fillMethod, fillAmount, fillClockwise,
         fillOrigin, pixelsPerUnitMultiplier);
  INTERFACES(LayoutSource);
  METHODS(SetSprite, SetOverrideSprite, SetFillAmount);
}
DESCRIBE(RawImage, Graphic) {
  FIELDS(texture, uvRect);
  METHODS(SetTexture);
}

}  // namespace platform
