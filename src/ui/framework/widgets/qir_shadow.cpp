/*
 * Adds offset copies of a graphic's mesh below it, one for a shadow and four for an outline. The
 * setters mark the vertices dirty, so that the copies are made again with the new values.
 */
#include "ui/framework/widgets/qir_shadow.h"

#include "base/methods.h"
#include "base/same_place.h"
#include "ui/framework/widgets/qir_graphic.h"

using namespace platform;

void QirShadow::SetEffectColor(Color value) {
  m_EffectColor = value;
  SetVerticesDirty();
}

void QirShadow::SetEffectDistance(Vec2 value) {
  const auto clamped = [](float way) { return std::clamp(way, -kMaxEffectDistance, kMaxEffectDistance); };
  // Clamped before the comparison: once the distance is 600, setting 700 changes nothing and marks
  // nothing dirty.
  value = {clamped(value.x), clamped(value.y)};
  if (IsSamePoint(value, m_EffectDistance)) return;
  m_EffectDistance = value;
  SetVerticesDirty();
}

void QirShadow::SetUseGraphicAlpha(bool value) {
  m_UseGraphicAlpha = value;
  SetVerticesDirty();
}

void QirShadow::AddCopies(UiMesh& mesh, std::initializer_list<Vec2> offsets) const {
  // An alpha of .5 is passed as byte 127 within the colour and as 127.5 by itself.
  AddCopiesBelow(mesh, offsets, QirMesh::Truncated(m_EffectColor), m_EffectColor.a * 255, m_UseGraphicAlpha);
}

void QirShadow::ModifyMesh(UiMesh& vh) { AddCopies(vh, {m_EffectDistance}); }

void QirOutline::ModifyMesh(UiMesh& vh) {
  const auto [x, y] = EffectDistance();
  // The default {1, -1} gives all four diagonals; flipping a sign only changes their order.
  AddCopies(vh, {{x, y}, {x, -y}, {-x, y}, {-x, -y}});
}

DESCRIBE(QirShadow, GraphicEffect) {
  FIELDS(m_EffectColor, m_EffectDistance, m_UseGraphicAlpha);
  PROPERTY(effectColor, EffectColor, SetEffectColor);
  PROPERTY(effectDistance, EffectDistance, SetEffectDistance);
  PROPERTY(useGraphicAlpha, UseGraphicAlpha, SetUseGraphicAlpha);
}
DESCRIBE(QirOutline, QirShadow) {}
