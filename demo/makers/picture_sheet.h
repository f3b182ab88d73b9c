// For the makers that paint with a brush: several drawings in one picture, each of them a sprite.
#pragma once

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <stdexcept>
#include <string>

#include "brush.h"

class Sheet {
 public:
  Sheet(int width, int height) : picture_(width, height), width_(float(width)) {}

  // A brush for a new sprite, whose origin lies in its middle.
  Brush Add(const std::string& name, Vec2 size, float unit = 1, int border = 0) {
    const std::string frame =
        border
            ? fmt::format(R"(, "border": {{"left": {0}, "bottom": {0}, "right": {0}, "top": {0}}})", border)
            : "";
    const Vec2 corner = Place(name, size, frame);
    return {picture_, corner, corner + size, corner + size * .5f, unit};
  }

  // A brush for a new sprite that shows a part of a drawing, `low` to `high`. It will turn about the joint.
  Brush Cut(const std::string& name, Vec2 low, Vec2 high, Vec2 joint, float unit) {
    const Vec2 size = (high - low) * unit, pivot = (joint - low) * unit;
    const Vec2 corner =
        Place(name, size, fmt::format(R"(, "pivot": [{:.4g}, {:.4g}])", pivot.x / size.x, pivot.y / size.y));
    constexpr Vec2 kBeyond{1, 1};  // a cut edge shows what lies behind it, or it would be seen as a line
    return {picture_, corner - kBeyond, corner + size + kBeyond, corner - low * unit, unit};
  }

  void Save(const std::string& folder, const std::string& name) const {
    picture_.Save(fmt::format("{}/{}.png", folder, name), true);
    platform::ReplaceFile(fmt::format("{}/{}.picture.json", folder, name),
                          fmt::format("{{\"sprites\": [\n  {}\n]}}\n", fmt::join(sprites_, ",\n  ")));
  }

  // Also as "NAME_atlas", for a batched group.
  void SaveWithAtlas(const std::string& folder, const std::string& name) const {
    Save(folder, name);
    std::string text =
        fmt::format(R"({{"class": "QirUIImageAtlas", "texture": "Battle/Art/{}", "sprites": [)", name);
    for (const std::string& sprite : names_) text += fmt::format("\n  \"Battle/Art/{}:{}\",", name, sprite);
    text.pop_back();
    platform::ReplaceFile(fmt::format("{}/{}_atlas.data.json", folder, name), text + "\n]}\n");
  }

 private:
  Vec2 Place(const std::string& name, Vec2 size, const std::string& more) {  // its lower left corner
    constexpr float kGap = 2;
    if (next_.x + size.x > width_) next_ = {0, top_ + kGap};
    const Vec2 corner = next_;
    next_.x += size.x + kGap;
    top_ = std::max(top_, corner.y + size.y);
    if (top_ > picture_.Size().y) throw std::length_error("no room for " + name);
    names_.push_back(name);
    sprites_.push_back(
        fmt::format(R"({{"name": "{}", "part": {{"x": {}, "y": {}, "width": {}, "height": {}}}{}}})", name,
                    corner.x, corner.y, size.x, size.y, more));
    return corner;
  }

  Painting picture_;
  float width_, top_ = 0;
  Vec2 next_;
  std::vector<std::string> names_, sprites_;
};
