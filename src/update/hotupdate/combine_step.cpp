#include "update/hotupdate/combine_step.h"

#include "assets/bundle/downloads_plan.h"
#include "base/files.h"
#include "base/log.h"
#include "update/hotupdate/check_step.h"
#include "update/hotupdate/manager.h"
#include "update/hotupdate/md5_map.h"

namespace Engine::Bundle::Update::Steps {

void CombineDiffsStep::Execute() {
  try {
    if (!planned_) WritePlan();
    planned_ = true;
    DownloadsPlan::CarryOut();
  } catch (const std::exception& error) {
    platform::LogError(error.what());
    return SetFailed(FailureOfFile(error));
  }
  SetCompleted();
}

void CombineDiffsStep::WritePlan() const {
  const UpdateCheckStep& check = *manager->GetStep<UpdateCheckStep>();
  const std::string waiting(BundleUpdateManager::kDownloaded);
  DownloadsPlan plan{.splitBundleInfo = check.SplitBundleInfo()};
  for (const UpdateCheckStep::UpdateItemInfo& item : check.UpdateBundles)
    plan.moves.push_back({waiting + item.FileName(), InstalledFile(item.BundleName)});

  const auto addFile = [&](const std::string& name, std::string_view bytes) {
    platform::ReplaceFile(manager->downloadedTempDirectory + name, bytes);
    plan.moves.push_back({waiting + name, name});
  };
  if (check.LocalUpdateCheckVersion != check.CheckTargetVersion) {
    addFile(std::string(BundleDatabase::DatabasePath), check.RemoteDBData);
    addFile(std::string(BundleDatabase::VersionPath), check.RemoteVersionText);
  }
  for (const std::string& name : check.ExpireBundles) plan.deletions.push_back(InstalledFile(name));
  plan.Write();
}

}  // namespace Engine::Bundle::Update::Steps
