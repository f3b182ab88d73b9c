// The SDK's timers, in whole seconds. Those on game time are checked in each fixed step; those on real time,
// which runs on while the game is paused, in each frame.
//   VandTimmer::Instance()->AddTimmer(std::make_shared<VandTimmer::TimmerEntity>(Hide, false, 1, 28, 0,
//   false));
#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "base/delegate.h"
#include "sdk/client/ui/panels.h"

namespace VandSpace {

class VandTimmer : public VandSingleUI<VandTimmer> {
 public:
  static constexpr VandResPathAttr kResPath{"vand_timmer"};
  static constexpr VandResTypeAttr kResType{VandResType::NewObject};
  using TimerCallback = platform::Delegate<void()>;

  struct TimmerEntity {
    // Throws without a callback, and for 0 times.
    TimmerEntity(TimerCallback callback, bool isLoop, int times, int delay, int interval, bool isReal);
    double Now() const;  // on its own clock

    const bool isLoop;
    const int delay, interval;
    const TimerCallback callback;
    double nextTime = 0;  // it fires once this has passed
    const bool isReal;
    int times;  // that a repeating one has left; below 1: without end
  };
  using Entity = std::shared_ptr<TimmerEntity>;

  void StartTimmer();  // begins without any timer; adding and removing throw before it
  void AddTimmer(Entity entity);
  void RemoveTimmer(Entity entity);  // at the beginning of the next step

  void OnFixedStep() override { Step(false); }
  void OnFrame() override { Step(true); }

 private:
  void Append(std::vector<Entity>& list, Entity entity);
  void Step(bool isReal);  // the timers of one clock
  void Fire(const Entity& timer, double now);

  std::vector<Entity> timmers, deleteTimmers, removedTimmers;  // active; ended; cancelled
  std::recursive_mutex obj;  // held while callbacks run
  bool started_ = false;
};

}  // namespace VandSpace
