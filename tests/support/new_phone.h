// While it lives, the program runs on a phone that has never seen it: a screen of 1280 by 720 without a
// notch, no saved files, and nothing that an earlier test has left in the application's variables.
#pragma once

#include "application/game_system_config.h"
#include "application/loading/launcher_loading.h"
#include "application/screen_adaptation.h"
#include "base/files.h"
#include "base/temporary_folder.h"
#include "platform/device/device.h"
#include "platform/device/preferences.h"
#include "platform/gpu/screen.h"
#include "platform/input/input.h"

class NewPhone {
 public:
  NewPhone() {
    platform::GetFolders().persistent = saved.Path();
    platform::Preferences::Reload();
    platform::Device() = {.uniqueId = "0123",
                          .name = "phone",
                          .model = "Plain 1",
                          .reachability = platform::Reachability::LocalNetwork};
    platform::SetScreenSize({1280, 720});
    platform::Input::Clear();
    CanvasAdaptation::hasNotch = false;
    CanvasAdaptation::offsetRate = 0;
    GameSystemConfig::Config = nullptr;
    LocalizationUtility::currectLanguage = LocalizationUtility::currectCv = eLanguageEnum::Cn;
    LauncherLoading::AssetUpdateSetpConfig.clear();
  }
  ~NewPhone() { platform::GetFolders() = before_; }

  const TemporaryFolder saved;

 private:
  const platform::Folders before_ = platform::GetFolders();
};
