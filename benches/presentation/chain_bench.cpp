// Bloom, blur and vignette on a picture of 1280 by 720: as the chain runs them, and the same passes by hand.
#include "benches/bench.h"
#include "platform/gpu/screen.h"
#include "platform/scene/app.h"
#include "presentation/graphics/bloom.h"
#include "presentation/graphics/graphics_manager.h"
#include "presentation/graphics/picture_effects.h"

using namespace platform;
using TolvekAmbrel::Graphics::GraphicsManager;

namespace {

// Members are made in this order, so the screen and the app exist before the textures and effects
// that need them.
struct Chain {
  Screen screen{1280, 720, false};
  App app;
  Shared<Texture> from = Temporary(1280, 720), to = Temporary(1280, 720), probe = Temporary(1, 1);
  Ref<EffectBase> bloom = Add<BloomEffectNew>(), blur = Add<GaussBlurEffect>(), shade = Add<ShadeEffect>();

  template <class T>
  static Ref<EffectBase> Add() {
    // Done before the effect is added, so the manager and its settings are there when the
    // component starts.
    GraphicsManager::CreateInstance()->Setup(Make<GraphicsSettingAsset>());
    return SceneObject::Create("effect")->Add<T>();
  }
  void Run() const { GraphicsManager::Instance()->PostEffectController->RenderImage(from, to); }

  template <class F>
  double Milliseconds(F draw) const {
    Run();  // gives the materials their values
    return 1e-6 * Nanoseconds([&] {
             draw();
             // The single pixel depends on the finished picture, so reading it forces the draws to
             // complete while hardly any data is copied.
             Blit(to, probe);
             Keep(probe->Read());  // waits for the device
           });
  }
};

}  // namespace

FIGURE("presentation.chain", "ms") {
  const Chain chain;
  return chain.Milliseconds([&] { chain.Run(); });
}

FIGURE("presentation.chain_by_hand", "ms") {
  const Chain chain;
  const auto shrunk = [](int by) { return Temporary(1280 / by, 720 / by); };
  const Shared<Texture> bright = shrunk(1), spare = shrunk(1), quarter = shrunk(4);
  // The way down goes through 640 by 360, 320 by 180 and 160 by 90; the way up needs only the two
  // larger sizes.
  const Shared<Texture> down[] = {shrunk(2), shrunk(4), shrunk(8)}, up[] = {shrunk(2), shrunk(4)};
  const Shared<Material> bloom = chain.bloom->renderMat, blur = chain.blur->renderMat;
  const auto over = [&](const Shared<Texture>& base, const Shared<Texture>& from, const Shared<Texture>& to,
                        int pass) {
    // The material is shared by all bloom passes, so its base picture must be set anew before each
    // of these blits.
    bloom->Set("_BaseTex", base);
    Blit(from, to, bloom, pass);
  };
  return chain.Milliseconds([&] {
    Blit(chain.from, bright, bloom, 1);
    Blit(bright, down[0], bloom, 3);
    Blit(down[0], down[1], bloom, 4);
    Blit(down[1], down[2], bloom, 4);
    // On the way up each smaller picture is drawn over the one of the target's size: down[2] with
    // down[1] into up[1], then up[1] with down[0] into up[0].
    over(down[1], down[2], up[1], 6);
    over(down[0], up[1], up[0], 6);
    over(chain.from, up[0], spare, 8);
    // `spare` is free again once `quarter` has been drawn from it, so it also takes the next pass.
    Blit(spare, quarter, blur);
    Blit(quarter, spare, blur);
    // `from` may be overwritten here, as bloom has already read it as its base.
    Blit(spare, chain.from, blur);
    Blit(chain.from, chain.to, chain.shade->renderMat);
  });
}
