/*
 * Holds downloads in a waiting, a downloading and a paused list and drives them from Tick, which
 * the updater calls each frame. Stop, Pause and Resume move a download between the lists before
 * they call it, so whatever that call sets off already finds the new state. Tick serves the shared
 * limiter, ticks the downloading list, starts at most one waiting download, reports the speed and
 * then runs the posted actions. The lists belong to the main thread.
 */
#include "update/remotepackages/download/download_manager.h"

#include <fmt/core.h>

#include <algorithm>
#include <atomic>
#include <stdexcept>
#include <utility>
#include <vector>

#include "base/main_queue.h"
#include "core/guard.h"
#include "platform/scene/scene.h"
#include "platform/scene/time.h"
#include "update/remotepackages/download/download_handler.h"
#include "update/remotepackages/download/speed_meter.h"

class DownloadManager::Updater : public platform::Component {
 public:
  void OnFrame() override {  // by real time: downloads go on while the game is paused
    const double before = std::exchange(last_, platform::Time::Real());
    Tick(float(last_ - before));
  }
  void OnDestroy() override { StopAll(); }

 private:
  double last_ = platform::Time::Real();
};

namespace {

using Download = DownloadManager::Download;

// In the order added. There are a few dozen at most, so an id is simply searched for.
class DownloadSet : public std::vector<Download> {
 public:
  Download Find(int id) const {
    const auto found = std::ranges::find(*this, id, &DownloadHandler::Id);
    return found == end() ? nullptr : *found;
  }
  // An unknown id gives null and removes nothing, because the lists hold no null pointers that
  // `found` could match.
  Download Take(int id) {
    const Download found = Find(id);
    std::erase(*this, found);
    return found;
  }
  // True when this very download is in the list, false when its id is free there. A different
  // download under the same id throws, as later commands by id couldn't tell the two apart.
  bool Holds(const Download& handler) const {
    const Download found = Find(handler->Id);
    if (found && found != handler) throw std::logic_error("相同Id的任务已经存在");
    return bool(found);
  }
};

struct Register {
  DownloadSet waitDownloads, downloadingMap, pauseMap;
  int idCache = 0;
  const std::shared_ptr<SpeedLimiter> speedLimit = std::make_shared<SpeedLimiter>();
  RemotePackage::SpeedMeter meter;
  double clock = 0;  // the sum of all ticks
  platform::MainQueue mainthreadCallback;
  std::atomic<bool> posted = false;
  platform::Ref<DownloadManager::Updater> updater;
  std::vector<Download> ticking;  // kept between frames for its memory
};

Register& All() {
  // The first use may come from a worker. C++ initialises a local static once, even when several
  // threads arrive together.
  static Register& all = *new Register;  // outlives every thread
  return all;
}

void KeepDriven() {
  if (All().updater) return;
  const platform::Ref<platform::SceneObject> object = platform::SceneObject::Create("DownloadManager");
  object->KeepAcrossLoads();
  All().updater = object->Add<DownloadManager::Updater>();
}

void TickDownloads(Register& all, float deltaTime) {
  std::vector<Download> ticking = std::move(all.ticking);  // a tick may change the set, or call StopAll
  ticking.assign(all.downloadingMap.begin(), all.downloadingMap.end());
  // The copy may hold downloads that have left the list meanwhile. If the tick of A stops B, Find
  // no longer returns B, and B isn't ticked.
  for (const Download& download : ticking)
    if (all.downloadingMap.Find(download->Id) == download) download->Tick(deltaTime);
  // Keeps the allocated memory but drops the pointers, which would otherwise keep finished
  // downloads alive.
  ticking.clear();
  all.ticking = std::move(ticking);
}

}  // namespace

const std::shared_ptr<SpeedLimiter>& DownloadManager::SpeedLimit() { return All().speedLimit; }

int DownloadManager::Start(const Download& given) {
  Guard::NotNull(given, "handler");
  const Download handler = given;  // a receiver may release the caller's pointer
  Register& all = All();
  KeepDriven();
  // Makes the limiter in effect the download's own: one without a limiter gets the manager's.
  handler->SetSpeedLimit(handler->SpeedLimit());
  // 0 means no id yet, and the first one given is 1. A download that already has an id keeps it,
  // and leaves the waiting list here so that it isn't started a second time.
  if (handler->Id == 0)
    handler->Id = ++all.idCache;
  else if (all.waitDownloads.Holds(handler))
    all.waitDownloads.Take(handler->Id);

  if (all.downloadingMap.Holds(handler)) {
    handler->Start();
  } else if (all.pauseMap.Holds(handler)) {
    handler->Resume();
  } else {
    // Listed before it starts, so a receiver called from Start can already find it by its id.
    all.downloadingMap.push_back(handler);
    handler->Start();
  }
  return handler->Id;
}

