#include "sdk/client/timer_manager.h"

#include <stdexcept>

#include "platform/scene/time.h"
#include "sdk/client/log.h"

namespace VandSpace {

VandTimmer::TimmerEntity::TimmerEntity(TimerCallback callback, bool isLoop, int times, int delay,
                                       int interval, bool isReal)
    : isLoop(isLoop), delay(delay), interval(interval), callback(callback), isReal(isReal), times(times) {
  if (!callback) throw std::invalid_argument("定时器回调不能为null");
  if (times == 0) throw std::invalid_argument("循环次数不合法，当前传入的循环次数为：0");
  nextTime = Now() + delay + (isLoop ? interval : 0);
}

double VandTimmer::TimmerEntity::Now() const {
  return isReal ? platform::Time::Real() : platform::Time::Now();
}

void VandTimmer::StartTimmer() {
  const std::lock_guard lock(obj);
  timmers = deleteTimmers = removedTimmers = {};
  started_ = true;
}

void VandTimmer::AddTimmer(Entity entity) { Append(timmers, std::move(entity)); }
void VandTimmer::RemoveTimmer(Entity entity) { Append(removedTimmers, std::move(entity)); }

void VandTimmer::Append(std::vector<Entity>& list, Entity entity) {
  if (!entity) return;
  const std::lock_guard lock(obj);
  if (!started_) throw std::logic_error("VandTimmer is used before StartTimmer");
  list.push_back(std::move(entity));
}

void VandTimmer::Step(bool isReal) {
  const std::lock_guard lock(obj);
  for (std::vector<Entity>* leaving : {&deleteTimmers, &removedTimmers}) {
    for (const Entity& timer : *leaving) std::erase(timmers, timer);
    leaving->clear();
  }
  const std::size_t count = timmers.size();  // what callbacks add waits for the next step
  for (std::size_t i = 0; i < count && i < timmers.size(); ++i) {
    const Entity timer = timmers[i];
    if (timer->isReal != isReal) continue;
    if (const double now = timer->Now(); now > timer->nextTime) Fire(timer, now);
  }
}

void VandTimmer::Fire(const Entity& timer, double now) {
  try {
    if (timer->callback) timer->callback();  // empty when its object has gone
  } catch (const std::exception& error) {
    Log::e(error);
  }
  timer->nextTime = now + timer->interval;
  const bool ended = !timer->isLoop || (timer->times > 0 && --timer->times == 0);
  if (ended) deleteTimmers.push_back(timer);
}

}  // namespace VandSpace
