// Finds out whether the player's storage has damaged a download. Called when a downloaded bundle can't be
// read, or the game fails for no known reason. Compares the files with what the installed database lists, in
// the background. When one differs, a DownloadsPlan clears the downloads: the next start plays the packaged
// version and updates anew. Otherwise they stay, since they would come back the same. Main thread only.
#pragma once

namespace Engine::Bundle {

struct BundleInfo;

struct DownloadsCheck {
  static void Suspect(const BundleInfo& bundle);  // also the bundles it needs; each file once per start
  static void SuspectAll();

  static bool IsRunning();  // no soft restart may begin meanwhile: it would overtake the clearing
  static bool HasFoundDamage();
  static void Forget();  // called at each start
};

}  // namespace Engine::Bundle
