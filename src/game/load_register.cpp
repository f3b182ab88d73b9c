#include "game/load_register.h"

#include "application/script/lumo_manager.h"
#include "assets/asseter.h"
#include "assets/download_manager.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "presentation/audio/audio_manager.h"
#include "presentation/views/resources_manager.h"
#include "ui/framework/widgets/gray_effect.h"
#include "ui/framework/widgets/material_creater.h"
#include "ui/framework/widgets/qir_text.h"

using Engine::Ambrel::Asset, Engine::Ambrel::Asseter, Engine::Ambrel::Binder, Engine::Ambrel::BindId;
using platform::AssetAs, platform::Delegate, platform::Material, platform::Ref, platform::Shared,
    platform::Texture;
using TolvekAmbrel::Audio::AudioManager;
using TolvekAmbrel::Resource::ResourcesManager;
using TolvekBridge::ShaderBridge;

namespace {

void Unbind(BindId& bindId) {
  if (bindId >= 0) Asseter::Unbind(std::exchange(bindId, Engine::Ambrel::kNoBinding));
}

// True when nobody waits for this answer any more. It is then unbound.
bool IsLate(const auto& img, std::uint32_t loadId, BindId answer) {
  if (img && img->loadId == loadId) return false;
  Unbind(answer);
  return true;
}

template <class Widget>
void LoadMaterialOf(Ref<Widget> img, std::string_view path, const Delegate<void()>& callBack) {
  if (!img) return;
  Unbind(img->MatBindId);
  Asseter::LoadAssetAsync(path, img, [img, callBack](Asset asset, BindId bindId) {
    if (!asset || !img) return;
    Unbind(img->MatBindId);  // another request may have been answered meanwhile
    img->MatBindId = bindId;
    img->SetMaterial(AssetAs<Material>(asset));
    if (callBack) callBack();
  });
}

// Returns the callback that shows the answer to the widget's present request.
auto TextureShower(Ref<QirRawImage> img, QirRawImage::Done callBack) {
  return [img, callBack, loadId = img->loadId](Asset asset, BindId bindId) {
    if (IsLate(img, loadId, bindId) || !asset) return;
    img->SpriteBindId = bindId;
    img->SetTexture(AssetAs<Texture>(asset));
    img->RefreshNativeSize();
    if (callBack) callBack(img);
  };
}

void TellCombiner(std::uint32_t loadId, bool isFinish) {
  if (LoadRegister::LoadAsyncCombinerEvent) LoadRegister::LoadAsyncCombinerEvent(loadId, isFinish);
}

}  // namespace

const Shared<LoadRegister> LoadRegister::instance = platform::Make<LoadRegister>();

void LoadRegister::Initialize() {
  HOTFIX(this);
  QirImage::LoadQirImageMat = {this, &LoadRegister::LoadQirImageMat};
  QirImage::LoadQirImage = {this, &LoadRegister::LoadQirImage};
  QirRawImage::LoadQirRawImageMat = {this, &LoadRegister::LoadQirRawImageMat};
  QirRawImage::LoadQirRawImage = {this, &LoadRegister::LoadQirRawImage};
  QirRawImage::LoadWebQirRawImage = {this, &LoadRegister::LoadWebQirRawImage};
  ResourcesManager::LoadObj = {this, &LoadRegister::RMLoadObject};
  QirMaterialCreater::CustomGetShaderFunc = {this, &LoadRegister::CustomGetShaderFunc};
  AudioManager::LoadAudioClipEvent = {this, &LoadRegister::LoadAudioClip};
  AudioManager::UnLoadAudioClipEvent = Asseter::Unbind;
  ShaderBridge::CustomGetMaterialFunc = {this, &LoadRegister::LoadMaterial};
  QirText::LoadDistinctUITextMaterial();
  QirGrayEffect::LoadDefGrayMaterial();
  platform = Launcher::eTargetPlatform(Launcher::Instance()->TargetPlatform);
}

void LoadRegister::Release() {
  HOTFIX(this);
  QirImage::LoadQirImageMat = nullptr;
  QirImage::LoadQirImage = nullptr;
  QirRawImage::LoadQirRawImageMat = nullptr;
  QirRawImage::LoadQirRawImage = nullptr;
  ResourcesManager::LoadObj = nullptr;
  QirMaterialCreater::CustomGetShaderFunc = nullptr;
  AudioManager::Release();
  QirText::Release();
}

// ---- widgets ----

void LoadRegister::LoadQirImage(std::string_view path, std::string_view spriteName, Ref<QirImage> img,
                                QirImage::Done callBack) {
  HOTFIX(this, path, spriteName, img, callBack);
  if (!img) return;
  if (path.empty() || spriteName.empty()) {
    if (path.empty())
      img->SetSprite(nullptr);
    else
      LumoManager::Instance()->LuaLogError("加载sprite不允许参数spriteName参数传空:" + std::string(path));
    if (callBack) callBack(img);
    return;
  }
  Unbind(img->SpriteBindId);
  Asseter::LoadAssetAsync(path, spriteName, img,
                          [img, callBack, loadId = img->loadId](Asset asset, BindId bindId) {
                            if (IsLate(img, loadId, bindId)) return;
                            img->SetSprite(AssetAs<platform::Sprite>(asset));
                            img->SpriteBindId = bindId;
                            img->RefreshNativeSize();
                            if (callBack) callBack(img);
                          });
}

