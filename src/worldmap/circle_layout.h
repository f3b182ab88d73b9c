// Its methods place the buttons of a menu, its object's active children, on an arc round the centre.
#pragma once

#include "application/ovo_switch.h"

class FuncMenuCircleLayout : public TolvekAmbrel::App::OvoSwitch {
 public:
  float mCircleRadius = 0;
  float startAngle = 0, totalAngle = 0;  // degrees, counter-clockwise from the right

  float CircleRadius() const { return mCircleRadius; }
  void SetCircleRadius(float value);  // also places the buttons

  // The first and last button stand at the arc's ends; a single one at its start, or with `needOneMiddle` in
  // its middle.
  void SetPosition(bool needOneMiddle);
};
