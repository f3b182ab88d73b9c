// How the UI's stage and its background fit the screen: a row for the UI manager, which reads the three texts
// as names in its enumerations.
#pragma once

#include "config/row.h"

namespace TolvekAmbrel {

struct DisplayConfig : TolvekCore::Config {
  platform::Array<int> DesginStageSize;  // width, height
  platform::Text ScaleMode;
  platform::Array<int> BackgroundSize;  // width, height
  platform::Text BGScaleMode;
  platform::Text BGAlignType;
  bool isHideBackground = false;
};

}  // namespace TolvekAmbrel
