// Shakes of the main camera and fades of the whole screen: GraphicsManager::Instance()->Effect(). A fade's
// callback always comes once, also when the fade is cut short, and may begin another.
#pragma once

#include "platform/canvas/image.h"
#include "platform/motion/tween.h"

namespace TolvekAmbrel::Graphics {
class GraphicsManager;
}

namespace TolvekAmbrel::Graphic {

class GMEffect : public platform::SharedObject {
 public:
  using Action = platform::Delegate<void()>;

  static platform::Shared<GMEffect> Instance();  // null until GraphicsManager::Effect is first called
  // Returns the one instance. If its manager has gone, it drops what was running, and serves the new one.
  static platform::Shared<GMEffect> GetInstance(Graphics::GraphicsManager& manager);

  // Fades out over `time` seconds, and replaces a running shake.
  void CameraShake(float time, float power, int vibrato);  // in x and y
  void CameraShake(float time, float powerX, float powerY, float powerZ, int vibrato);
  platform::Vec3 CamShakeOffset() const { return _camShakeOffset; }

  // FadeIn goes from the colour to clear, FadeOut from clear to the colour, which then stays. `interActive`
  // holds pointers back meanwhile. Without the manager's UIEffRoot nothing happens, and the callback isn't
  // called.
  void FadeIn(platform::Color color, float time, bool interActive, Action finishCallback);
  void FadeOut(platform::Color color, float time, bool interActive, Action finishCallback);
  void ClearFade();

 private:
  friend void Describe(platform::Describer<GMEffect>);
  void Bind(Graphics::GraphicsManager& manager);
  void FollowShake();
  void EndShake();

  void Fade(platform::Color from, float time, bool interActive, Action finishCallback);
  void MakeFadeImage();
  [[nodiscard]] Action StopFade();  // returns the waiting callback
  void FinishFade(bool hide);
  float Alpha() const { return _fadeUIImage ? _fadeUIImage->color.a : 0; }
  void SetAlpha(float alpha);

  static inline platform::Shared<GMEffect> _instance;
  platform::Ref<platform::Image> _fadeUIImage;
  platform::Shared<platform::Tween> fade_, _tweener_CameraShake;
  Action afterFade_;
  platform::Ref<Graphics::GraphicsManager> _manager;
  platform::Vec3 _camShakeOffset;
};

}  // namespace TolvekAmbrel::Graphic
