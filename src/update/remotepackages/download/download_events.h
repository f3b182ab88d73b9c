// The eight events of a download, and the relay that passes them on. `Handler` is the class of the download:
// of one file, or of a package.
// All come on the main thread, except a file's OnProgressChanged, which comes on the thread that got the
// bytes: touch no script, Ref, Shared or Delegate there.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>

#include "base/log.h"
#include "update/remotepackages/download/safe_containers.h"

namespace RemotePackage {

template <class Handler>
class EventRelay;

template <class Handler>
class DownloadEvents {
 public:
  DownloadEvents() = default;
  DownloadEvents(const DownloadEvents&) = delete;
  DownloadEvents& operator=(const DownloadEvents&) = delete;
  virtual ~DownloadEvents() = default;

  virtual void OnStart(Handler&) {}
  virtual void OnStop(Handler&) {}  // also after OnSuccess and OnFailed
  virtual void OnPause(Handler&) {}
  virtual void OnResume(Handler&) {}
  virtual void OnFailed(Handler&, int /*errorCode*/, const std::string& /*message*/) {}
  virtual void OnSuccess(Handler&) {}
  virtual void OnProgressChanged(Handler&) {}
  virtual void OnReceiveData(Handler&, std::uint64_t /*length*/) {}

 private:
  friend class EventRelay<Handler>;
  const std::shared_ptr<const bool> alive_ = std::make_shared<bool>();
};

// Passes every event on to its receivers, in the order in which they were added; what they throw is logged.
// It doesn't own them. A receiver that is removed during an event still gets that event; a destroyed one gets
// nothing more. Remove a receiver before its end if a transfer may be running: RemoveReceiver and
// ClearReceivers wait while another thread reports progress.
template <class Handler>
class EventRelay : public DownloadEvents<Handler> {
 public:
  using Receiver = DownloadEvents<Handler>;

  void AddReceiver(Receiver* receiver) {  // ignores null
    if (receiver) receivers.Add(EntryOf(*receiver));
  }
  void TryAddReceiver(Receiver* receiver) {  // ignores a known one
    std::lock_guard lock(*progress_);
    if (!ContainsReceiver(receiver)) AddReceiver(receiver);
  }
  bool ContainsReceiver(Receiver* receiver) const {
    return receiver && receivers.Contains(EntryOf(*receiver));
  }
  void RemoveReceiver(Receiver* receiver) {
    std::lock_guard lock(*progress_);
    if (receiver) receivers.Remove(EntryOf(*receiver));
  }
  void ClearReceivers() {
    std::lock_guard lock(*progress_);
    receivers.Clear();
  }

  void OnStart(Handler& handler) override { Tell(&Receiver::OnStart, handler); }
  void OnStop(Handler& handler) override { Tell(&Receiver::OnStop, handler); }
  void OnPause(Handler& handler) override { Tell(&Receiver::OnPause, handler); }
  void OnResume(Handler& handler) override { Tell(&Receiver::OnResume, handler); }
  void OnFailed(Handler& handler, int errorCode, const std::string& message) override {
    Tell(&Receiver::OnFailed, handler, errorCode, message);
  }
  void OnSuccess(Handler& handler) override { Tell(&Receiver::OnSuccess, handler); }
  void OnProgressChanged(Handler& handler) override {
    const auto progress = progress_;  // a receiver may destroy the relay
    std::lock_guard lock(*progress);
    Tell(&Receiver::OnProgressChanged, handler);
  }
  void OnReceiveData(Handler& handler, std::uint64_t length) override {
    Tell(&Receiver::OnReceiveData, handler, length);
  }

 private:
  struct Entry {
    Receiver* receiver;
    std::weak_ptr<const bool> alive;

    // Compares tokens, since a new receiver may have the address of an old one.
    bool operator==(const Entry& other) const {
      return !alive.owner_before(other.alive) && !other.alive.owner_before(alive);
    }
  };
  static Entry EntryOf(Receiver& receiver) { return {&receiver, receiver.alive_}; }

  template <class Event, class... Arguments>
  void Tell(Event event, Arguments&... arguments) {
    for (const Entry& entry : receivers.GetEnumerator())
      if (!entry.alive.expired()) platform::Guarded([&] { (entry.receiver->*event)(arguments...); });
  }

  SafeOperateList<Entry> receivers;
  // Held during OnProgressChanged only. If it were held during other events, a command given inside one would
  // lock a chain of relays in the order opposite to the transfer's thread.
  const std::shared_ptr<std::recursive_mutex> progress_ = std::make_shared<std::recursive_mutex>();
};

}  // namespace RemotePackage
