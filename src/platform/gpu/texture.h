// Pictures on the graphics device, and targets to draw into. Main thread only. A texture needs no device
// until it is first drawn. Rows go from the bottom up, everywhere: nothing is ever flipped.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "base/color.h"
#include "base/object.h"
#include "base/vector.h"

namespace platform {

enum class Format : std::uint8_t {
  Rgba8,
  Alpha8,  // reads as white with that alpha, so text and pictures share their shaders
  // Only as targets:
  Rgba16F,  // colours may be brighter than 1; a device that refuses it takes Rgba8
  Depth  // no colours: read with a comparison, for shadows
};

class Texture : public SharedObject {
 public:
  // `depth`: as a target it has a 24-bit depth and an 8-bit stencil buffer.
  Texture(int width, int height, Format format = Format::Rgba8, bool depth = false);
  ~Texture() override;

  int Width() const { return width_; }
  int Height() const { return height_; }
  Vec2 Size() const { return {float(width_), float(height_)}; }
  // The format for a target that can hold its colours.
  Format Colors() const { return format_ == Format::Rgba16F ? format_ : Format::Rgba8; }

  // The part changes before the next draw. Only a texture with `keep` can change again once it was drawn.
  void Write(int x, int y, int width, int height, const void* pixels);
  std::span<const std::uint8_t> Pixels() const { return pixels_; }  // as written; empty without `keep`
  std::vector<Color32> Read() const;  // from the device, which it waits for; what is above 1 reads as 1

  std::string name;
  bool smooth = true, repeat = false;
  bool mirror = false;  // every second repetition is mirrored; without `repeat` there is one mirrored copy
  bool mipmaps = false;  // smaller copies, for when it is seen from afar; set before it is first drawn
  int anisotropy = 1;  // up to how many samples are taken where it is seen at a slant
  // Of each pixel, when drawn into: more make smooth edges, and reading gives their mean. Set before it is
  // first drawn; a device takes as many as it can.
  int samples = 1;
  bool keep = false;  // the pixels stay in memory too

 private:
  friend struct Driver;
  friend struct Pool;
  friend Shared<Texture> Temporary(int, int, bool, Format, int);
  void OnRelease() override;

  const int width_, height_;
  const Format format_;
  const bool depth_;
  bool temporary_ = false;
  int changedFrom_ = 0, changedTo_ = 0;  // rows to send
  std::vector<std::uint8_t> pixels_;
  struct Storage {  // on the device; frame and depth only of targets
    unsigned device = 0, picture = 0, frame = 0, depth = 0;
    unsigned samples = 0, resolved = 0;  // with several samples: their buffer, and the frame for their mean
    int sampling = -1;  // how it is sampled, as last set
    bool changed = false;  // the mean and the smaller copies are of an older picture
  } storage_;
};

// A target whose memory goes back to a pool when its last holder lets go: at the frame's end, or at once with
// Destroy(). Its first content is undefined.
Shared<Texture> Temporary(int width, int height, bool depth = false, Format format = Format::Rgba8,
                          int samples = 1);

Shared<Texture> WhiteTexture();  // one texel

}  // namespace platform
