// Pictures of a part of the screen, for players to share.
#pragma once

#include "game/script/target.h"

namespace GameUtility {

// After this frame's picture, writes what "UICamera" shows in the target's rectangle as a PNG and calls back.
// Without a file it calls back at once; after a failure, which is logged, or when the target has gone, never.
void CaptureByUI(const Target& target, const platform::Text& outFile, platform::Delegate<void()> callBack);

}  // namespace GameUtility
