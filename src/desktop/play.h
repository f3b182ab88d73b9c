// The frame loop: the game in a window until the player leaves, or for so many frames, or for a picture.
#pragma once

#include "desktop/options.h"

// False when a run with `options.frames` could not start the game, or met an exception or a script's error.
bool Play(const Options& options);
