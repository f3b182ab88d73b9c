/*
 * Holds the pixels of a texture in memory and notes which rows still have to go to the device.
 * Write copies a rectangle into that memory, while Driver::Fill hands over a whole picture at
 * once. Both leave the sending to code that reads the changed rows later, so several writes can
 * share one upload.
 */
#include "platform/gpu/texture.h"

#include <cstring>
#include <stdexcept>

#include "base/methods.h"
#include "platform/gpu/driver.h"

namespace platform {

Texture::Texture(int width, int height, Format format, bool depth)
    : width_(width), height_(height), format_(format), depth_(depth) {
  if (width < 1 || height < 1 || width > 16384 || height > 16384)
    throw std::invalid_argument("texture of " + std::to_string(width) + " x " + std::to_string(height));
}
Texture::~Texture() { Driver::Free(*this); }
void Texture::OnRelease() { Driver::Free(*this); }

void Texture::Write(int x, int y, int width, int height, const void* pixels) {
  // Relies on the order of Format: whatever comes after Alpha8 can only be drawn into.
  if (format_ > Format::Alpha8) throw std::logic_error("texture " + name + " is only a target");
  if (x < 0 || y < 0 || width < 0 || height < 0 || x + width > width_ || y + height > height_)
    throw std::out_of_range("texture " + name + ": written outside");
  // Without the old pixels, the resize below would surround the new part with zeros.
  if (pixels_.empty() && storage_.picture)
    throw std::logic_error("texture " + name + " changes after it was drawn: set keep");
  const std::size_t texel = format_ == Format::Alpha8 ? 1 : 4;
  const std::size_t row = std::size_t(width_) * texel, part = std::size_t(width) * texel;
  pixels_.resize(std::size_t(height_) * row);
  for (int i = 0; i < height; ++i) {
    // Writing 2 x 2 texels at (1, 1) into an Rgba8 texture 4 wide: row is 16 and part 8, so the
    // copies land at bytes 20 and 36.
    std::memcpy(&pixels_[std::size_t(y + i) * row + std::size_t(x) * texel],
                static_cast<const char*>(pixels) + std::size_t(i) * part, part);
  }
  // One range covers all writes: rows 2 to 3 and then row 6 give 2 up to 7, with the untouched
  // rows between.
  changedFrom_ = changedFrom_ < changedTo_ ? std::min(changedFrom_, y) : y;
  changedTo_ = std::max(changedTo_, y + height);
}

void Driver::Fill(Texture& fresh, std::vector<std::uint8_t> pixels) {
  const std::size_t texel = fresh.format_ == Format::Alpha8 ? 1 : 4;
  if (pixels.size() != std::size_t(fresh.width_) * std::size_t(fresh.height_) * texel)
    throw std::invalid_argument("texture " + fresh.name + ": filled with pixels of another size");
  // The vector is taken over, not copied. changedFrom_ is left alone, so the texture must be one
  // that was not written before.
  fresh.pixels_ = std::move(pixels);
  fresh.changedTo_ = fresh.height_;
}

Shared<Texture> Temporary(int width, int height, bool depth, Format format, int samples) {
  // Depth and format are in the opposite order in the constructor.
  auto texture = Make<Texture>(width, height, format, depth);
  texture->samples = samples;
  texture->temporary_ = true;
  texture->name = "temporary";
  return texture;
}

Shared<Texture> WhiteTexture() {
  static const Shared<Texture> white = [] {
    auto texture = Make<Texture>(1, 1);
    texture->name = "white";
    texture->keep = true;  // for the next window, too
    texture->Write(0, 0, 1, 1, "\xff\xff\xff\xff");
    return texture;
  }();
  return white;
}

DESCRIBE(Texture, SharedObject) {
  LOCALS(name, smooth, repeat);
  METHODS(Width, Height);
}

}  // namespace platform
