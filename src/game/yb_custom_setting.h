// The set-up of the build that ships no bundles, as a mini-game must: the launcher asks for it with UseBundle
// and DownloadBackgroud. Every bundle then comes through the package manager, from "res" beside the page that
// the game was started from. In any other build the downloads here do nothing, and call back at once.
// A load that cannot wait finds only the bundles of GroupDownload: scripts ask for a screen's group first.
#pragma once

#include <cstdint>
#include <string>

#include "base/delegate.h"
#include "platform/scene/routine.h"
#include "platform/script/script_table.h"

namespace RemotePackage {
class PackageManager;
}

class YbCustomSetting {
 public:
  using Action = platform::Delegate<void()>;

  static inline std::string PakcageVersion, SDKPakcageVersion = "0.0.1";
  static inline std::string yobrelPath;  // the second line of the resource "ybpreload"
  static inline std::int64_t CurrentDownloadSpeed = 0;  // bytes in the last second
  // By bundle the one that stands in until it has come. The scripts' own table; none unless they set it.
  static inline platform::ScriptTable HQMapDic;
  static inline platform::Delegate<void(std::string name)> OnLoadMsg;  // told each bundle that is fetched

  // Loads the index and installs the loader's fetch hook. Ends without calling back when the index can't be
  // had.
  static platform::Routine InitResource(platform::Ref<RemotePackage::PackageManager> pacakgeManager,
                                        Action callback);

  // Loads and keeps the bundles of a top-level group's own packages; calls back when all have come or failed.
  // They fail together once the server has been silent for 20 seconds.
  static void GroupDownload(std::string group, Action onDownloadOk);
  static bool IsGroupLoaded(std::string_view group);  // a failed download answers too: ask this then
  // One package at a time. The group that did so before waits until this one is complete.
  static void BackDownload(std::string group);
  // Follows the downloads that loads wait for, until the result is called; completes when those have ended.
  static Action Listen(platform::Delegate<void(std::int64_t bytesPerSecond)> onSpeed,
                       platform::Delegate<void(float fraction)> onProgress, Action onComplete);
  static void Dispose();  // closes the groups' bundles; what was loaded from them lives on
  static void InitPlayerPrefs();
};

// What Main does first, on `host`: InitResource, and the groups without which no script or sheet can be read.
void SetUpRemotePackages(platform::Ref<platform::Component> host, platform::Delegate<void(bool)> answer);
