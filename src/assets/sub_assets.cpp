#include "assets/sub_assets.h"

#include <algorithm>

#include "platform/gpu/sprite_atlas.h"

namespace Engine::Ambrel {

bool SubAssetTable::Add(Asset asset) { return Enter(platform::NameOfAsset(asset), asset, false); }
void SubAssetTable::Set(Asset asset) { Enter(platform::NameOfAsset(asset), asset, true); }

bool SubAssetTable::AddAtlasSprites(Asset main) {
  const auto atlas = main.As<platform::SpriteAtlas>();
  if (!atlas) return false;
  for (const platform::Shared<platform::Sprite>& copy : atlas->GetSprites()) {
    const std::size_t length = copy->name.size() - platform::kCopySuffix.size();
    Enter(copy->name.substr(0, length), copy.Get(), false);
  }
  return true;
}

bool SubAssetTable::Enter(std::string name, Asset asset, bool replace) {
  const auto [place, isNew] = places_.try_emplace(std::move(name), assets_.size());
  if (isNew) assets_.emplace_back();
  if (isNew || replace) assets_[place->second] = asset;
  return isNew;
}

Asset SubAssetTable::Find(std::string_view name) const {
  const auto place = places_.find(name);
  return place == places_.end() ? nullptr : assets_[place->second].Get();
}

Assets SubAssetTable::ToArray() const {
  Assets all;
  std::ranges::transform(assets_, all.Resize(Count()), &platform::KeptObject::Get);
  return all;
}

}  // namespace Engine::Ambrel
