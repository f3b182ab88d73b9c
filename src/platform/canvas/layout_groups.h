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
  bool childScaleWidth = false, childScaleHeight = false;  // their scale counts
  bool reverseArrangement = false;

  void CalculateLayoutInputHorizontal() override;
  void CalculateLayoutInputVertical() override { Calculate(1); }
  void SetLayoutHorizontal() override { Place(0); }
  void SetLayoutVertical() override { Place(1); }

 protected:
  virtual int Along() const = 0;  // the axis along which children follow each other
  bool Controls(int axis) const { return axis ? childControlHeight : childControlWidth; }
  virtual float ScaleOf(const SceneObject& child, int axis) const;
  LayoutSize ScaledSizeOf(const SceneObject& child, int axis, float scale) const;
  virtual LayoutSize SizeOf(const SceneObject& child, int axis) const;  // scale included
  virtual bool Reversed() const { return reverseArrangement; }
  virtual float SpacingAfter(const SceneObject& /*child*/) const { return spacing; }  // in placing only
  virtual float ShiftInCell(const SceneObject& /*child*/) const { return 0; }  // of one that keeps its size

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
  GridAxis startAxis = GridAxis::Horizontal;  // a line is full before the next begins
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
