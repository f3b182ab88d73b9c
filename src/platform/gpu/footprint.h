// What graphics cost: for developers' tools.
#pragma once

#include <cstddef>
#include <optional>

namespace platform {

class Object;

// Bytes that a texture, mesh, font or particle system holds beside itself, in memory and on the device.
// Nullopt for any other object.
std::optional<std::size_t> GraphicsBytes(const Object& object);

int FramesDrawn();  // since the program started

}  // namespace platform
