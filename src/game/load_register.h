// Fills the hooks through which lower folders load: each function here loads through Asseter and binds the
// asset to whatever shows it. Main calls Initialize once Asseter has its loader; a soft restart calls
// Release.
#pragma once

#include <map>

#include "application/launcher.h"
#include "assets/asset_loader.h"
#include "platform/audio/audio_clip.h"
#include "platform/gpu/shader_bridge.h"
#include "ui/framework/widgets/qir_image.h"
#include "ui/framework/widgets/qir_raw_image.h"

class LoadRegister : public platform::SharedObject {
 public:
  using Shader = platform::Shared<platform::Shader>;
  using AudioCallback =
      platform::Delegate<void(platform::Shared<platform::AudioClip> clip, Engine::Ambrel::BindId bindId)>;
  using LoadAsyncCombinerDelegate = platform::Delegate<void(std::uint32_t loadNumber, bool isFinish)>;

  static const platform::Shared<LoadRegister> instance;
  // Called when a raw image that takes part in a combined load begins and ends its own load.
  static inline LoadAsyncCombinerDelegate LoadAsyncCombinerEvent;

  Launcher::eTargetPlatform platform = Launcher::eTargetPlatform::Windows;

  void Initialize();
  void Release();  // the hooks for materials and web pictures stay, and so do the shaders

  // Shaders that scripts have loaded. They are used only when the launcher uses bundles.
  void AddShaderDic(std::string_view key, Shader shader);  // a key keeps its first shader
  Shader CustomGetShaderFunc(std::string_view shaderName);  // logs when there is none

  // Each releases what the widget showed before. A picture is dropped, and `callBack` with it, when the
  // widget is gone or has asked for another one. An empty path only clears the picture: its asset stays
  // bound until the next one or the widget's end.
  void LoadQirImage(std::string_view path, std::string_view spriteName, platform::Ref<QirImage> img,
                    QirImage::Done callBack);
  void LoadQirRawImage(std::string_view path, platform::Ref<QirRawImage> img, QirRawImage::Done callBack);
  void LoadWebQirRawImage(std::string_view url, platform::Ref<QirRawImage> img, QirRawImage::Done callBack);
  void LoadQirImageMat(std::string_view path, platform::Ref<QirImage> img,
                       platform::Delegate<void()> callBack);
  void LoadQirRawImageMat(std::string_view path, platform::Ref<QirRawImage> img,
                          platform::Delegate<void()> callBack);

  // Without `weakObj` the material stays loaded for good. `func` gets null when loading fails.
  void LoadMaterial(std::string_view path, Engine::Ambrel::Binder weakObj,
                    TolvekBridge::ShaderBridge::MaterialCallback func);
  // `callBack` gets null when loading fails.
  void LoadAudioClip(std::string_view path, Engine::Ambrel::Binder weakObj, AudioCallback callBack);
  // Of a template, `cb` gets a new copy.
  void RMLoadObject(std::string_view path, platform::Delegate<void(Engine::Ambrel::Asset)> cb);

 private:
  std::map<std::string, Shader, std::less<>> AllShaderDic;
};
