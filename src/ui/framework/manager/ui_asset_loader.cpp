#include "ui/framework/manager/ui_asset_loader.h"

#include "assets/asset_loader.h"
#include "base/hotfix.h"
#include "base/script_calls.h"
#include "core/text.h"
#include "platform/assets/object_archive.h"
#include "platform/audio/audio.h"
#include "ui/framework/manager/ui_log.h"

using namespace platform;

namespace TolvekAmbrel::GUI::QirUI::Core {

using Debug::UiLog;
using Engine::Ambrel::IAssetLoader;

void QirUIAssetLoader::SoundPlay(Path SoundPath) {
  HOTFIX(SoundPath);
  if (SoundPlayCustomFunc) return SoundPlayCustomFunc(SoundPath);
  const auto clip = AssetAs<AudioClip>(BuiltInResources().Load(SoundPath));
  if (!clip) return;
  Ref<AudioListener> listener = AudioListener::Current();
  if (!listener) listener = SceneObject::Create("simpleAudioListener")->Add<AudioListener>();
  AudioSource::PlayClipAtPoint(clip, listener->object->Position());
}

Any QirUIAssetLoader::Instantiate(Asset obj) {
  HOTFIX(obj);
  return InstantiateCustomFunc ? InstantiateCustomFunc(obj) : IAssetLoader::PlainCopy(obj).ToAny();
}

void QirUIAssetLoader::InstantiateAsync(Asset obj, CallBack<Any> callback) {
  HOTFIX(obj, callback);
  if (InstantiateAsyncCustomFunc) return InstantiateAsyncCustomFunc(obj, callback);
  if (callback) callback(IAssetLoader::PlainCopy(obj).ToAny());
}

Ref<Object> QirUIAssetLoader::LoadUIAsset(Path path) {
  HOTFIX(path);
  return LoadUIAssetCustomFunc ? LoadUIAssetCustomFunc(path) : BuiltInResources().Load(path);
}

void QirUIAssetLoader::LoadUIAssetAsync(Path path, LoadCallback callback, ProgressCallback onLoadProgress) {
  HOTFIX(path, callback, onLoadProgress);
  if (LoadUIAssetAsyncWithProgressCustomFunc)
    return LoadUIAssetAsyncWithProgressCustomFunc(path, callback, onLoadProgress);
  if (LoadUIAssetAsyncCustomFunc) return LoadUIAssetAsyncCustomFunc(path, callback);
  AsyncLoadProcessor::CreateAsyncLoadProcessor(path, callback, onLoadProgress);
}

void QirUIAssetLoader::LoadSprite(Path PathAtSpName, SpriteCallback onloadedCallback) {
  HOTFIX(PathAtSpName, onloadedCallback);
  if (const auto parts = TolvekCore::Split(PathAtSpName, "@"); parts.size() > 1)
    return LoadSprite(std::string(parts[0]), std::string(parts[1]), onloadedCallback);
  LoadUIAssetAsync(PathAtSpName, [onloadedCallback](Asset asset, ExtraArguments extra) {
    if (!onloadedCallback) return;
    if (const auto sprite = AssetAs<Sprite>(asset))
      return onloadedCallback(sprite, {extra ? Any(extra) : Any()});
    if (const auto texture = AssetAs<Texture>(asset)) onloadedCallback(MakeSprite(texture), extra);
  });
}

void QirUIAssetLoader::LoadSprite(Path path, const std::string& spriteName, SpriteCallback onloadedCallback) {
  HOTFIX(path, spriteName, onloadedCallback);
  if (LoadSpriteCustomFunc) LoadSpriteCustomFunc(path, spriteName, onloadedCallback);
}

void QirUIAssetLoader::LoadAllSprites(Path path, SpritesCallback onloadedCallback) {
  HOTFIX(path, onloadedCallback);
  if (LoadAllSpritesCustomFunc) LoadAllSpritesCustomFunc(path, onloadedCallback);
}

void QirUIAssetLoader::CacheAsset(Path path, CallBack<Asset> cachedCallback) {
  HOTFIX(path, cachedCallback);
  if (CacheAssetCustomFunc) CacheAssetCustomFunc(path, cachedCallback);
}

void QirUIAssetLoader::CachePrefab(Path path, CallBack<Prefab> cachedCallback) {
  HOTFIX(path, cachedCallback);
  if (CachePrefabCustomFunc) CachePrefabCustomFunc(path, cachedCallback);
}

void QirUIAssetLoader::PutPrefabInPool(Prefab obj) {
  HOTFIX(obj);
  PutPrefabInPoolCustomFunc ? PutPrefabInPoolCustomFunc(obj) : DestroyNow(obj);
}

void QirUIAssetLoader::LoadPrefabFromPool(Path path, CallBack<Prefab> loadedCallback) {
  HOTFIX(path, loadedCallback);
  if (LoadPrefabFromPoolCustomFunc) return LoadPrefabFromPoolCustomFunc(path, loadedCallback);
  LoadUIAssetAsync(path, [path, loadedCallback](Asset asset, ExtraArguments) {
    if (!asset) UiLog::Error("QirUIAssetLoader.LoadPrefabFromPool fail : can not find " + path);
    if (loadedCallback) loadedCallback(asset ? Instantiate(asset).As<SceneObject>() : nullptr);
  });
}

AsyncLoadProcessor::AsyncLoadProcessor() = default;
AsyncLoadProcessor::~AsyncLoadProcessor() = default;

Ref<AsyncLoadProcessor> AsyncLoadProcessor::CreateAsyncLoadProcessor(std::string_view path,
                                                                     LoadCallback callback,
                                                                     ProgressCallback onLoadProgress) {
  const auto processor = SceneObject::Create("AsyncLoadProcessor")->Add<AsyncLoadProcessor>();
  processor->resourceRequest = BuiltInResources().LoadAsync(path);
  processor->onLoadedCallback = std::move(callback);
  processor->onLoadProgress = std::move(onLoadProgress);
  return processor;
}

void AsyncLoadProcessor::loadProgress() {
  const Shared<AssetRequest> request = resourceRequest;
  if (!request) return;
  if (!request->IsDone()) {
    const float progress = request->Progress();
    if (onLoadProgress) onLoadProgress(progress);
    Progress = progress;
    return;
  }
  resourceRequest = nullptr;
  Delself();  // at the end of the frame, whatever the callbacks do
  if (onLoadProgress) onLoadProgress(1);
  if (onLoadedCallback) return onLoadedCallback(request->Asset(), {});
  UiLog::Error("AsyncLoadProcessor Load Asset Done, But onLoadedCallback == null");
}

void AsyncLoadProcessor::OnDestroy() {
  resourceRequest = nullptr;
  onLoadedCallback = nullptr;
}

DESCRIBE(QirUIAssetLoader) {
  using Loader = QirUIAssetLoader;
  STATICS(SoundPlayCustomFunc, InstantiateCustomFunc, InstantiateAsyncCustomFunc, LoadUIAssetCustomFunc,
          LoadUIAssetAsyncCustomFunc, LoadUIAssetAsyncWithProgressCustomFunc, LoadSpriteCustomFunc,
          LoadAllSpritesCustomFunc, CacheAssetCustomFunc, CachePrefabCustomFunc, PutPrefabInPoolCustomFunc,
          LoadPrefabFromPoolCustomFunc, LoadProxyAssetCustomFunc);
  METHODS(SoundPlay, Instantiate, InstantiateAsync, LoadUIAsset, LoadUIAssetAsync, LoadAllSprites, CacheAsset,
          CachePrefab, PutPrefabInPool, LoadPrefabFromPool);
  METHOD("LoadUIAssetAsync",
         [](Loader::Path path, LoadCallback done) { Loader::LoadUIAssetAsync(path, done); });
  METHOD("LoadSprite",
         [](Loader::Path path, Loader::SpriteCallback done) { Loader::LoadSprite(path, done); });
  METHOD("LoadSprite", [](Loader::Path path, const std::string& name, Loader::SpriteCallback done) {
    Loader::LoadSprite(path, name, done);
  });
  // Lets scripts call the callbacks that their hooks get.
  LetScriptsCall(LoadCallback());
  LetScriptsCall(ProgressCallback());
  LetScriptsCall(Loader::SpriteCallback());
  LetScriptsCall(Loader::SpritesCallback());
  LetScriptsCall(Loader::CallBack<Any>());
  LetScriptsCall(Loader::CallBack<Loader::Asset>());
  LetScriptsCall(Loader::CallBack<Loader::Prefab>());
}
DESCRIBE(AsyncLoadProcessor, Component) {
  LOCALS(onLoadedCallback, onLoadProgress, Progress);
  METHODS(CreateAsyncLoadProcessor, loadProgress, Delself);
}

}  // namespace TolvekAmbrel::GUI::QirUI::Core
