/*
 * Draws one mesh at many tiles from a growing array of matrices. AddDraw fills the array tile by
 * tile, and the first tile of a pass resets the count and joins the pass. OnDrawing then submits
 * the counted matrices, in batches or one by one, and leaves once the drawer is no longer current.
 */
#include "worldmap/renderer/instanced_drawer.h"

#include <algorithm>

#include "base/methods.h"
#include "platform/gpu/camera.h"
#include "platform/gpu/frame.h"
#include "worldmap/renderer/tiled_map_setting.h"

using namespace platform;

TiledDrawMaterial::TiledDrawMaterial(float rotateX, Vec2 scale)
    : TiledDrawMaterial(Placed({}, {}, FromEuler({rotateX, 0, 0}), {scale.x, scale.y, 0})) {}

void TiledDrawMaterial::AddDraw(int u, int v) {
  if (!IsCurrent()) {
    matrix4x4sArrayIndex = 0;
    JoinPass();
  }
  const auto index = std::size_t(matrix4x4sArrayIndex++);
  // Doubling from 8 keeps growth rare. New entries are copies of the template, so AddDraw has to
  // write just x and y of the origin.
  if (index == matrix4x4sArray.size()) matrix4x4sArray.resize(index * 2, _templateMatrix4x4);
  const Vec2 place = TiledMapSetting::PlaceOf(u, v) + offset;
  matrix4x4sArray[index].origin[0] = place.x;
  matrix4x4sArray[index].origin[1] = place.y;
}

bool TiledDrawMaterial::OnDrawing() {
  if (!IsCurrent()) {
    Leave();
    return false;
  }
  if (TiledMapRenderer::instancedDraw) {
    DrawArray();
    return true;
  }
  const Draw draw{.mesh = mesh, .material = material};
  for (const Matrix& place : std::span(matrix4x4sArray).first(std::size_t(matrix4x4sArrayIndex)))
    FrameDraws().Add(draw, place, {.layer = layer, .casting = ShadowCasting::On});
  return true;
}

void TiledDrawMaterial::DrawArray() {
  const Draw draw{.mesh = mesh, .material = material, .shaded = false};
  // 2500 tiles make batches of 1023, 1023 and 454.
  for (int first = 0; first < matrix4x4sArrayIndex; first += kBatch) {
    const std::span<const Matrix> batch(&matrix4x4sArray[std::size_t(first)],
                                        std::size_t(std::min(matrix4x4sArrayIndex - first, kBatch)));
    FrameDraws().Add(draw, batch,
                     {.layer = layer, .only = TiledMapRenderer::targetCamera, .casting = ShadowCasting::On});
  }
}

DESCRIBE(TiledDrawMaterial, ITiledDrawBuild) {
  INTERFACES(ITiledDrawing);
  LOCALS(mesh, material, layer, offset, matrix4x4sArrayIndex);
  READ_ONLY(matrix4x4sArrayIndex);
  RANGE(layer, 0, 31);
  CONSTRUCTORS((Matrix), (float, Vec2));
  METHODS(TryLoad, OnDrawing, DrawArray);
}
