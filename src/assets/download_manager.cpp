#include "assets/download_manager.h"

#include <algorithm>
#include <filesystem>

#include "base/error_of.h"
#include "base/files.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/script_words.h"
#include "core/md5_utils.h"
#include "platform/audio/audio_clip.h"
#include "platform/device/http.h"
#include "platform/gpu/image_file.h"
#include "platform/gpu/sprite.h"
#include "platform/scene/scripted_singleton.h"

using namespace platform;

namespace {

constexpr double kPatience = 30;  // seconds without a byte
constexpr std::int64_t kMostPixels = 2048 * 2048;
constexpr const char* kPicture = ".png";

// The file suffix whose kind of asset decodes `type`; empty when there is none.
std::string SuffixFor(const Type& type) {
  if (&type == &TypeOf<Texture>() || &type == &TypeOf<Sprite>()) return kPicture;
  return &type == &TypeOf<AudioClip>() ? ".wav" : "";
}

struct TooLarge : std::runtime_error {
  TooLarge() : runtime_error("the picture is too large, with more than 2048 x 2048 pixels") {}
};

MakeAsset Decode(const std::string& suffix, std::string bytes) {  // on any thread
  // A few kilobytes of one colour can be a picture of a gigabyte.
  if (suffix == kPicture && PixelsOf(bytes) > kMostPixels) throw TooLarge();
  return ReadAssetFileName("web" + suffix).kind->decode({.bytes = std::move(bytes)});
}

Shared<SharedObject> Finish(const Request<MakeAsset>& decoding) {  // throws when the bytes were no such asset
  Links none;
  const Shared<SharedObject> content = AssetAs<SharedObject>(decoding.Result()(none).at(0).Get());
  if (auto* texture = dynamic_cast<Texture*>(content.Get())) texture->keep = true;
  return content;
}

Routine Save(std::string path, Shared<HttpCall> call) {
  const auto saving = RunInBackground([path, bytes = call->Answer().body] { ReplaceFile(path, bytes); });
  co_await saving;
  try {
    saving->Result();
  } catch (const std::exception& error) {
    LogError(std::string("DownLoadAssetManager save fail : ") + error.what());
  }
}

}  // namespace

// Also counts a holder that has gone already, since only contents that had a holder are released.
void DownAssetInfo::BindReference(Binder referenceBinder) {
  if (!referenceBinder.Id() || std::ranges::count(references, referenceBinder) > 0) return;
  references.push_back(referenceBinder);
}

void DownAssetInfo::Retain(Binder owner) {
  if (!owner) throw std::invalid_argument("Please set the user!");
  BindReference(owner);
}

int DownAssetInfo::GetWeakReferenceCount() {
  std::erase(references, nullptr);
  return int(references.size());
}

bool DownAssetInfo::IsUnused() { return !references.empty() && GetWeakReferenceCount() == 0; }

void DownAssetInfo::UnusedAsset() {
  if (content) content->Destroy();
  content = nullptr;
}

std::string DownLoadAssetManager::GetCatchPath() {
  HOTFIX();
  return GetFolders().persistent + "/DownLoadAssetCache";
}

void DownLoadAssetManager::Init() {
  HOTFIX(this);
  cacheRoot = GetCatchPath();
  std::error_code toldWhenSaving;
  std::filesystem::create_directories(cacheRoot, toldWhenSaving);
  StartRoutine(CheckAgainAndAgain(), Ends::Destroyed);
}

Routine DownLoadAssetManager::CheckAgainAndAgain() {
  for (co_await Seconds(1);; co_await Seconds(RESIDUE_TIME)) CheckAssetUnused();
}

void DownLoadAssetManager::CheckAssetUnused() {
  HOTFIX(this);
  std::erase_if(webAssetDic, [](const auto& entry) {
    if (!entry.second->IsUnused()) return false;
    entry.second->UnusedAsset();
    return true;
  });
}

void DownLoadAssetManager::RemoveAsset(Ref<DownAssetInfo> assetInfo) {
  HOTFIX(this, assetInfo);
  if (assetInfo) assetInfo->UnusedAsset();
}

