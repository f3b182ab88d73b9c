// The base of the three monitors: keeps the records of one kind, oldest first, and notifies one panel of each
// new one. Nothing here has any effect before the monitor's Initialization. Main thread only.
#pragma once

#include <deque>
#include <memory>
#include <optional>

#include "base/delegate.h"

namespace RemoteNetDebug {

// Shared, as a panel may keep a record that the monitor has dropped.
template <class Record>
using Captured = std::shared_ptr<const Record>;
template <class Record>
using RecordReceiver = platform::Delegate<void(const Captured<Record>&)>;

template <class Record>
class RecordMonitor {
 public:
  using List = std::deque<Captured<Record>>;

  static bool IsNotInitialization() { return !monitorData; }
  static const List& GetOrigionList() {
    static const List none;
    return monitorData ? monitorData->recordList : none;
  }
  static void ClearList() {
    if (monitorData) monitorData->recordList.clear();
  }
  static void SetUpdateHandle(platform::Delegate<void()> handle) {  // called after each new record
    if (!monitorData) return;
    monitorData->updateHandle = nullptr;
    if (handle) {
      monitorData->updateHandle = [handle](const Captured<Record>&) {
        if (handle) handle();
      };
    }
  }
  static void RemoveUpdateHandle() {
    if (!monitorData) return;
    monitorData->updateHandle = nullptr;
    monitorData->canRemoveLast = nullptr;
  }

 protected:
  friend void ReleaseMonitors();

  struct Data {
    List recordList;
    RecordReceiver<Record> updateHandle;
    platform::Delegate<bool()> canRemoveLast;  // false: the list may outgrow its limit
  };

  static bool Create() {  // returns false if the monitor existed
    if (monitorData) return false;
    monitorData.emplace();
    return true;
  }
  static void Keep(const Captured<Record>& record, std::size_t limit = SIZE_MAX) {
    if (!monitorData) return;
    List& list = monitorData->recordList;
    list.push_back(record);
    if (!monitorData->canRemoveLast || monitorData->canRemoveLast())
      while (list.size() > limit) list.pop_front();
    if (monitorData->updateHandle) monitorData->updateHandle(record);
  }

  static inline std::optional<Data> monitorData;
};

}  // namespace RemoteNetDebug
