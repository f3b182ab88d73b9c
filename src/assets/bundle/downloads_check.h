// Tells a file that the player's storage has damaged from a fault of the release. Whoever can't read a
// downloaded bundle, or fails for no reason that he knows, asks here. The files are compared with what the
// installed database lists, in the background. When one differs, a DownloadsPlan clears the downloads: the
// next start plays the packaged version and updates anew. What is as listed stays; it would come back the
// same. Main thread only.
#pragma once

namespace Engine::Bundle {

struct BundleInfo;

struct DownloadsCheck {
  static void Suspect(const BundleInfo& bundle);  // and all that it needs; each file once a start
  static void SuspectAll();

  static bool IsRunning();  // no restart may begin meanwhile: it would overtake the clearing
  static bool HasFoundDamage();
  static void Forget();  // at each start
};

}  // namespace Engine::Bundle
