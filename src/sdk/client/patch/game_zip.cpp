#include "sdk/client/patch/game_zip.h"

#include <fmt/core.h>

#include <algorithm>
#include <filesystem>

#include "base/json_tree.h"
#include "core/string_utils.h"
#include "core/text.h"
#include "platform/device/disk.h"
#include "platform/device/preferences.h"
#include "platform/device/zip.h"
#include "sdk/client/download/patch_folder.h"
#include "sdk/client/log.h"
#include "sdk/client/patch/zip_helper.h"
#include "sdk/client/ui/text_codes.h"

using namespace platform;

namespace VandSpace {
namespace {

constexpr std::string_view LIST_SETTING = "zip_list_setting.txt", LIST_FILE_MD5_TAG = "zip_list_md5";

// The archives in the patch folder that aren't recorded as unpacked.
std::vector<std::string> ArchivesToUnpack() {
  const std::string record = Preferences::GetString(PatchFolder::DECOMPRESSED_FILES_TAG);
  const std::vector<std::string_view> unpacked = TolvekCore::Split(record, "|");
  std::vector<std::string> archives;
  for (const auto& file : std::filesystem::directory_iterator(PatchFolder::Path())) {
    const std::string name = file.path().filename();
    if (file.is_regular_file() && TolvekCore::StringUtils::IEndsWith(name, ".zip") &&
        !std::ranges::count(unpacked, name))
      archives.push_back(file.path());
  }
  std::ranges::sort(archives);
  return archives;
}

bool IsReadable(const std::string& archive) try {
  const ZipReader reader(archive);
  return true;
} catch (const ZipError&) {
  return false;
}

}  // namespace

GameZipSDK::GameZipSDK()
    : Updater({LIST_SETTING, LIST_FILE_MD5_TAG, VandTextCode::GET_GAME_ZIP_UPDATE_INFO_FAILED}) {}

void GameZipSDK::ClearCache() {
  Preferences::SetString(LIST_FILE_MD5_TAG, "");
  DeleteFolder();
}

void GameZipSDK::GetGameZipInfo(const std::string& url, std::string resourceVersion) {
  version = std::move(resourceVersion);
  Ask(url);
}

void GameZipSDK::OnInfoReply(std::string_view result) {
  Log::i(fmt::format("OnInnerGetGameZipInfoSuc {}", result));
}

bool GameZipSDK::ChooseVersion(const Dictionary& data) {
  if (cache_.Init(data.at("hot_update_url"), version) && ApplicationChanged("GameZipCache")) ClearCache();
  return true;
}

void GameZipSDK::InfoFail(std::string_view msg) {
  Log::i(fmt::format("get GameRes info failed {}", msg));
  Updater::InfoFail(msg);
}

void GameZipSDK::OnDownloadListSettingSuc(std::string_view path) {
  Log::i(fmt::format("OnDownloadListSettingSuc {}", path));
  RememberApplication();
  if (const auto md5 = RememberList(path)) Preferences::SetString(PatchFolder::DECOMPRESSED_FILES_TAG, *md5);
  Preferences::Save();

  std::optional<DownloadBeans> listed = Listed();
  if (!listed) return InfoFail("list.setting 文件错误");
  FindMissing(std::move(*listed), {this, &GameZipSDK::TellSize});
}

void GameZipSDK::TellSize(DownloadBeans missing) {
  std::int64_t total = TotalSizeOf(missing);
  Log::i(fmt::format("需下载zip包大小={}  存储路径：{}", total, GetCacheDir()));
  const bool recorded = !Preferences::GetString(PatchFolder::DECOMPRESSED_FILES_TAG).empty();
  if (total < 1 && recorded && !ArchivesToUnpack().empty())
    total = TotalSizeOf(Listed().value_or(DownloadBeans()));
  InfoSuc(total);
}

std::optional<DownloadBeans> GameZipSDK::Listed() const {
  return ParseListSetting(LIST_SETTING, "list.settings 解析出错");
}

void GameZipSDK::StartDownloadZip() {
  if (!cache_.IsInit()) return OnDownloadFail("未获取大小包信息");
  std::optional<DownloadBeans> listed = Listed();
  if (!listed) return OnDownloadFail("解析文件异常");
  FindMissing(std::move(*listed), {this, &GameZipSDK::Fetch});
}

void GameZipSDK::Fetch(DownloadBeans missing) {
  if (missing.empty()) return OnDownloadSuc(GetCacheDir());
  // What comes anew is to be unpacked anew.
  Preferences::SetString(PatchFolder::DECOMPRESSED_FILES_TAG, Preferences::GetString(LIST_FILE_MD5_TAG));
  Preferences::Save();
  Download(std::move(missing));
}

void GameZipSDK::OnDownloadFail(std::string_view errMsg) {
  Log::i(fmt::format("download GameRes zip failed {}", errMsg));
  DownloadFail(errMsg);
}

void GameZipSDK::OnDownloadSuc(std::string_view) {
  DownloadSuc();
  VandZipHelper::Instance()->StartRoutine(DoUnZip());
}

Routine GameZipSDK::DoUnZip() {
  TellOfUnpacking([](GameZipListener& to) { to.OnResStartDecompress(); });
  while (unpacking) co_await unpacking;  // two runs would mix their bytes in one file
  const DownloadBeans listed = Listed().value_or(DownloadBeans());
  std::vector<std::string> archives;
  for (std::string& archive : ArchivesToUnpack())
    if (std::ranges::count(listed, archive, &DownloadBean::localPath) || IsReadable(archive))
      archives.push_back(std::move(archive));
    else
      PatchFolder::DeleteFile(archive);  // damaged, and not listed, so it won't be downloaded again
  if (archives.empty()) {
    Log::i("没有文件需要解压");
    co_return OnCompleted(GetCacheDir());
  }
  unpacking = VandZipHelper::Instance()->UnZipFiles(std::move(archives), false, {this, &GameZipSDK::OnIng},
                                                    {this, &GameZipSDK::OnCompleted},
                                                    {this, &GameZipSDK::OnException});
}

void GameZipSDK::OnIng(std::int64_t decomSize, std::int64_t totalSize) {
  TellOfUnpacking([&](GameZipListener& to) { to.OnResDecompressIng(decomSize, totalSize); });
}

void GameZipSDK::OnCompleted(std::string_view path) {
  TellOfUnpacking([&](GameZipListener& to) { to.OnResDecompressSuc(path); });
}

void GameZipSDK::OnException(std::string_view msg) {
  TellOfUnpacking([&](GameZipListener& to) { to.OnResDecompressFail(msg); });
}

}  // namespace VandSpace
