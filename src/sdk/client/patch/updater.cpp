#include "sdk/client/patch/updater.h"

#include <fmt/core.h>

#include <algorithm>
#include <memory>

#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "core/md5_utils.h"
#include "platform/device/background.h"
#include "platform/device/device.h"
#include "platform/device/disk.h"
#include "platform/device/preferences.h"
#include "sdk/client/download/patch_folder.h"
#include "sdk/client/log.h"
#include "sdk/client/net/envelope.h"
#include "sdk/client/net/network.h"
#include "sdk/client/patch/listed_files.h"

using namespace platform;

namespace VandSpace {

bool GamePatchCache::Init(const Dictionary& cdns, std::string hotVersion) {
  if (!cdns.is_array() || cdns.empty()) {
    Log::e("cdn地址无效！");
    return false;
  }
  ++requestCount;
  for (const Dictionary& cdn : cdns) {
    std::string address = TextOf(cdn);
    if (address.empty()) continue;
    if (address.ends_with('/')) address.pop_back();
    baseCdns.push_back(std::move(address));
  }
  hotVer = std::move(hotVersion);
  return true;
}

const std::string& GamePatchCache::GetBaseCdn() const {
  const std::size_t turn = baseCdns.empty() ? 0 : requestCount % baseCdns.size();
  return baseCdns.at(turn == 0 ? 0 : turn - 1);
}

std::string Updater::GetCacheDir() { return PatchFolder::Path(); }

void Updater::Ask(const std::string& url) {
  VandNetwork::Instance()->DoGet(url, {this, &Updater::OnInfo}, {this, &Updater::OnInfoRequestFail}, true,
                                 true);
}

void Updater::OnInfo(std::string_view result) {
  OnInfoReply(result);
  const VandNetworkBean reply = VandNetworkBean::Parse(result);
  if (!reply.IsSuccess()) return InfoFail(reply.Msg);
  std::string list;
  try {
    if (!ChooseVersion(reply.Data)) return;
    list = PatchFolder::Path(policy_.list);
  } catch (const std::exception& error) {
    Log::e(error);
    return InfoFail(policy_.unreadableReply);
  }
  if (!cache_.IsInit()) return OnNoVersion();
  VandNetwork::Instance()->DoDownload(BeginList(), list, {}, {this, &Updater::OnDownloadListSettingSuc},
                                      {this, &Updater::OnDownloadListSettingFail});
}

bool Updater::Download(DownloadBeans beans) {
  return VandNetwork::Instance()->MultiDownload(
      std::make_shared<DownloadTask>("", std::move(beans),
                                     DownloadTask::Callbacks{{this, &Updater::OnDownloadSuc},
                                                             {this, &Updater::OnDownloadProgress},
                                                             {this, &Updater::OnDownloadFail},
                                                             {this, &Updater::OnDownloadFileSuc}}));
}

std::string Updater::GetSettingUrl() const {
  return GetPatchUrl(fmt::format("list.settings?time={}", UnixMilliseconds()));
}

std::string Updater::GetPatchUrl(std::string_view name) const {
  return fmt::format("{}/{}/{}/GameRes/{}", cache_.GetBaseCdn(), Device().appVersion, cache_.GetHotVer(),
                     name);
}

bool Updater::ApplicationChanged(std::string_view owner) const {
  const std::string stored = Preferences::GetString(PatchFolder::Local_Version);
  Log::i("cache version:" + stored);
  Log::i("Application.version:" + Device().appVersion);
  if (stored == Device().appVersion) return false;
  Log::i(fmt::format("{} version not same，delete all patch file ", owner));
  return true;
}

void Updater::RememberApplication() {
  Preferences::SetString(PatchFolder::Local_Version, Device().appVersion);
}

std::optional<DownloadBeans> Updater::ParseListSetting(std::string_view name,
                                                       std::string_view complaint) const {
  const std::optional<std::string> text = ReadFile(PatchFolder::Path(name));
  if (!text) {
    Log::i("list.setting is not exist,so do not need download patch");
    return std::nullopt;
  }
  DownloadBeans beans;
  for (const std::string_view line : PatchFolder::LinesOf(*text)) {
    try {
      std::optional<DownloadBean> bean = PatchFolder::BeanOfLine(line, 1);
      if (!bean) throw std::invalid_argument("too few fields: " + std::string(line));
      bean->url = GetPatchUrl(bean->name);
      beans.push_back(std::move(*bean));
    } catch (const std::invalid_argument& error) {
      if (!complaint.empty()) Log::e(complaint);
      Log::e(error);
    }
  }
  return beans;
}

void Updater::FindMissing(DownloadBeans listed, FoundMissing found) {
  VandNetwork::Instance()->StartRoutine(LookForMissing(std::move(listed), std::move(found)));
}

Routine Updater::LookForMissing(DownloadBeans listed, FoundMissing found) {
  const std::string record = PatchFolder::Path(policy_.list) + ".verified";
  const auto search =
      RunInBackground([listed = std::move(listed), record] { return FindListed(listed, record); });
  co_await search;
  const ListedFiles files = search->Result();
  if (files.recordIsNew) Guarded([&] { ReplaceFile(record, files.record); });
  for (const DownloadBean& bean : files.missing) Guarded([&] { MakeRoomFor(bean); });
  found(files.missing);
}

void Updater::MakeRoomFor(const DownloadBean& bean) const {
  const std::optional<std::int64_t> length = FileLength(bean.localPath);
  if (length == bean.size) LogInfo(bean.name + " MD5改变，添加进入下载列表");
  if (length >= bean.size || LIST_FILE_MODIFY) PatchFolder::DeleteFile(bean.localPath);
}

void Updater::DeleteFolder() {
  VandNetwork::Instance()->CancelDownload();
  PatchFolder::Delete();
}

std::optional<std::string> Updater::RememberList(std::string_view path) {
  std::string md5 = TolvekCore::Misc::Md5Sum().AddFile(std::string(path)).Finish();
  if (md5 == Preferences::GetString(policy_.listMd5Key)) return std::nullopt;
  LIST_FILE_MODIFY = true;
  Preferences::SetString(policy_.listMd5Key, md5);
  return md5;
}

void Updater::AddListener(GamePatchListener* listener) {
  if (listener && !std::ranges::count(externalListenerList, listener))
    externalListenerList.push_back(listener);
}

void Updater::InfoSuc(std::int64_t totalSize) {
  Tell([&](GamePatchListener& to) { to.OnGetGamePatchInfoSuc(GetCacheDir(), totalSize); });
}

void Updater::InfoFail(std::string_view msg) {
  Tell([&](GamePatchListener& to) { to.OnGetGamePatchInfoFail(msg); });
}

void Updater::OnDownloadProgress(std::int64_t curSize, std::int64_t totalSize, std::int64_t speed) {
  Tell([&](GamePatchListener& to) { to.OnDownloadGamePatching(curSize, totalSize, speed); });
}

void Updater::DownloadSuc() {
  Tell([&](GamePatchListener& to) { to.OnDownloadGamePatchSuc(GetCacheDir()); });
}

void Updater::DownloadFail(std::string_view msg) {
  Tell([&](GamePatchListener& to) { to.OnDownloadGamePatchFail(msg); });
}

}  // namespace VandSpace