int DownloadManager::Add(const Download& handler) {
  Guard::NotNull(handler, "handler");
  if (handler->Id >= 1) {
    throw Guard::ArgumentNullException(
        "handler", fmt::format("DownloadHandler.Id是:{},可能已经在下载中了", handler->Id));
  }
  KeepDriven();
  handler->Id = ++All().idCache;
  All().waitDownloads.push_back(handler);
  return handler->Id;
}

void DownloadManager::Stop(int id) {
  Download handler = All().downloadingMap.Take(id);
  if (!handler) handler = All().pauseMap.Take(id);
  if (handler) handler->Stop();
}

void DownloadManager::Remove(int id) {
  // A waiting download was not started from here, so dropping it is enough. Any other has to be
  // stopped.
  if (!All().waitDownloads.Take(id)) Stop(id);
}

void DownloadManager::Pause(int id) {
  if (const Download handler = All().downloadingMap.Take(id)) {
    // Outside downloadingMap it gets no more ticks and no longer counts against ConccurrentCount,
    // so a waiting download may take its place.
    All().pauseMap.push_back(handler);
    handler->Pause();
  }
}

void DownloadManager::Resume(int id) {
  if (const Download handler = All().pauseMap.Take(id)) {
    All().downloadingMap.push_back(handler);
    handler->Resume();
  }
}

void DownloadManager::StopAll() {
  Register& all = All();
  // Works on a copy, since stopping a download may change the lists.
  std::vector<Download> started = all.downloadingMap;
  started.insert(started.end(), all.pauseMap.begin(), all.pauseMap.end());
  for (const Download& handler : started) {
    handler->forceStop = true;
    // Drops a recorded command, which could otherwise start the download again after the stop.
    handler->nextOperate = DownloadHandler::NextOperate::None;
    handler->Stop();
  }
  all.waitDownloads.clear();
  all.downloadingMap.clear();
  all.pauseMap.clear();
  // Runs the actions posted so far without advancing the clock. The waiting list must be empty by
  // now, or this Tick would start its first download.
  Tick(0);
}

Download DownloadManager::Get(int id) {
  for (const DownloadSet* set : {&All().waitDownloads, &All().downloadingMap, &All().pauseMap})
    if (Download handler = set->Find(id)) return handler;
  return nullptr;
}

bool DownloadManager::TryGetDownloadingHandler(int id, Download& handler) {
  handler = All().downloadingMap.Find(id);
  return bool(handler);
}

void DownloadManager::Tick(float deltaTime) {
  Register& all = All();
  all.speedLimit->Tick(deltaTime);
  if (!all.downloadingMap.empty()) TickDownloads(all, deltaTime);
  // Paused downloads don't count, but those started directly do. With 15 downloading nothing is
  // taken; once one is paused, the next Tick starts the download that has waited longest.
  if (!all.waitDownloads.empty() && all.downloadingMap.size() < ConccurrentCount)
    Start(all.waitDownloads.Take(all.waitDownloads.front()->Id));

  if (const auto bytes = all.meter.Tick(all.clock += deltaTime); bytes && OnSpeedChanged)
    OnSpeedChanged(*bytes);
  while (all.posted && all.posted.exchange(false)) all.mainthreadCallback.Run();
}

void DownloadManager::OnReceiveData(std::int64_t length) { All().meter.Add(length); }

void DownloadManager::MainThreadInvoke(std::function<void()> action) {
  if (platform::OnMainThread())
    platform::Guarded(action);
  else
    MainThreadDelayInvoke(std::move(action));
}

void DownloadManager::MainThreadDelayInvoke(std::function<void()> action) {
  // Only the main thread may create the scene object. An action from a worker stays queued until
  // an updater exists.
  if (platform::OnMainThread()) KeepDriven();
  // Queued before the flag is set. The other way round, Tick could clear the flag, find the queue
  // empty and leave the action lying until the next post. As Tick checks the flag again after each
  // run, an action posted by another action still runs in the same Tick.
  All().mainthreadCallback.Post(std::move(action));
  All().posted = true;
}
