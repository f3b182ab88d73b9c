// The frame loop: the game in a window until the player leaves, or for so many frames, or for a picture.
#pragma once

#include "desktop/options.h"

// False when the game cannot start, or when a run with `options.frames` met an exception or a script's error.
bool Play(const Options& options);
