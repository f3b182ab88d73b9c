#include "platform/canvas/layout_groups.h"

#include <cmath>

#include "base/methods.h"

namespace platform {

// ---- rows and columns ----

float LinearLayoutGroup::ScaleOf(const SceneObject& child, int axis) const {
  if (!(axis ? childScaleHeight : childScaleWidth)) return 1;
  return axis ? child.LocalScale().y : child.LocalScale().x;
}

LayoutSize LinearLayoutGroup::SizeOf(const SceneObject& child, int axis) const {
  return ScaledSizeOf(child, axis, ScaleOf(child, axis));
}

LayoutSize LinearLayoutGroup::ScaledSizeOf(const SceneObject& child, int axis, float scale) const {
  LayoutSize size;
  if (Controls(axis)) {
    size = LayoutSizeOf(child, axis);
  } else {
    const float own = At(child.GetRect()->sizeDelta, axis);
    size = {own, own, 0};
  }
  size = {size.min * scale, size.preferred * scale, size.flexible * scale};
  if (axis ? childForceExpandHeight : childForceExpandWidth) size.flexible = std::max(size.flexible, 1.f);
  return size;
}

void LinearLayoutGroup::CalculateLayoutInputHorizontal() {
  LayoutGroup::CalculateLayoutInputHorizontal();
  Calculate(0);
}

void LinearLayoutGroup::Calculate(int axis) {
  const float padding = Padding(axis);
  LayoutSize total{padding, padding, 0};
  for (const Ref<SceneObject>& child : Children()) {
    const LayoutSize size = SizeOf(*child, axis);
    if (axis == Along()) {
      total = {total.min + size.min + spacing, total.preferred + size.preferred + spacing,
               total.flexible + size.flexible};
    } else {
      total = {std::max(total.min, size.min + padding), std::max(total.preferred, size.preferred + padding),
               std::max(total.flexible, size.flexible)};
    }
  }
  if (axis == Along() && !Children().empty()) {
    total.min -= spacing;
    total.preferred -= spacing;
  }
  total.preferred = std::max(total.min, total.preferred);
  SetTotal(axis, total);
}

void LinearLayoutGroup::Place(int axis) { axis == Along() ? PlaceAlong(axis) : PlaceAcross(axis); }

void LinearLayoutGroup::PlaceAcross(int axis) {
  const float room = At(object->Size(), axis), inner = room - Padding(axis);
  for (const Ref<SceneObject>& child : Children()) {
    const LayoutSize size = SizeOf(*child, axis);
    const float scale = ScaleOf(*child, axis);
    const float given = std::max(size.min, std::min(inner, size.flexible > 0 ? room : size.preferred));
    const float offset = StartOffset(axis, given);
    if (Controls(axis)) {
      SetChildAlongAxis(*child, axis, offset, scale == 0 ? 0 : given / scale);
    } else {
      const float own = At(child->GetRect()->sizeDelta, axis);
      SetChildAlongAxis(*child, axis, offset + (given - own) * Alignment(axis));
    }
  }
}

void LinearLayoutGroup::PlaceAlong(int axis) {
  const LayoutSize total = GetLayoutSize(axis);
  const float room = At(object->Size(), axis);
  const float spare = room - total.preferred;
  float at = axis ? padding.top : padding.left;
  if (spare > 0 && total.flexible == 0) at = StartOffset(axis, total.preferred - Padding(axis));
  const float share = spare > 0 && total.flexible > 0 ? spare / total.flexible : 0;
  // Between the least and the preferred size, all children shrink alike.
  const float range = total.preferred - total.min;
  const float part = range > 0 ? std::clamp((room - total.min) / range, 0.f, 1.f) : 0;

  const auto& children = Children();
  for (std::size_t i = 0; i < children.size(); ++i) {
    SceneObject& child = *children[Reversed() ? children.size() - 1 - i : i];
    const LayoutSize size = SizeOf(child, axis);
    const float scale = ScaleOf(child, axis);
    const float cell = std::lerp(size.min, size.preferred, part) + size.flexible * share;
    if (Controls(axis)) {
      SetChildAlongAxis(child, axis, at, scale == 0 ? 0 : cell / scale);
    } else {
      const float own = At(child.GetRect()->sizeDelta, axis);
      SetChildAlongAxis(child, axis, at + (cell - own) * Alignment(axis) + ShiftInCell(child));
    }
    at += cell + SpacingAfter(child);
  }
}

// ---- grids ----

constexpr int kMostCells = 1 << 20;  // in a line

int GridLayoutGroup::CellsThatFit(int axis) const {
  const float step = At(cellSize, axis) + At(spacing, axis);
  const float room = At(object->Size(), axis) - Padding(axis) + At(spacing, axis);
  return step > 0 ? int(std::min(std::max(1.f, room / step + .001f), float(kMostCells))) : kMostCells;
}

void GridLayoutGroup::CalculateLayoutInputHorizontal() {
  LayoutGroup::CalculateLayoutInputHorizontal();
  const int count = int(Children().size()), fixed = std::max(1, constraintCount);
  int least = 1, wanted = int(std::ceil(std::sqrt(float(count))));
  if (constraint == GridConstraint::FixedColumnCount) least = wanted = fixed;
  if (constraint == GridConstraint::FixedRowCount) least = wanted = (count + fixed - 1) / fixed;
  const auto width = [&](int columns) {
    return Padding(0) + (cellSize.x + spacing.x) * float(columns) - spacing.x;
  };
  SetTotal(0, {width(least), width(wanted), -1});
}

void GridLayoutGroup::CalculateLayoutInputVertical() {
  const int count = int(Children().size()), fixed = std::max(1, constraintCount);
  int rows = fixed;
  if (constraint != GridConstraint::FixedRowCount) {
    const int columns = constraint == GridConstraint::FixedColumnCount ? fixed : CellsThatFit(0);
    rows = (count + columns - 1) / columns;
  }
  const float height = Padding(1) + (cellSize.y + spacing.y) * float(rows) - spacing.y;
  SetTotal(1, {height, height, -1});
}

void GridLayoutGroup::SetLayoutHorizontal() {  // places need both axes: SetLayoutVertical sets them
  for (const Ref<SceneObject>& child : Children()) {
    SetChildAlongAxis(*child, 0, 0, cellSize.x);
    SetChildAlongAxis(*child, 1, 0, cellSize.y);
  }
}

void GridLayoutGroup::SetLayoutVertical() {
  const int count = int(Children().size()), fixed = std::max(1, constraintCount);
  if (!count) return;
  int columns = CellsThatFit(0), rows = CellsThatFit(1);
  if (constraint == GridConstraint::FixedColumnCount) {
    columns = fixed;
    rows = (count + columns - 1) / columns;
  } else if (constraint == GridConstraint::FixedRowCount) {
    rows = fixed;
    columns = (count + rows - 1) / rows;
  }
  const bool byRow = startAxis == GridAxis::Horizontal;
  const int line = byRow ? columns : rows;  // cells in a full line
  const int usedColumns = byRow ? std::min(columns, count) : std::min(columns, (count + line - 1) / line);
  const int usedRows = byRow ? std::min(rows, (count + line - 1) / line) : std::min(rows, count);
  const Vec2 step = cellSize + spacing;
  const Vec2 start{StartOffset(0, float(usedColumns) * step.x - spacing.x),
                   StartOffset(1, float(usedRows) * step.y - spacing.y)};
  for (int i = 0; i < count; ++i) {
    int column = byRow ? i % line : i / line, row = byRow ? i / line : i % line;
    if (int(startCorner) % 2 == 1) column = usedColumns - 1 - column;
    if (int(startCorner) / 2 == 1) row = usedRows - 1 - row;
    SceneObject& child = *Children()[std::size_t(i)];
    SetChildAlongAxis(child, 0, start.x + step.x * float(column), cellSize.x);
    SetChildAlongAxis(child, 1, start.y + step.y * float(row), cellSize.y);
  }
}

DESCRIBE_ENUM(GridCorner, UpperLeft, UpperRight, LowerLeft, LowerRight)
DESCRIBE_ENUM(GridAxis, Horizontal, Vertical)
DESCRIBE_ENUM(GridConstraint, Flexible, FixedColumnCount, FixedRowCount)
DESCRIBE(LinearLayoutGroup, LayoutGroup) {
  FIELDS(spacing, childControlWidth, childControlHeight, childForceExpandWidth, childForceExpandHeight,
         childScaleWidth, childScaleHeight, reverseArrangement);
}
DESCRIBE(HorizontalLayoutGroup, LinearLayoutGroup) {}
DESCRIBE(VerticalLayoutGroup, LinearLayoutGroup) {}
DESCRIBE(GridLayoutGroup, LayoutGroup) {
  FIELDS(cellSize, spacing, startCorner, startAxis, constraint, constraintCount);
  RANGE(constraintCount, -kMostCells, kMostCells);
}

}  // namespace platform
