// Sees to it that no start leaves the player alone with a bar that stands still. One that has thrown is given
// up, and so is one whose scripts have reported an error, or miss a bundle that doesn't open, and don't show
// their first screen in the next 5 s: the player is offered to restart or to quit. When that screen comes
// after all, the offer goes. There is no limit without an error: phones are slow. Nor do those 5 s pass while
// a package comes that a load waits for: lines are slow, too.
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
  void Look(bool isGoingOn);  // in every frame; false: the start has ended before its end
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
  std::int64_t received_ = -1;  // bytes of such packages
  platform::Ref<platform::SceneObject> offer_;
};
