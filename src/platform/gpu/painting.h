// How cameras make one picture: they draw over each other by depth, and after each its image effects rework
// what is there. Cameras that allow several samples or half floats draw into another texture first.
#pragma once

#include "platform/gpu/camera.h"

namespace platform {

// Draws all running cameras, lowest depth first. `output` stands for the screen; null: the window.
void RenderCameras(const DrawList& draws, const Shared<Texture>& output = {});
void RenderCamera(Camera& camera, const DrawList& draws);  // one alone, over what its target holds

}  // namespace platform
