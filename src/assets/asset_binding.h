// Loads assets for a holder that shows one at a time: releases the old binding, and drops answers to outdated
// requests. Keep one as a member of the holder for each thing that it shows.
//   icon_.Load<Sprite>(this, "Pictures/ui", "gold", [this](Shared<Sprite> sprite) { SetSprite(sprite); });
#pragma once

#include "assets/asseter.h"

namespace Engine::Ambrel {

struct AssetBinding {
  BindId bindId = kNoBinding;  // of what is shown
  std::uint32_t loadId = 0;  // of the newest request

  // `show` gets the asset, or null when there is no such T; it is not called once the holder is gone or has
  // called Load again.
  template <class T>
  void Load(Binder holder, std::string_view assetPath, std::string_view subAssetName,
            platform::Delegate<void(platform::AssetOf<T>)> show) {
    LoadAny(holder, assetPath, subAssetName, [show](Asset asset) {
      if (show) show(platform::AssetAs<T>(asset));
    });
  }

  // The steps of Load, for holders that need them in another order.
  void Release();
  std::uint32_t NewRequest() { return ++loadId; }
  bool IsCurrent(std::uint32_t request) const { return request == loadId; }
  // Replaces the old binding by `answer`. When `request` is outdated, releases `answer` and returns false.
  bool Accept(std::uint32_t request, BindId answer);

 private:
  void LoadAny(Binder holder, std::string_view assetPath, std::string_view subAssetName,
               platform::Delegate<void(Asset)> show);
};

}  // namespace Engine::Ambrel
