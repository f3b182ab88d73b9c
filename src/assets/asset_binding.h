// The rule of everything that shows one asset at a time: release the old binding, count the request, drop
// late answers. Keep one as a member of the holder for each thing that it shows.
//   icon_.Load<Sprite>(this, "Pictures/ui", "gold", [this](Shared<Sprite> sprite) { SetSprite(sprite); });
#pragma once

#include "assets/asseter.h"

namespace Engine::Ambrel {

struct AssetBinding {
  BindId bindId = kNoBinding;  // of what is shown
  std::uint32_t loadId = 0;  // of the newest request

  // All of the rule. `show` gets the asset, or none when there is no such T; it is not called once the holder
  // is gone or has asked for something else.
  template <class T>
  void Load(Binder holder, std::string_view assetPath, std::string_view subAssetName,
            platform::Delegate<void(platform::AssetOf<T>)> show) {
    LoadAny(holder, assetPath, subAssetName, [show](Asset asset) {
      if (show) show(platform::AssetAs<T>(asset));
    });
  }

  // Its steps, for those who take them in another order.
  void Release();
  std::uint32_t NewRequest() { return ++loadId; }
  bool IsCurrent(std::uint32_t request) const { return request == loadId; }
  // The current request's binding takes the place of the old one; that of a late one is released: false.
  bool Accept(std::uint32_t request, BindId answer);

 private:
  void LoadAny(Binder holder, std::string_view assetPath, std::string_view subAssetName,
               platform::Delegate<void(Asset)> show);
};

}  // namespace Engine::Ambrel
