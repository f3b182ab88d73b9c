/*
 * Turns the lists and fetched texts of UpdateCheckStep into one plan of moves and deletions, then
 * carries it out in the background. New bundles are moved from the waiting folder, where they lie
 * under their hash names; the database and version text are still in memory and are first written
 * there too.
 */
#include "update/hotupdate/combine_step.h"

#include <utility>
#include <vector>

#include "assets/bundle/downloads_plan.h"
#include "base/files.h"
#include "platform/device/delete_folder.h"
#include "update/hotupdate/check_step.h"
#include "update/hotupdate/manager.h"
#include "update/hotupdate/md5_map.h"

namespace Engine::Bundle::Update::Steps {

void CombineDiffsStep::Execute() {
  const UpdateCheckStep& check = *manager->GetStep<UpdateCheckStep>();
  const std::string waiting(BundleUpdateManager::kDownloaded);
  DownloadsPlan plan{.splitBundleInfo = check.SplitBundleInfo()};
  for (const UpdateCheckStep::UpdateItemInfo& item : check.UpdateBundles)
    plan.moves.push_back({waiting + item.FileName(), InstalledFile(item.BundleName)});
  for (const std::string& name : check.ExpireBundles) plan.deletions.push_back(InstalledFile(name));

  std::vector<std::pair<std::string, std::string>> files;  // names and bytes
  if (check.HasNewDatabase) {
    files = {{std::string(BundleDatabase::DatabasePath), check.RemoteDBData},
             {std::string(BundleDatabase::VersionPath), check.RemoteVersionText}};
  }
  for (const auto& [name, bytes] : files) plan.moves.push_back({waiting + name, name});

  const auto install = [plan, files, folder = manager->downloadedTempDirectory] {
    platform::AwaitDeletions();  // earlier downloads may still fill the disk
    for (const auto& [name, bytes] : files) platform::ReplaceFile(folder + name, bytes);
    // Written only after the database and version text are on disk, since CarryOut works from the
    // written plan, and UpdateCheckStep runs it too before a new check.
    plan.Write();
    DownloadsPlan::CarryOut();
  };
  ChangeDownloads(install, [this] { SetCompleted(); });
}

}  // namespace Engine::Bundle::Update::Steps
