// Pictures and sounds from the web, such as players' portraits. Requests for one address share one transfer;
// its bytes stay in a cache folder for good, and its object in memory while a holder lives.
//   DownLoadAssetManager::Instance()->DownLoad(url, object, TypeOf<Texture>(), [](Asset picture) { ... });
#pragma once

#include <map>
#include <string>
#include <vector>

#include "assets/asset_loader.h"
#include "platform/scene/singleton.h"

class DownAssetInfo : public platform::SharedObject {
 public:
  using Binder = Engine::Ambrel::Binder;

  explicit DownAssetInfo(platform::Shared<platform::SharedObject> loaded) : content(std::move(loaded)) {}

  platform::Shared<platform::SharedObject> content;

  void BindReference(Binder referenceBinder);  // ignores null
  void Retain(Binder owner);  // throws for null
  int GetWeakReferenceCount();  // forgets the holders that have gone
  bool IsUnused();  // it had holders, and all have gone
  void UnusedAsset();  // destroys the content

 private:
  std::vector<Binder> references;
};

class DownLoadAssetManager : public OvoSingleton<DownLoadAssetManager> {
 public:
  using Asset = Engine::Ambrel::Asset;
  using Callback = platform::Delegate<void(Asset content)>;
  static constexpr float RESIDUE_TIME = 5;  // seconds between the checks for unused contents

  void Init() override;
  static std::string GetCatchPath();

  // `type`: Texture, Sprite (which gives the texture, too) or AudioClip. The callback gets null on failure;
  // it runs within the call for what is in memory, and otherwise only if `bindObject` still lives. Only http
  // and https are fetched.
  void DownLoad(std::string_view url, platform::Ref<platform::SceneObject> bindObject,
                const platform::Type& type, Callback callback);
  void CheckAssetUnused();
  void RemoveAsset(platform::Ref<DownAssetInfo> assetInfo);

 private:
  struct WaiteDownCallData {
    platform::Ref<platform::SceneObject> bindObject;
    Callback call;
  };
  platform::Routine CheckAgainAndAgain();
  platform::Routine Load(std::string url, std::string suffix);
  void Dequeue(const std::string& url, const platform::Shared<platform::SharedObject>& content);

  std::string cacheRoot;
  std::map<std::string, std::vector<WaiteDownCallData>> downloadQueues;
  std::map<std::string, platform::Shared<DownAssetInfo>> webAssetDic;
};
