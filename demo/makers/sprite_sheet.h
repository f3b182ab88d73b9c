// For the makers of the map: a picture filled with sprites row by row, saved with its sprite table; noise;
// and the template through which a mesh drawer shows its quads.
#pragma once

#include <fmt/core.h>

#include <filesystem>
#include <random>

#include "base/json.h"
#include "painting.h"
#include "worldmap/renderer/sprite_table.h"

inline const std::string kTerrainFolder = "Map/Terrain/";

inline float Smooth(float from, float to, float at) {  // 0 before `from`, 1 after `to`
  const float t = std::clamp((at - from) / (to - from), 0.f, 1.f);
  return t * t * (3 - 2 * t);
}

class Chance {  // the same numbers with every library
 public:
  explicit Chance(unsigned seed) : bits_(seed) {}
  float operator()(float least, float most) {
    return std::lerp(least, most, float(bits_() >> 8) / (1 << 24));
  }

 private:
  std::mt19937 bits_;
};

// From -1 to 1, with hills one unit apart; it repeats after `period`.
inline float Noise(Vec2 at, unsigned seed, int period = 256) {
  const auto slope = [&](float x, float y) {
    const auto wrapped = [&](float cell) { return unsigned((int(cell) % period + period) % period); };
    unsigned bits = wrapped(x) * 0x9E3779B1u ^ wrapped(y) * 0x85EBCA77u ^ seed * 0xC2B2AE3Du;
    for (int i = 0; i < 2; ++i) bits = (bits ^ bits >> 15) * 0x2C1B3C6Du;
    const float angle = float(bits >> 16) * 6.2831853f / 65536;
    return std::cos(angle) * (at.x - x) + std::sin(angle) * (at.y - y);
  };
  const float x = std::floor(at.x), y = std::floor(at.y), across = Smooth(x, x + 1, at.x);
  return 1.5f * std::lerp(std::lerp(slope(x, y), slope(x + 1, y), across),
                          std::lerp(slope(x, y + 1), slope(x + 1, y + 1), across), Smooth(y, y + 1, at.y));
}

inline void WriteAsset(const std::filesystem::path& assets, const std::string& name,
                       const std::string& text) {
  platform::ReplaceFile(assets / (kTerrainFolder + name), text + "\n");
}

// NAME is the template, NAME_look its material. `look` is its JSON without the braces.
inline void WriteMeshTemplate(const std::filesystem::path& assets, const std::string& name, int order,
                              const std::string& look) {
  WriteAsset(assets, name + "_look.material.json", "{" + look + "}");
  WriteAsset(assets, name + ".template.json",
             fmt::format(R"({{"name": "{0}", "components": [{{"class": "MeshFilter"}},
  {{"class": "MeshRenderer", "materials": ["{1}{0}_look"], "sortingOrder": {2}}}]}})",
                         name, kTerrainFolder, order));
}

class SpriteSheet {
 public:
  static constexpr int kGutter = 2;

  SpriteSheet(int width, int height, float pixelsPerUnit = 100)
      : image_{width, height, std::vector<platform::Color32>(std::size_t(width * height))},
        pixelsPerUnit_(pixelsPerUnit) {}

  // `ink` is asked for pixels from the sprite's lower left, and for those of the gutter round it.
  void Add(const std::string& name, int width, int height, Vec2 pivot, const Ink& ink) {
    if (x_ + width + 2 * kGutter > image_.width) x_ = 0, y_ = top_;
    top_ = std::max(top_, y_ + height + 2 * kGutter);
    if (top_ > image_.height) throw std::length_error("no room for " + name);
    for (int y = 0; y < height + 2 * kGutter; ++y) {
      for (int x = 0; x < width + 2 * kGutter; ++x) {
        const Color color = ink({float(x - kGutter) + .5f, float(y - kGutter) + .5f});
        image_.pixels[std::size_t((y_ + y) * image_.width + x_ + x)] = platform::ToColor32(color);
      }
    }
    const auto& sprite = sprites_.emplace_back(platform::Make<platform::Sprite>());
    sprite->name = name;
    sprite->pixelsPerUnit = pixelsPerUnit_;
    sprite->part = {float(x_ + kGutter), float(y_ + kGutter), float(width), float(height)};
    sprite->pivot = {pivot.x / float(width), pivot.y / float(height)};
    x_ += width + 2 * kGutter;
  }

  // NAME is the picture, NAME_table the table. With `sprites` the picture also gives them one by one.
  void Save(const std::filesystem::path& assets, const std::string& name, bool sprites = false) const {
    const auto texture = platform::Make<platform::Texture>(image_.width, image_.height);
    for (const auto& sprite : sprites_) sprite->texture = texture;
    TextureSpritesSetting table;
    table.UpdateSpriteInfo(sprites_);
    std::string infos, parts;
    for (const auto& info : table.spriteInfos)
      infos += (infos.empty() ? "\n  " : ",\n  ") + platform::ToJson(info);
    for (const auto& sprite : sprites_) {
      parts += fmt::format(R"({}  {{"name": "{}", "part": {}, "pivot": {}}})", parts.empty() ? "\n" : ",\n",
                           sprite->name, platform::ToJson(sprite->part), platform::ToJson(sprite->pivot));
    }
    platform::ReplaceFile(assets / (kTerrainFolder + name + ".png"), platform::EncodePng(image_, true));
    WriteAsset(assets, name + "_table.data.json",
               R"({"class": "TextureSpritesSetting", "spriteInfos": [)" + infos + "]}");
    if (sprites) WriteAsset(assets, name + ".picture.json", R"({"sprites": [)" + parts + "]}");
  }

 private:
  platform::Bitmap image_;
  float pixelsPerUnit_;
  std::vector<platform::Shared<platform::Sprite>> sprites_;
  int x_ = 0, y_ = 0, top_ = 0;
};