void DownLoadAssetManager::DownLoad(std::string_view url, Ref<SceneObject> bindObject, const Type& type,
                                    Callback callback) {
  HOTFIX(this, url, bindObject, type.Name(), callback);
  const std::string address(url);
  if (const auto known = webAssetDic.find(address); known != webAssetDic.end() && known->second->content) {
    known->second->BindReference(bindObject);
    if (callback) callback(known->second->content.Get());
    return;
  }
  const auto [queue, isNew] = downloadQueues.try_emplace(address);
  queue->second.push_back({bindObject, std::move(callback)});
  if (!isNew) return;

  if (url.empty()) return Dequeue(address, nullptr);
  if (SuffixFor(type).empty()) {
    LogError("不支持的类型 " + std::string(type.FullName()));
    return Dequeue(address, nullptr);
  }
  StartRoutine(Load(address, SuffixFor(type)), Ends::Destroyed);
}

Routine DownLoadAssetManager::Load(std::string url, std::string suffix) {
  const std::string cachePath = cacheRoot + "/" + TolvekCore::Misc::MD5Utils::GetMD5(url) + ".png";
  Shared<SharedObject> content;
  if (std::error_code unseen; std::filesystem::exists(cachePath, unseen)) {
    const auto reading = RunInBackground([=] { return Decode(suffix, ReadFile(cachePath).value_or("")); });
    co_await NextFrame();
    co_await reading;
    const auto why = ErrorOf([&] { content = Finish(*reading); });
    if (content) co_return Dequeue(url, content);
    LogError("DownLoadAssetManager : LoadLocalFile error : " + why.value_or("") + " : cachePath is file://" +
             cachePath);
  }

  const Shared<HttpCall> call = IsWebAddress(url) ? SendHttp({.url = url, .patience = kPatience}) : nullptr;
  co_await NextFrame();
  if (call) co_await call;
  std::string failure = "下载失败: url：" + url;
  if (call && call->Answer().Error().empty()) {
    const auto decoding =
        RunInBackground([suffix, bytes = call->Answer().body] { return Decode(suffix, bytes); });
    co_await decoding;
    try {
      content = Finish(*decoding);
    } catch (const TooLarge& error) {
      failure = std::string(error.what()) + ": " + url;
    } catch (const std::exception&) {  // something else came, such as a web page
    }
  }
  if (!content) LogError(failure);
  Dequeue(url, content);
  if (content) co_await Save(cachePath, call);
}

// All is tidy before the first callback, which may ask for the same address again.
void DownLoadAssetManager::Dequeue(const std::string& url, const Shared<SharedObject>& content) {
  const auto queue = downloadQueues.extract(url);
  if (!queue) return LogError("未找到匹配的请求信息 " + url);
  if (content) {
    const Shared<DownAssetInfo>& entry = webAssetDic[url] = Make<DownAssetInfo>(content);
    for (const WaiteDownCallData& waiter : queue.mapped()) entry->BindReference(waiter.bindObject);
  }
  for (const WaiteDownCallData& waiter : queue.mapped())
    if (waiter.bindObject && waiter.call) Guarded([&] { waiter.call(content.Get()); });
}

DESCRIBE(DownAssetInfo, SharedObject) {
  LOCALS(content);
  METHODS(BindReference, Retain, GetWeakReferenceCount, IsUnused, UnusedAsset);
}
DESCRIBE(DownLoadAssetManager, Component) {
  DescribeSingleton(d);
  METHODS(GetCatchPath, CheckAssetUnused, RemoveAsset);
  // Scripts name the class: "Texture" or "platform.Texture".
  METHOD("DownLoad", [](DownLoadAssetManager& self, std::string_view url, Ref<SceneObject> bindObject,
                        std::string_view className, DownLoadAssetManager::Callback callback) {
    const Type* type = Type::Find("platform::" + std::string(className));
    if (!type) type = TypeNamed(className);
    if (!type) throw std::invalid_argument("不支持的类型 " + std::string(className));
    self.DownLoad(url, bindObject, *type, callback);
  });
}
