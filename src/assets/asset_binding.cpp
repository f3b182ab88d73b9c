#include "assets/asset_binding.h"

namespace Engine::Ambrel {

// Holders may outlive the loader, whose bindings have all ended with it.
static void Unbind(BindId bindId) {
  if (bindId != kNoBinding && Asseter::Loader()) Asseter::Unbind(bindId);
}

void AssetBinding::Release() { Unbind(std::exchange(bindId, kNoBinding)); }

bool AssetBinding::Accept(std::uint32_t request, BindId answer) {
  const bool current = IsCurrent(request);
  Unbind(current ? std::exchange(bindId, answer) : answer);
  return current;
}

void AssetBinding::LoadAny(Binder holder, std::string_view assetPath, std::string_view subAssetName,
                           platform::Delegate<void(Asset)> show) {
  Release();
  const std::uint32_t request = NewRequest();
  Asseter::LoadAssetAsync(assetPath, subAssetName, holder, [=, this](Asset asset, BindId answer) {
    if (holder && Accept(request, answer)) show(asset);  // `this` lives as long as its holder
  });
}

}  // namespace Engine::Ambrel
