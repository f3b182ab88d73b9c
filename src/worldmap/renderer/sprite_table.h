// The geometry of an atlas's sprites without its texture: all that the pieces of a mesh need.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/assets/data_assets.h"
#include "platform/gpu/sprite.h"

class TextureSpritesSetting : public platform::DataAsset {
 public:
  struct SpriteInfo {
    std::string name;
    float width = 0, height = 0;  // in pixels
    platform::Vec4 uv;  // left, bottom, right, top
    platform::Vec2 pivot;  // in pixels from the lower left
    float pixelsPerUnit = 100;
  };
  std::vector<SpriteInfo> spriteInfos;

  int TryIndexOfSpriteInfo(std::string_view spriteName) const;  // -1: there is none
  int IndexOfSpriteInfo(std::string_view spriteName) const;  // logs an error if there is none
  void UpdateSpriteInfo(const std::vector<platform::Shared<platform::Sprite>>& sprites);
};
