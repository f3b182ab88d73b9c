/*
 * Serves shaders, materials, audio clips and scene objects to the rest of the program through one
 * shared instance. Initialize makes LoadMaterial the shader bridge's way of getting materials.
 * Shaders are looked up at once, while the other loads go through Asseter and answer by callback.
 */
#include "app/load_register.h"

#include "assets/asseter.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"

using Engine::Ambrel::Asset, Engine::Ambrel::Asseter, Engine::Ambrel::Binder, Engine::Ambrel::BindId;
using platform::Material, platform::Shared;
using TolvekBridge::ShaderBridge;

const Shared<LoadRegister> LoadRegister::instance = platform::Make<LoadRegister>();

void LoadRegister::Initialize() {
  HOTFIX(this);
  ShaderBridge::CustomGetMaterialFunc = {this, &LoadRegister::LoadMaterial};
  platform = Launcher::eTargetPlatform(Launcher::Instance()->TargetPlatform);
}

void LoadRegister::Release() { HOTFIX(this); }

void LoadRegister::AddShaderDic(std::string_view key, Shader shader) {
  HOTFIX(this, key, shader);
  // On a duplicate key emplace keeps the shader added first, and the new one is only reported.
  if (!AllShaderDic.emplace(key, shader).second)
    platform::LogError("[All Shader 存在相同的Key]" + std::string(key));
}

LoadRegister::Shader LoadRegister::CustomGetShaderFunc(std::string_view shaderName) {
  HOTFIX(this, shaderName);
  // Added shaders count only when bundles are in use. Otherwise, or when the name was not added,
  // the platform searches by name, and the result can still be null.
  const auto added = Launcher::Instance()->UseBundle ? AllShaderDic.find(shaderName) : AllShaderDic.end();
  const Shader shader = added != AllShaderDic.end() ? added->second : platform::Shader::Find(shaderName);
  if (!shader) platform::LogError("[没找到对应的Shder]");
  return shader;
}

void LoadRegister::LoadMaterial(std::string_view path, Binder weakObj, ShaderBridge::MaterialCallback func) {
  HOTFIX(this, path, weakObj, func);
  // A load without an owner is bound to this register instead.
  Asseter::LoadAssetAsync<Material>(path, weakObj.Id() ? weakObj : this,
                                    [func](Shared<Material> material, BindId) {
                                      // A failed load still reaches the callback, with a null
                                      // material.
                                      if (func) func(material);
                                    });
}

void LoadRegister::LoadAudioClip(std::string_view path, Binder weakObj, AudioCallback callBack) {
  HOTFIX(this, path, weakObj, callBack);
  Asseter::LoadAssetAsync(path, weakObj, [callBack](Asset asset, BindId bindId) {
    // Unlike LoadMaterial, this stays silent when the load fails, so callers must not wait for an
    // answer.
    if (asset && callBack) callBack(platform::AssetAs<platform::AudioClip>(asset), bindId);
  });
}

void LoadRegister::RMLoadObject(std::string_view path, platform::Delegate<void(Asset)> cb) {
  HOTFIX(this, path, cb);
  Asseter::LoadAssetAsync(path, nullptr, [cb](Asset asset, BindId) {
    // A scene object is handed over as a new instance, so the caller can change it without
    // touching the loaded original. Other assets are passed on as they are.
    const auto original = asset.As<platform::SceneObject>();
    cb(original ? Asset(Asseter::Instantiate(original)) : asset);
  });
}

DESCRIBE(LoadRegister, platform::SharedObject) {
  STATICS(instance, LoadAsyncCombinerEvent);
  LOCALS(platform);
  METHODS(Initialize, Release, AddShaderDic, CustomGetShaderFunc, LoadMaterial, LoadAudioClip, RMLoadObject);
  d.type.construct = nullptr;  // there is one
}
