#include "worldmap/renderer/sprite_table.h"

#include <algorithm>

#include "base/log.h"
#include "base/methods.h"

using namespace platform;

// Each piece asks once, so an index by name would cost more than it saves.
int TextureSpritesSetting::TryIndexOfSpriteInfo(std::string_view spriteName) const {
  const auto found = std::ranges::find(spriteInfos, spriteName, &SpriteInfo::name);
  return found == spriteInfos.end() ? -1 : int(found - spriteInfos.begin());
}

int TextureSpritesSetting::IndexOfSpriteInfo(std::string_view spriteName) const {
  const int index = TryIndexOfSpriteInfo(spriteName);
  if (index < 0) LogError(name + "中未发现SpritesName: " + std::string(spriteName) + "\n");
  return index;
}

void TextureSpritesSetting::UpdateSpriteInfo(const std::vector<Shared<Sprite>>& sprites) {
  std::vector<SpriteInfo> infos;
  for (const Shared<Sprite>& sprite : sprites) {
    const Vec2 size = sprite->Size();
    const Area uv = sprite->InnerUv();
    infos.push_back({sprite->name,
                     size.x,
                     size.y,
                     {uv.x, uv.y, uv.MaxX(), uv.MaxY()},
                     size * sprite->pivot,
                     sprite->pixelsPerUnit});
  }
  spriteInfos = std::move(infos);
}

DESCRIBE(TextureSpritesSetting::SpriteInfo) { FIELDS(name, width, height, uv, pivot, pixelsPerUnit); }
DESCRIBE(TextureSpritesSetting, DataAsset) {
  FIELDS(spriteInfos);
  CONSTRUCTORS(());
  METHODS(TryIndexOfSpriteInfo, IndexOfSpriteInfo, UpdateSpriteInfo);
}
