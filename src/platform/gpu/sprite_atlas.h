// A set of sprites in one asset. It hands out only copies, named "NAME(Clone)", which are destroyed with it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/type.h"
#include "platform/gpu/sprite.h"

namespace platform {

class SpriteAtlas : public SharedObject {
 public:
  std::string name;
  std::vector<Shared<Sprite>> sprites;

  Shared<Sprite> GetSprite(std::string_view spriteName);  // null when there is none of this name
  std::vector<Shared<Sprite>> GetSprites();

 private:
  friend void Describe(Describer<SpriteAtlas>);
  void OnRelease() override;
  Shared<Sprite> HandOut(const Sprite& sprite);

  std::vector<Ref<Sprite>> copies_;
};

}  // namespace platform
