/*
 * Lists the columns of a DisplayConfig row, each with a short text on its meaning; a new field
 * needs its own entry here.
 */
#include "presentation/display_config.h"

namespace TolvekAmbrel {

DESCRIBE(DisplayConfig, TolvekCore::Config) {
  COLUMNS((DesginStageSize, "width and height for which the stage is designed"),
          (ScaleMode, "how the stage fits the screen"),
          (BackgroundSize, "width and height of the background"),
          (BGScaleMode, "how the background fits the screen"), (BGAlignType, "where the background lies"),
          (isHideBackground, "no background is shown"));
}

}  // namespace TolvekAmbrel
