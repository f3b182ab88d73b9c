// Pictures that come with the game: sheets of sprites in pictures/, each a PNG with a list beside it.
// "world/castle" is the sprite "castle" of the sheet "world".
#pragma once

#include <string_view>

#include "platform/gpu/sprite.h"

namespace platform {

class SceneObject;

Shared<Texture> FindPackagedTexture(std::string_view sheet);  // throws when there is none
Shared<Sprite> FindPackagedSprite(std::string_view name);

// The template of templates/NAME.json.
Ref<SceneObject> LoadPackagedTemplate(std::string_view name);

// Templates then name sprites and textures as above, materials by their shader and fonts as "default".
void ProvidePackagedPictures();

}  // namespace platform
