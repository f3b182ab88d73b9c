// Places the buttons of a menu, its active children, on an arc round its centre when it is asked to.
#pragma once

#include "application/ovo_switch.h"

class FuncMenuCircleLayout : public TolvekAmbrel::App::OvoSwitch {
 public:
  float mCircleRadius = 0;
  float startAngle = 0, totalAngle = 0;  // degrees, counter-clockwise from the right

  float CircleRadius() const { return mCircleRadius; }
  void SetCircleRadius(float value);  // and places them

  // The first and the last stand at the arc's ends; a single one at its start, or in its middle.
  void SetPosition(bool needOneMiddle);
};
