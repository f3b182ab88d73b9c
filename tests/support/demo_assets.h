// The demo's assets as they lie in demo/assets, without bundles or a loader.
#pragma once

#include <string>

#include "platform/assets/object_archive.h"
#include "platform/gpu/sprite.h"
#include "platform/scene/templates.h"

inline platform::ObjectArchive& DemoAssets() {
  static const auto assets = [] {
    const auto archive = platform::ObjectArchive::OfPackagedFolder("assets");
    for (const std::string& path : archive->Paths()) {  // `keep` lets the next test's window upload them
      if (!path.starts_with("Pictures/")) continue;
      if (const auto texture = archive->Load(path).As<platform::Texture>()) texture->keep = true;
    }
    return archive;
  }();
  return *assets;
}

template <class T>
platform::AssetOf<T> DemoAsset(std::string_view path) {
  return platform::AssetAs<T>(DemoAssets().Need(path)[0]);
}

// "ui/gold": the sprite "gold" of Pictures/ui.
inline platform::Shared<platform::Sprite> DemoSprite(std::string_view name) {
  const std::size_t slash = name.find('/');
  for (const auto object : DemoAssets().Need("Pictures/" + std::string(name.substr(0, slash)))) {
    const auto sprite = platform::AssetAs<platform::Sprite>(object);
    if (sprite && sprite->name == name.substr(slash + 1)) return sprite;
  }
  throw std::invalid_argument("the demo has no sprite " + std::string(name));
}

// Lets templates that a test writes name sprites in the same way.
inline void ProvideDemoSprites() {
  platform::ProvideAssets(platform::TypeOf<platform::Sprite>(), DemoSprite);
}
