/*
 * Compares the offered release with what the game loads, and lists the bundles to download and
 * those to delete. A check settles the folders, reads the versions, fetches the target's database
 * and version text, judges each bundle, and looks for copies left waiting by an earlier run. The
 * paths that don't fail meet in CheckUpdate, which ends the update, completes the step or asks for
 * confirmation. A new check makes earlier confirmations void.
 */
#include "update/hotupdate/check_step.h"

#include <fmt/core.h>

#include <algorithm>
#include <filesystem>
#include <memory>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "assets/bundle/downloads_plan.h"
#include "assets/bundle/paths.h"
#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/md5.h"
#include "platform/assets/object_archive.h"
#include "platform/device/background.h"
#include "platform/device/delete_folder.h"
#include "platform/device/disk.h"
#include "update/hotupdate/manager.h"
#include "update/hotupdate/md5_map.h"

namespace Engine::Bundle::Update::Steps {

using namespace platform;
namespace fs = std::filesystem;

static Md5Map LoadMd5Map(const std::string& path) { return Md5Map(ObjectArchive::Open(path)); }

// Returns the names of the `listed` files in `folder` that are whole, and deletes all others.
static std::unordered_set<std::string> KeepUsable(
    const std::string& folder, const std::unordered_map<std::string, std::uint32_t>& listed) {
  std::unordered_set<std::string> usable;
  // A missing folder sets this code and gives an empty loop instead of an exception.
  std::error_code absent;
  const std::stop_token end = BackgroundEnds();  // the program's end must not wait for gigabytes
  for (const fs::directory_entry& entry : fs::directory_iterator(folder, absent)) {
    // The set is then incomplete, and the files not reached stay on disk.
    if (end.stop_requested()) break;
    Guarded([&] {
      const std::string path = entry.path(), name = entry.path().filename();
      const auto item = listed.find(name);
      // The cheap length test comes first, so only a file of the right size is read for its hash.
      // The expected MD5 is the file's own name without the extension, as FileName builds it.
      const bool isUsable = item != listed.end() && FileLength(path) == item->second &&
                            HasMd5(path, entry.path().stem().string(), end);
      isUsable ? void(usable.insert(name)) : void(fs::remove_all(path));
    });
  }
  return usable;
}

// Deletes partial downloads, except those of `listed` files, whose transfers resume.
static void DropOtherDrafts(const std::string& folder,
                            const std::unordered_map<std::string, std::uint32_t>& listed) {
  std::error_code absent;
  for (const fs::directory_entry& entry : fs::directory_iterator(folder, absent)) {
    const std::string path = entry.path(), name = entry.path().filename();
    if (!listed.contains(name) || !IsFile(path)) Guarded([&] { fs::remove_all(path); });
  }
}

static bool IsInstalled(const BundleInfo& bundle) {
  return FileLength(GetFolders().persistent + "/" + InstalledFile(bundle.Name())).has_value();
}

static bool Names(std::string_view versionText, const Version& version) try {
  return BundlePathUtils::VersionIn(versionText) == version;
} catch (const std::invalid_argument&) {
  return false;
}

// ---- versions ----

void UpdateCheckStep::Execute() {
  // A broken release may have been replaced by another, so a retry asks for the versions first.
  if (std::exchange(isRetry_, true))
    return manager->GetStep<DownloadConfigrationStep>()->Renew([this] { Check(); });
  Check();
}

void UpdateCheckStep::Check() {
  const auto prepare = [received = manager->downloadingTempDirectory,
                        waiting = manager->downloadedTempDirectory] {
    DownloadsPlan::CarryOut();  // a set that is half changed can't be compared
    DeleteIfReadOnly(received);
    DeleteIfReadOnly(waiting);
  };
  // A confirmation handed out by an earlier check holds the old number and stops working here.
  ++checks_;
  ChangeDownloads(prepare, [this] { CheckVersions(); });
}

void UpdateCheckStep::CheckVersions() {
  // A check can run more than once, so nothing of the last comparison may stay: an early
  // CheckUpdate ends the update only if both lists are empty and the flag is false.
  UpdateBundles.clear();
  ExpireBundles.clear();
  HasNewDatabase = false;
  const UpdateConfig& config = manager->GetStep<DownloadConfigrationStep>()->RemoteConfig;
  const PlatformUpdateConfig* entry = GetPlatformConfig(config);
  if (!entry) {
    LogError("未找到平台更新数据" + manager->Token + "\nEngine.Bundle.Update.Steps.DownloadConfigrationStep");
    return SetFailed(Failure::NotFoundUpldatePlatform);
  }
  // A copy, since the entry lies in RemoteConfig, which Renew can replace; IsStillOffered later
  // compares the two.
  PlatformConfig = *entry;
  LogInfo(fmt::format("执行UpdateCheckStep, 内部热更新目录:{0}\nPlatformConfig:{1}", manager->RemoteUpdateUrl,
                      ToJson(*entry)));
  // After an odd number of failed fetches this is the backup address, if the entry has one.
  ResUpdateUrl = entry->ResourceBase(manager->RemoteUpdateUrl, dbGetErrorCount);

  const std::string localDatabase = ReadLocalVersions();
  if (!BundlePathUtils::Exit(localDatabase)) {
    LogError("无法找到:" + localDatabase);
    return SetFailed(Failure::Unknown, entry->Version);
  }
  if (!config.Enable || !entry->Enable) return CheckUpdate();

  const std::optional<Version> offered = Version::TryParse(entry->Version);
  if (!offered) {
    LogError("远程版本格式错误:" + entry->Version);
    return SetFailed(Failure::VersionsFormatFailed, entry->Version);
  }
  RemoteVersion = *offered;
  ChooseTarget() ? FetchTarget(localDatabase) : CheckUpdate();
}

const PlatformUpdateConfig* UpdateCheckStep::GetPlatformConfig(const UpdateConfig& remoteConfig) const {
  return remoteConfig.FindPlatform(manager->Token);
}

bool UpdateCheckStep::IsStillOffered() const {
  const UpdateConfig& config = manager->GetStep<DownloadConfigrationStep>()->RemoteConfig;
  const PlatformUpdateConfig* entry = GetPlatformConfig(config);
  return config.Enable && entry && *entry == PlatformConfig;
}

// All three versions start as that of the database in use, so a check that stops before choosing a
// target shows no change of version.
std::string UpdateCheckStep::ReadLocalVersions() {
  Version installed;
  BundlePathUtils::GetVersions(BuiltInVersion, installed);
  // A downloaded database counts even when it is older than the packaged one, as after a rollback.
  const std::string database = BundlePathUtils::GetDatabasePath(false);
  const bool isPackaged = database == BundlePathUtils::GetDatabasePath(true);
  RemoteVersion = CheckTargetVersion = LocalUpdateCheckVersion = isPackaged ? BuiltInVersion : installed;
  LogInfo(fmt::format("包内版本号:{0}\n外部版本号:{1}\n远程版本号:{2}\n分离包版本号:{3} ",
                      BuiltInVersion.ToString(), installed.ToString(), PlatformConfig.Version,
                      BundlePathUtils::GetSplitBundleInfo()));
  return database;
}

std::string UpdateCheckStep::SplitBundleInfo() const {
  return BundlePathUtils::FormatSplitBundleInfo(CheckTargetVersion, LanguageTextPackage,
                                                LanguageMusicPackage);
}

// A target is complete if its version is in use and the recorded split bundles match. Example with
// 1.2.0 in use: an offer of 1.3.0 gives true. An offer of 1.1.0 gives true only if Backable is
// set; otherwise the target returns to 1.2.0, which is fetched only when it isn't complete and its
// split bundles may be lacking.
bool UpdateCheckStep::ChooseTarget() {
  const auto isComplete = [this] {
    return CheckTargetVersion == LocalUpdateCheckVersion &&
           BundlePathUtils::GetSplitBundleInfo() == SplitBundleInfo();
  };
  CheckTargetVersion = RemoteVersion;
  if (isComplete()) return false;
  LogWarning(fmt::format("热更检查 远程版本:{0}, 本地版本:{1}, 允许回退:{2}, 是否剔除分离包:{3}",
                         RemoteVersion.ToString(), LocalUpdateCheckVersion.ToString(),
                         PlatformConfig.Backable ? "True" : "False",
                         IsRemoveSeparatePackage ? "True" : "False"));
  if (RemoteVersion > LocalUpdateCheckVersion || PlatformConfig.Backable) return true;
  CheckTargetVersion = LocalUpdateCheckVersion;
  return !isComplete() && MayLackSplitBundles();
}

bool UpdateCheckStep::MayLackSplitBundles() const {
  if (IsRemoveSeparatePackage) return true;
  // The application has the split bundles of every language, but a downloaded version may need newer ones.
  // They are checked when SplitBundleInfo names other languages, or is in doubt.
  const auto languages = [](std::string_view record) {
    // Everything from the first comma on; a record without a comma gives an empty text.
    return std::string(record.substr(std::min(record.find(','), record.size())));
  };
  const std::string last = BundlePathUtils::GetSplitBundleInfo();
  return !last.empty() && languages(last) != languages(SplitBundleInfo());
}

// Both files are requested at once and may come in either order; the count reaches zero with the
// second, which starts the comparison. The callbacks hold the shared Run and copies of the texts
// they need, because they can outlive this call.
void UpdateCheckStep::FetchTarget(const std::string& localDbBundlePath) {
  struct Run {  // late answers count for this run, not for the next
    int missing = 2;
    bool failed = false;
  };
  const auto run = std::make_shared<Run>();
  const auto fetch = [&](std::string_view name, std::string* into) {
    const std::string url = fmt::format("{}/{}/{}", ResUpdateUrl, CheckTargetVersion.ToString(), name);
    GetRemoteDataAsync(url, [=, this](std::optional<std::string_view> data, int status) {
      // When both fetches fail, only the first failure is handled. Otherwise dbGetErrorCount would
      // rise by two, and the next check would use the same address again.
      if (run->failed) return;
      if (!data) {
        run->failed = true;
        return TargetRefused(url, status);
      }
      *into = *data;
      if (--run->missing == 0 && StartCollectCompareDiff(localDbBundlePath)) SortWaitingFiles();
    });
  };
  fetch(BundleDatabase::DatabasePath, &RemoteDBData);
  fetch(BundleDatabase::VersionPath, &RemoteVersionText);
}

void UpdateCheckStep::TargetRefused(const std::string& url, int status) {
  if (IsGone(status) && KeepPlayed()) return;
  // ResourceBase alternates by this count: after one failure the next check tries the backup path,
  // after two the usual one again.
  ++dbGetErrorCount;
  SetFailed(Failure::DownloadDBFailed, url);
}

// Called when the server lacks the target. If that is the version being played, the player keeps it.
// SplitBundleInfo stays as it is, so the next start asks again.
bool UpdateCheckStep::KeepPlayed() {
  if (CheckTargetVersion != LocalUpdateCheckVersion) return false;
  // Nothing has been compared yet, so the lists are empty and this ends the update without an
  // error.
  CheckUpdate();
  return true;
}

// ---- the difference ----

bool UpdateCheckStep::StartCollectCompareDiff(const std::string& localDbBundlePath) {
  if (!Names(RemoteVersionText, CheckTargetVersion)) {
    LogError("the version text of " + CheckTargetVersion.ToString() + " doesn't name it");
    // Some servers answer a missing file with a page and status 200.
    if (!KeepPlayed()) SetFailed(Failure::ParseDBFailed);
    return false;
  }
  std::optional<Md5Map> remote;
  try {
    remote.emplace(ObjectArchive::FromBytes(RemoteDBData)).Check();
  } catch (const std::exception& error) {
    LogError(error.what());
    SetFailed(Failure::ParseDBFailed);
    return false;
  }
  const std::string packagedPath = BundlePathUtils::GetDatabasePath(true);
  const Md5Map packaged = LoadMd5Map(packagedPath);
  if (localDbBundlePath == packagedPath) {
    Compare(*remote, packaged, packaged);
  } else if (!Guarded([&] { Compare(*remote, packaged, LoadMd5Map(localDbBundlePath)); })) {
    // The new check also empties the lists that Compare may have half filled. False keeps the
    // caller from going on with this run.
    BundlePathUtils::ClearExternalVersion();  // an unreadable database can't be played either
    Check();
    return false;
  }
  const bool hasChanges = !UpdateBundles.empty() || !ExpireBundles.empty();
  // The version in use can need its database again, when bundles change and the local bytes differ
  // from the fetched ones. The test for changes stands first, so that the file isn't read without
  // need.
  HasNewDatabase = CheckTargetVersion != LocalUpdateCheckVersion ||
                   (hasChanges && ReadFile(localDbBundlePath) != RemoteDBData);
  // The record is written here only when nothing at all differs; without it, ChooseTarget would
  // find the same target incomplete again.
  return hasChanges || HasNewDatabase || RecordAsComplete();
}

bool UpdateCheckStep::RecordAsComplete() {
  try {
    BundlePathUtils::SetSplitBundleInfo(CheckTargetVersion, LanguageTextPackage, LanguageMusicPackage);
  } catch (const std::exception& error) {
    LogError(error.what());
    SetFailed(FailureOfFile(error));
    return false;
  }
  return true;
}

// One match is enough. For a player with text 1 and music 0, a bundle with text 1 and music 7 is
// needed, and one with text 2 and music 3 isn't. A -1 in either field of the bundle makes it
// needed for everyone.
bool UpdateCheckStep::NeededSplitBundle(const BundleInfo& bundleInfo) const {
  const int text = bundleInfo.languageTextPackage, music = bundleInfo.languageMusicPackage;
  return text == LanguageTextPackage || music == LanguageMusicPackage || text == -1 || music == -1;
}

// Looks up the bundle's hash and name in the database in use and in the packaged one. A hit says
// only that the database lists the bundle; IsInstalled tells whether its file is in the persistent
// folder. So Keep needs no work, Expire gives up a downloaded copy, and Download fetches the file.
UpdateCheckStep::Verdict UpdateCheckStep::Judge(const BundleInfo& bundle, std::string_view md5,
                                                const Md5Map& packaged, const Md5Map& local) const {
  const auto dropInstalled = [&] { return IsInstalled(bundle) ? Verdict::Expire : Verdict::Keep; };
  const BundleInfo* unchanged = local.Find(md5, bundle.Name());
  const BundleInfo* shipped = packaged.Find(md5, bundle.Name());
  // Going back to a packaged bundle needs the new database, even without a file to delete.
  const auto usePackaged = [&] { return unchanged ? dropInstalled() : Verdict::Expire; };
  if (!bundle.SplitBundle()) {
    // A bundle that used to be split may be listed locally without ever having come to this phone.
    if (unchanged && (!unchanged->SplitBundle() || IsInstalled(bundle))) return Verdict::Keep;
    // The packaged database can list split bundles that the application came without.
    const bool inPackage = shipped && !(shipped->SplitBundle() && IsRemoveSeparatePackage);
    return inPackage ? usePackaged() : Verdict::Download;
  }
  // An outdated copy is deleted: it would pass for current when the player chooses its language again.
  if (!NeededSplitBundle(bundle)) return unchanged ? Verdict::Keep : dropInstalled();
  if (!IsRemoveSeparatePackage && shipped) return usePackaged();
  // Being listed is not enough here: a split bundle of a language that the player hadn't chosen is
  // listed without a file.
  return unchanged && IsInstalled(bundle) ? Verdict::Keep : Verdict::Download;
}

// The first loop judges what the target has, the second expires names that it no longer has. With
// ordinary bundles outside the package, local A, B, C and remote A, changed B, D give downloads of
// B and D, and C expires. The old B isn't expired, since its name is still in the target.
void UpdateCheckStep::Compare(const Md5Map& remote, const Md5Map& packaged, const Md5Map& local) {
  std::unordered_set<std::string_view> remoteNames;
  remoteNames.reserve(std::size_t(remote.Count()));
  for (int i = 0; i < remote.Count(); ++i) {
    const BundleInfo& bundle = remote.Bundle(i);
    remoteNames.insert(bundle.Name());
    const Verdict verdict = Judge(bundle, remote.Md5(i), packaged, local);
    if (verdict == Verdict::Expire) ExpireBundles.emplace_back(bundle.Name());
    if (verdict != Verdict::Download) continue;
    UpdateBundles.push_back({remote.Md5(i), remote.Size(i), std::string(bundle.Name())});
  }
  for (int i = 0; i < local.Count(); ++i)
    if (const std::string_view name = local.Bundle(i).Name(); !remoteNames.contains(name))
      ExpireBundles.emplace_back(name);
}

// Deletes files that an interrupted update has left and this one can't use, before anything is downloaded:
// they may be what fills the disk.
void UpdateCheckStep::SortWaitingFiles() {
  std::unordered_map<std::string, std::uint32_t> listed;
  for (const UpdateItemInfo& item : UpdateBundles) listed.emplace(item.FileName(), item.Size);
  // The worker gets its own list of names and sizes; UpdateBundles is marked only in the callback,
  // once the work is done.
  const auto sorting =
      RunInBackground([listed = std::move(listed), waiting = manager->downloadedTempDirectory,
                       unfinished = manager->downloadingTempDirectory] {
        Guarded([&] { DropOtherDrafts(unfinished, listed); });
        return KeepUsable(waiting, listed);
      });
  When([sorting] { return sorting->IsDone(); },
       [this, sorting] {
         for (UpdateItemInfo& item : UpdateBundles)
           item.Downloaded = sorting->Result().contains(item.FileName());
         CheckUpdate();
       });
}

void UpdateCheckStep::CheckUpdate() {
  std::uint64_t done = 0, remaining = 0;
  for (const UpdateItemInfo& item : UpdateBundles) (item.Downloaded ? done : remaining) += item.Size;
  LogInfo(fmt::format(
      "检查到{0}个资源需要热更, 需要删除的资源:{1}个, 当前已下载:{2:.1f}m, 还需要下载:{3:.1f}m",
      UpdateBundles.size(), ExpireBundles.size(), float(done) / 1024 / 1024, float(remaining) / 1024 / 1024));
  if (UpdateBundles.empty() && ExpireBundles.empty() && !HasNewDatabase) return InterruptComplete();
  // With every bundle already waiting, or with no one to ask, the step completes without a
  // confirmation.
  if (remaining == 0 || !manager->OnUpdateConfirm) return SetCompleted();

  // The click counts only while checks_ has the value stored with it. Stored as 1, the first click
  // raises the count to 2, so a second finds 1 against 2 and does nothing. The owner is tested
  // before the step's own count is read.
  manager->OnUpdateConfirm(LocalUpdateCheckVersion, CheckTargetVersion, remaining, int(UpdateBundles.size()),
                           [this, owner = Ref<BundleUpdateManager>(manager), check = checks_] {
                             // A second or late click must not skip a step.
                             if (!owner || check != checks_) return;
                             ++checks_;
                             owner->RunForStep([this] { SetCompleted(); });
                           });
}

}  // namespace Engine::Bundle::Update::Steps