void LoadRegister::LoadQirRawImage(std::string_view path, Ref<QirRawImage> img, QirRawImage::Done callBack) {
  HOTFIX(this, path, img, callBack);
  if (!img) return;
  if (path.empty()) {
    img->SetTexture(nullptr);
    if (callBack) callBack(img);
    return;
  }
  Unbind(img->SpriteBindId);
  const auto show = TextureShower(img, callBack);
  if (!img->IsWaitCombiner) return Asseter::LoadAssetAsync(path, img, show);

  const auto showAndTell = [show, loadId = img->loadId](Asset asset, BindId bindId) {
    show(asset, bindId);
    TellCombiner(loadId, true);
  };
  TellCombiner(img->loadId, false);
  if (platform == Launcher::eTargetPlatform::WebGl) return Asseter::LoadAssetAsync(path, img, showAndTell);
  BindId bindId = Engine::Ambrel::kNoBinding;
  const Shared<Texture> texture = Asseter::LoadAsset<Texture>(path, Binder(img), Asseter::BindIdOut(bindId));
  showAndTell(texture.Get(), bindId);
}

void LoadRegister::LoadWebQirRawImage(std::string_view url, Ref<QirRawImage> img,
                                      QirRawImage::Done callBack) {
  HOTFIX(this, url, img, callBack);
  if (!img) return;
  img->SetTexture(nullptr);
  if (url.empty()) {
    if (callBack) callBack(img);
    return;
  }
  Unbind(img->SpriteBindId);
  DownLoadAssetManager::Instance()->DownLoad(
      url, img->object, platform::TypeOf<Texture>(),
      [show = TextureShower(img, callBack)](Asset content) { show(content, Engine::Ambrel::kNoBinding); });
}

void LoadRegister::LoadQirImageMat(std::string_view path, Ref<QirImage> img, Delegate<void()> callBack) {
  HOTFIX(this, path, img, callBack);
  LoadMaterialOf(img, path, callBack);
}

void LoadRegister::LoadQirRawImageMat(std::string_view path, Ref<QirRawImage> img,
                                      Delegate<void()> callBack) {
  HOTFIX(this, path, img, callBack);
  LoadMaterialOf(img, path, callBack);
}

// ---- shaders, materials, sounds and objects ----

void LoadRegister::AddShaderDic(std::string_view key, Shader shader) {
  HOTFIX(this, key, shader);
  if (!AllShaderDic.emplace(key, shader).second)
    platform::LogError("[All Shader 存在相同的Key]" + std::string(key));
}

LoadRegister::Shader LoadRegister::CustomGetShaderFunc(std::string_view shaderName) {
  HOTFIX(this, shaderName);
  const auto added = Launcher::Instance()->UseBundle ? AllShaderDic.find(shaderName) : AllShaderDic.end();
  const Shader shader = added != AllShaderDic.end() ? added->second : platform::Shader::Find(shaderName);
  if (!shader) platform::LogError("[没找到对应的Shder]");
  return shader;
}

void LoadRegister::LoadMaterial(std::string_view path, Binder weakObj, ShaderBridge::MaterialCallback func) {
  HOTFIX(this, path, weakObj, func);
  Asseter::LoadAssetAsync<Material>(path, weakObj.Id() ? weakObj : this,
                                    [func](Shared<Material> material, BindId) {
                                      if (func) func(material);
                                    });
}

void LoadRegister::LoadAudioClip(std::string_view path, Binder weakObj, AudioCallback callBack) {
  HOTFIX(this, path, weakObj, callBack);
  Asseter::LoadAssetAsync(path, weakObj, [callBack](Asset asset, BindId bindId) {
    if (callBack) callBack(platform::AssetAs<platform::AudioClip>(asset), bindId);
  });
}

void LoadRegister::RMLoadObject(std::string_view path, platform::Delegate<void(Asset)> cb) {
  HOTFIX(this, path, cb);
  Asseter::LoadAssetAsync(path, nullptr, [cb](Asset asset, BindId) {
    if (!cb) return;  // the caller has gone
    const auto original = asset.As<platform::SceneObject>();
    cb(original ? Asset(Asseter::Instantiate(original)) : asset);
  });
}

DESCRIBE(LoadRegister, platform::SharedObject) {
  STATICS(instance, LoadAsyncCombinerEvent);
  LOCALS(platform);
  METHODS(Initialize, Release, AddShaderDic, CustomGetShaderFunc, LoadMaterial, LoadAudioClip, RMLoadObject);
  METHODS(LoadQirImage, LoadQirRawImage, LoadWebQirRawImage, LoadQirImageMat, LoadQirRawImageMat);
  d.type.construct = nullptr;  // scripts can't construct one
}
