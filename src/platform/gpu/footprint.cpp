/*
 * Estimates the bytes behind graphics objects by adding what system memory holds to what the
 * device storage should take. The device part is worked out from sizes and formats, not asked of
 * the device. Which sum applies depends on the object's dynamic type.
 */
#include "platform/gpu/footprint.h"

#include "platform/gpu/driver.h"
#include "platform/gpu/font.h"
#include "platform/gpu/particles.h"

namespace platform {

std::size_t Driver::Bytes(const Texture& texture) {
  const std::size_t texels = std::size_t(texture.width_) * std::size_t(texture.height_);
  const Texture::Storage& storage = texture.storage_;
  const std::size_t color = texture.format_ == Format::Alpha8    ? 1
                            : texture.format_ == Format::Rgba16F ? 8
                                                                 : 4;
  const std::size_t samples = storage.samples ? std::size_t(texture.samples) : 0;
  const std::size_t depth = storage.depth ? 4 * std::max<std::size_t>(samples, 1) : 0;
  // With 4 samples, 4-byte color and depth: 4 * (1 + 4) + 16 = 36 bytes a texel.
  const std::size_t each = color * (1 + samples) + depth;
  // Smaller copies add 1/4 + 1/16 and so on, nearly a third.
  const std::size_t copies = texture.mipmaps ? texels * color / 3 : 0;
  return texture.pixels_.capacity() + (storage.picture ? texels * each + copies : 0);
}

std::size_t Driver::Bytes(const Mesh& mesh) {
  std::size_t drawn = mesh.used_;
  for (const Mesh::Stream& stream : mesh.streams_) drawn += stream.bytes.size();
  for (const auto& triangles : mesh.triangles_) drawn += std::span(triangles).size_bytes();
  const std::size_t spare = mesh.vertices_.size() - mesh.used_ + std::span(mesh.weights).size_bytes();
  // Once the mesh has device storage, drawn data counts twice, spare data still once.
  return spare + drawn * (mesh.storage_.array ? 2 : 1);
}

std::optional<std::size_t> GraphicsBytes(const Object& object) {
  if (const auto* texture = dynamic_cast<const Texture*>(&object)) return Driver::Bytes(*texture);
  if (const auto* mesh = dynamic_cast<const Mesh*>(&object)) return Driver::Bytes(*mesh);
  if (const auto* font = dynamic_cast<const Font*>(&object)) return font->Bytes();
  if (const auto* particles = dynamic_cast<const ParticleSystem*>(&object)) return particles->Bytes();
  return std::nullopt;
}

}  // namespace platform
