#include "sdk/client/patch/game_patch.h"

#include <fmt/core.h>

#include <map>

#include "base/files.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "core/md5_utils.h"
#include "platform/device/browser.h"
#include "platform/device/device.h"
#include "platform/device/disk.h"
#include "platform/device/preferences.h"
#include "platform/device/version.h"
#include "sdk/client/download/patch_folder.h"
#include "sdk/client/log.h"
#include "sdk/client/patch/zip_helper.h"
#include "sdk/client/tools/tool_sdk.h"
#include "sdk/client/ui/dialogs.h"
#include "sdk/client/ui/notices.h"
#include "sdk/client/ui/text_codes.h"

using namespace platform;

namespace VandSpace {
namespace {

void OnForceUpdateCancelClick() {
  Log::i("user choose cancel force update, close app");
  RequestQuit();
}

void OnForceUpdateConfirmClick(const std::string& type, const std::string& version, const std::string& url) {
  Log::i("user choose confirm force update");
  if (type == GamePatchUpdateType::Download) {
    Log::i("type is download, start android download and install apk");
    return ToolSDK::GetInstance().DownloadAndInstallApk(version, url);
  }
  Log::i("type is web, close app and skip download url");
  OpenInBrowser(url);
  RequestQuit();
}

bool ForceUpdate(const Dictionary& data) {
  Log::i("check version force update");
  const std::string version = TextOf(data.at("force_update_version"));
  if (version.empty()) {
    Log::i("force version is empty, not need force update");
    return false;
  }
  const std::string url = TextOf(data.at("force_update_url")), type = TextOf(data.at("force_update_type")),
                    notice = TextOf(data.at("force_update_notice"));
  const bool outdated = Version::Parse(Device().appVersion) < Version::Parse(version);
  Log::i(fmt::format("cur version:{}", Device().appVersion));
  Log::i("force update version:" + version);
  Log::i(outdated ? "app need force update" : "app not need force update");
  if (!outdated) return false;

  VandDialog::Ask("FIND_NEW_VERSION:" + version, notice, VandTextCode::EXIT, VandTextCode::UPDATE,
                  &OnForceUpdateCancelClick, [=] { OnForceUpdateConfirmClick(type, version, url); });
  return true;
}

void LogFound(std::string_view main, std::string_view sub) {
  Log::i(fmt::format("find cur version hot update   main:{} sub:{}", main, sub));
}

}  // namespace

PatchUpdater::PatchUpdater(std::string_view list, std::string_view current, std::string_view backup)
    : Updater({list, PatchFolder::LIST_FILE_MD5_TAG, VandTextCode::GET_GAME_UPDATE_INFO_FAILED}),
      LIST_SETTING(current),
      LIST_SETTING_BACKUP(backup) {}

void PatchUpdater::ClearCache() {
  Preferences::DeleteKey(PatchFolder::LIST_FILE_MD5_TAG);
  Preferences::DeleteKey(PatchFolder::LOCAL_HOT_VERSION);
  DeleteFolder();
}

void PatchUpdater::InfoFail(std::string_view msg) {
  Log::w(msg);
  Updater::InfoFail(msg);
}

void PatchUpdater::OnInfoRequestFail(std::string_view errorMsg) {
  Log::w(fmt::format("OnGetHotUpdateFail{}", errorMsg));
  InfoFail(errorMsg);
}

bool PatchUpdater::ChooseVersion(const Dictionary& data) {
  if (ForceUpdate(data)) return false;
  const Dictionary& versions = data.at("hot_update_list");
  if (!versions.is_array()) throw std::invalid_argument("hot_update_list is no list");
  ChooseAmong(data.at("hot_update_url"), versions);
  return true;
}

void PatchUpdater::OnNoVersion() {
  Log::w("cur version is not have hot update");
  InfoSuc(0);
}

std::string PatchUpdater::BeginList() {
  const std::string url = ListUrl();
  Log::w("download list.setting");
  Log::w(url);
  return url;
}

void PatchUpdater::OnDownloadListSettingFail(std::string_view) {
  Log::w("OnDownloadListSettingFail: 下载补丁配置文件失败");
  GoOnWithoutPatches();
}

void PatchUpdater::GoOnWithoutPatches() {
  VandTips::Instance()->ShowTips(VandTextCode::CONGIF_FILE_DOWNLOAD_ERROR);
  InfoSuc(0);
}

void PatchUpdater::StartHotUpdate() {
  if (!cache_.IsInit()) return InfoFail("开始热更新之前，请先调用获取热更新信息接口");
  if (!needDownloadBeans.empty()) return StartDownload();
  Log::w("all patch file is download!!!");
  DownloadSuc();
}

void PatchUpdater::OnDownloadSuc(std::string_view path) {
  Guarded([this] {
    if (const std::optional<std::string> list = ReadFile(PatchFolder::Path(LIST_SETTING)))
      ReplaceFile(PatchFolder::Path(LIST_SETTING_BACKUP), *list);
  });
  Log::w(fmt::format("download patch suc,path={}", path));
  Preferences::SetString(PatchFolder::LOCAL_HOT_VERSION, cache_.GetHotVer());
  Preferences::Save();
  DownloadSuc();
}

void PatchUpdater::OnDownloadFail(std::string_view errMsg) {
  Log::w(fmt::format("download patch failed {}", errMsg));
  DownloadFail(errMsg);
}

// ---- updates by MD5 ----

GamePatchSDK::GamePatchSDK()
    : PatchUpdater("list-setting.txt", "list-setting.txt", "list-setting-backup.txt") {}

void GamePatchSDK::ChooseAmong(const Dictionary& cdns, const Dictionary& versions) {
  for (const Dictionary& entry : versions) {
    if (TextOf(entry.at("main")) != Device().appVersion) continue;
    const std::string sub = TextOf(entry.at("sub"));
    LogFound(Device().appVersion, sub);
    if (cache_.Init(cdns, sub) && ApplicationChanged("GamePatchCache")) ClearCache();
  }
}

void GamePatchSDK::OnDownloadListSettingSuc(std::string_view path) {
  Log::w(path);
  RememberApplication();
  RememberList(path);
  Preferences::Save();
  FindMissing(ParseListSetting(LIST_SETTING).value_or(DownloadBeans()), {this, &GamePatchSDK::OnMissing});
}

void GamePatchSDK::OnMissing(DownloadBeans missing) {
  needDownloadBeans = std::move(missing);
  InfoSuc(TotalSizeOf(needDownloadBeans));
}

// ---- updates by name ----

namespace {

// A finished file's MD5, in the preferences under the file's name. The server chooses those names, so a key
// that holds anything else is somebody else's.
struct DBUtl {
  static bool Holds(const std::string& key) { return TolvekCore::Misc::IsMd5(Preferences::GetString(key)); }
  static void Insert(const std::string& key, const std::string& md5) {
    if (Preferences::HasKey(key) && !Holds(key)) return;
    Preferences::SetString(key, md5);
    Preferences::Save();
  }
  static void Delete(const std::string& key) {
    if (Holds(key)) Preferences::DeleteKey(key);
  }
};

struct NamedBeans {  // a repeated name replaces the earlier line, in its place
  DownloadBeans beans;
  std::map<std::string, std::size_t> places;
};

NamedBeans ParseText(std::string_view text) {
  NamedBeans list;
  for (const std::string_view line : PatchFolder::LinesOf(text)) {
    try {
      std::optional<DownloadBean> bean = PatchFolder::BeanOfLine(line, 0);
      if (!bean) continue;
      const auto [place, isNew] = list.places.emplace(bean->name, list.beans.size());
      (isNew ? list.beans.emplace_back() : list.beans[place->second]) = std::move(*bean);
    } catch (const std::invalid_argument& error) {
      Log::e(fmt::format("parseListSetting:{}", error.what()));
    }
  }
  return list;
}

NamedBeans ParseListSettingToDic(const std::string& path) {
  const std::optional<std::string> text = ReadFile(path);
  if (!text) Log::i(path + " is not exist,so do not need download patch");
  return ParseText(text.value_or(""));
}

}  // namespace

GamePatchSDK2::GamePatchSDK2() : PatchUpdater("listsetting.zip", "listsetting", "list-setting-backup") {}

void GamePatchSDK2::ChooseAmong(const Dictionary& cdns, const Dictionary& versions) {
  for (const Dictionary& entry : versions) {
    const std::string sub = TextOf(entry.at("sub"));
    LogFound(TextOf(entry.at("main")), sub);
    if (sub.empty()) continue;
    cache_.Init(cdns, sub);
    return;
  }
}

std::string GamePatchSDK2::ListUrl() const {
  return fmt::format("{}/listsetting/{}/listsetting.zip", cache_.GetBaseCdn(), cache_.GetHotVer());
}

void GamePatchSDK2::OnDownloadListSettingSuc(std::string_view path) {
  Log::w(fmt::format("OnDownloadListSettingSuc:{}", path));
  if (RememberList(path)) Preferences::Save();
  Log::i("GetNeedDownloadPatch");
  VandZipHelper::Instance()->StartRoutine(Unpack(std::string(path)));
}

Routine GamePatchSDK2::Unpack(std::string list) {
  while (unpacking) co_await unpacking;  // two runs would mix their bytes in one file
  const auto unpacked = [self = Ref<GamePatchSDK2>(this)](std::string_view) {
    Log::i("GetNeedDownloadPatch unzip success");
    if (std::exchange(self->hasArrived_, false)) Guarded([&] { self->EndDownload(); });
    self->needDownloadBeans = self->GetNeedDownloadPatch();
    self->InfoSuc(TotalSizeOf(self->needDownloadBeans));
  };
  const auto failed = [self = Ref<GamePatchSDK2>(this)](std::string_view) {
    Log::w("listsetting.zip unzip failed");
    if (std::exchange(self->hasArrived_, false)) {
      self->isDowning = false;
      self->DownloadSuc();
    }
    self->GoOnWithoutPatches();
  };
  unpacking = VandZipHelper::Instance()->UnZipFiles({std::move(list)}, false, {}, unpacked, failed);
}

DownloadBeans GamePatchSDK2::GetNeedDownloadPatch() const {
  Log::i("webAllBeans:START ");
  NamedBeans web = ParseListSettingToDic(PatchFolder::Path(LIST_SETTING));
  Log::i(fmt::format("webAllBeans:{}", web.beans.size()));
  const NamedBeans backup = ParseListSettingToDic(PatchFolder::Path(LIST_SETTING_BACKUP));
  Log::i(fmt::format("backupAllBeans:{}", backup.beans.size()));
  const std::string packagedPath = GetFolders().packaged + "/listsetting";
  const std::optional<std::string> packagedText = ReadFile(packagedPath);
  const NamedBeans packaged = ParseText(packagedText.value_or(""));
  Log::i(packagedText ? fmt::format("localAllBeans:{}", packaged.beans.size()) : "downloadBeans err");

  for (const DownloadBean& old : backup.beans)
    if (!web.places.contains(old.name)) PatchFolder::DeleteFile(old.localPath);
  DownloadBeans needed;
  for (DownloadBean& bean : web.beans) {
    const bool arrived = DBUtl::Holds(bean.name) && FileLength(bean.localPath);
    if (arrived || backup.places.contains(bean.name) || packaged.places.contains(bean.name)) continue;
    bean.url = cache_.GetBaseCdn() + "/" + bean.name;
    needed.push_back(std::move(bean));
  }
  Log::i(fmt::format("downloadBeans:{}", needed.size()));
  if (!packagedText) Log::e("cannot read " + packagedPath);
  return needed;
}

void GamePatchSDK2::StartDownload() {
  if (isDowning) {
    Log::w("file isdowning");
    return InfoFail("正在下载！");
  }
  isDowning = true;  // set first: Download reports progress at once
  isDowning = Download(needDownloadBeans);
}

void GamePatchSDK2::OnDownloadFileSuc(const DownloadBean& bean) { DBUtl::Insert(bean.name, bean.md5); }

void GamePatchSDK2::OnDownloadSuc(std::string_view) {
  if (unpacking)
    hasArrived_ = true;  // of a half list the rest would be deleted
  else
    EndDownload();
}

void GamePatchSDK2::EndDownload() {
  isDowning = false;
  needDownloadBeans = GetNeedDownloadPatch();
  std::erase_if(needDownloadBeans, [](const DownloadBean& bean) { return IsFile(bean.localPath); });
  if (!needDownloadBeans.empty()) return DownloadSuc();  // a list that has come meanwhile names more files
  PatchUpdater::OnDownloadSuc(GetCacheDir());
  for (const DownloadBean& bean : ParseListSettingToDic(PatchFolder::Path(LIST_SETTING_BACKUP)).beans)
    DBUtl::Delete(bean.name);
  Preferences::Save();
}

void GamePatchSDK2::OnDownloadFail(std::string_view errMsg) {
  isDowning = false;
  PatchUpdater::OnDownloadFail(errMsg);
}

}  // namespace VandSpace
