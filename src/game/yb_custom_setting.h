// Sets up a build that ships no bundles, such as a mini-game: one whose launcher has UseBundle and
// DownloadBackgroud. Bundles then come through the package manager, from "res" beside the page that started
// the game. In other builds the downloads here call back at once. A load that cannot wait finds only the
// bundles of GroupDownload: scripts ask for a screen's group first.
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
  // For each bundle, the one that stands in until it has come. Scripts set this table; else it is null.
  static inline platform::ScriptTable HQMapDic;
  static inline platform::Delegate<void(std::string name)> OnLoadMsg;  // called for each bundle being fetched

  // Loads the index and installs the loader's fetch hook. Ends without calling back when the index can't be
  // had.
  static platform::Routine InitResource(platform::Ref<RemotePackage::PackageManager> pacakgeManager,
                                        Action callback);

  // Loads and keeps the bundles of a top-level group's own packages; calls back when all have come or failed.
  // They fail together once the server has been silent for 20 seconds.
  static void GroupDownload(std::string group, Action onDownloadOk);
  static bool IsGroupLoaded(std::string_view group);  // call it when a download ends: it may have failed
  // Downloads a group, one package at a time. An earlier such group waits until this one is complete.
  static void BackDownload(std::string group);
  // Reports on the downloads that loads wait for, until the returned function is called. `onComplete` comes
  // when they have ended.
  static Action Listen(platform::Delegate<void(std::int64_t bytesPerSecond)> onSpeed,
                       platform::Delegate<void(float fraction)> onProgress, Action onComplete);
  static void Dispose();  // closes the groups' bundles; what was loaded from them lives on
  static void InitPlayerPrefs();
};

// Main's first step, a routine of `host`: InitResource, and the groups without which no script or sheet can
// be read. `answer` gets whether all have come.
void SetUpRemotePackages(platform::Ref<platform::Component> host, platform::Delegate<void(bool)> answer);
