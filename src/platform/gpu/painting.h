// How cameras make one picture: in their order they draw over each other, and after each its image effects
// work on what stands there. Where cameras allow several samples or half floats, they draw beside the target.
#pragma once

#include "platform/gpu/camera.h"

namespace platform {

// Lets the running cameras draw, by depth. Output: what stands for the screen; none: the window.
void RenderCameras(const DrawList& draws, const Shared<Texture>& output = {});
void RenderCamera(Camera& camera, const DrawList& draws);  // one alone, over what its target holds

}  // namespace platform
