/*
 * Hands out copies of the atlas's sprites, found by name or all together. HandOut notes each copy
 * in copies_, so that OnRelease can destroy those still there along with the atlas.
 */
#include "platform/gpu/sprite_atlas.h"

#include "base/methods.h"
#include "platform/assets/kinds.h"

namespace platform {

Shared<Sprite> SpriteAtlas::GetSprite(std::string_view spriteName) {
  // Null entries are skipped, and of several sprites with one name the first wins.
  for (const Shared<Sprite>& sprite : sprites)
    if (sprite && sprite->name == spriteName) return HandOut(*sprite);
  return nullptr;
}

std::vector<Shared<Sprite>> SpriteAtlas::GetSprites() {
  std::vector<Shared<Sprite>> copies;
  for (const Shared<Sprite>& sprite : sprites)
    if (sprite) copies.push_back(HandOut(*sprite));
  return copies;
}

Shared<Sprite> SpriteAtlas::HandOut(const Sprite& sprite) {
  // Copies that nobody holds any more make room before the list grows.
  if (copies_.size() == copies_.capacity()) std::erase(copies_, nullptr);
  const auto copy = AssetAs<Sprite>(CopyAsset(sprite).Get());
  copies_.push_back(copy);
  return copy;
}

void SpriteAtlas::OnRelease() {
  // The list is emptied before the first Destroy, so nothing that this sets off finds old entries
  // in it.
  for (const Ref<Sprite> copy : std::exchange(copies_, {}))
    if (copy) copy->Destroy();
}

DESCRIBE(SpriteAtlas, SharedObject) {
  FIELDS(sprites);
  LOCALS(name);
  HIDDEN(copies_);
  METHODS(GetSprite, GetSprites);
}

}  // namespace platform
