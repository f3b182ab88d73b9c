// Groups that place their children in a row, in a column or in a grid.
#pragma once

#include "platform/canvas/layout.h"

namespace platform {

// What rows and columns share: children follow each other along one axis, and stand side by side across it.
class LinearLayoutGroup : public LayoutGroup {
 public:
  float spacing = 0;
  bool childControlWidth = false, childControlHeight = false;  // the group decides their size
  bool childForceExpandWidth = true, childForceExpandHeight = true;  // they share the room that is left over
  bool childScaleWidth = false, childScaleHeight = false;  // sizes include the children's scale
  bool reverseArrangement = false;

  void CalculateLayoutInputHorizontal() override;
  void CalculateLayoutInputVertical() override { Calculate(1); }
  void SetLayoutHorizontal() override { Place(0); }
  void SetLayoutVertical() override { Place(1); }

 protected:
  virtual int Along() const = 0;  // 0: a row, 1: a column
  bool Controls(int axis) const { return axis ? childControlHeight : childControlWidth; }
  virtual float ScaleOf(const SceneObject& child, int axis) const;
  LayoutSize ScaledSizeOf(const SceneObject& child, int axis, float scale) const;
  virtual LayoutSize SizeOf(const SceneObject& child, int axis) const;  // scale included
  virtual bool Reversed() const { return reverseArrangement; }
  // Used for placing only: GetLayoutSize counts `spacing`.
  virtual float SpacingAfter(const SceneObject& /*child*/) const { return spacing; }
  // How far a child that keeps its size is moved within its cell.
  virtual float ShiftInCell(const SceneObject& /*child*/) const { return 0; }

 private:
  void Calculate(int axis);
  void Place(int axis);
  void PlaceAcross(int axis);
  void PlaceAlong(int axis);
};

class HorizontalLayoutGroup : public LinearLayoutGroup {
 protected:
  int Along() const override { return 0; }
};
class VerticalLayoutGroup : public LinearLayoutGroup {
 protected:
  int Along() const override { return 1; }
};

enum class GridCorner : int { UpperLeft, UpperRight, LowerLeft, LowerRight };
enum class GridAxis : int { Horizontal, Vertical };
enum class GridConstraint : int { Flexible, FixedColumnCount, FixedRowCount };

class GridLayoutGroup : public LayoutGroup {  // all cells have one size
 public:
  Vec2 cellSize{100, 100}, spacing;
  GridCorner startCorner = GridCorner::UpperLeft;
  GridAxis startAxis = GridAxis::Horizontal;  // Horizontal: fills row by row
  GridConstraint constraint = GridConstraint::Flexible;
  int constraintCount = 2;

  void CalculateLayoutInputHorizontal() override;
  void CalculateLayoutInputVertical() override;
  void SetLayoutHorizontal() override;
  void SetLayoutVertical() override;

 private:
  int CellsThatFit(int axis) const;
};

}  // namespace platform
