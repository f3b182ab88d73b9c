// Watches a start, so that the player is never left alone with a bar that stands still. It offers to restart
// or to quit when the start has thrown, or when the scripts have reported an error, or miss a bundle that
// doesn't open, and don't show their first screen within 5 s. When that screen comes after all, the offer
// goes. Without an error there is no limit: phones are slow. The 5 s stop while a package arrives that a load
// waits for.
#pragma once

#include <cstdint>

#include "base/delegate.h"
#include "base/log.h"
#include "platform/scene/scene.h"

class StartWatch {
 public:
  explicit StartWatch(platform::Delegate<void()> restart) : restart_(std::move(restart)) {}
  ~StartWatch();
  StartWatch(const StartWatch&) = delete;
  StartWatch& operator=(const StartWatch&) = delete;

  void ScriptsBegin();  // errors count from now on
  void Look(bool isGoingOn);  // in every frame; false: the start has ended too early
  bool HasGivenUp() const { return hasGivenUp_; }

 private:
  bool HaveScriptsFailed() const;
  bool IsPackageComing();
  void Offer();

  const platform::Delegate<void()> restart_;
  const platform::LogListener listener_{
      [this](const platform::LogEntry& entry) { thrown_ |= entry.kind == platform::LogKind::Exception; }};
  bool scriptsRun_ = false, thrown_ = false, hasCheckedFiles_ = false, hasGivenUp_ = false;
  int reportedBefore_ = 0;
  float sinceFailure_ = 0, sinceBytes_ = 0;  // seconds
  std::int64_t received_ = -1;  // of the packages that loads wait for
  platform::Ref<platform::SceneObject> offer_;
};
