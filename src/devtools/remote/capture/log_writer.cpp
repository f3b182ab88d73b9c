#include "devtools/remote/capture/log_writer.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <set>
#include <utility>

#include "core/io_helper.h"
#include "platform/device/disk.h"
#include "platform/device/thread_priority.h"

namespace fs = std::filesystem;

namespace RemoteNetDebug {
namespace {

void KeepNewestFolders(const std::string& root, std::size_t count) {
  std::set<fs::path> days;  // their names sort as their dates do
  for (const fs::directory_entry& entry : fs::directory_iterator(root))
    if (entry.is_directory()) days.insert(entry.path());
  for (; days.size() > count; days.erase(days.begin())) fs::remove_all(*days.begin());
}

void LeaveSecretsOut(const platform::Type& type, void* record) {
  for (const platform::Field& field : type.fields) {
    if (field.kind != platform::Kind::Text) continue;
    auto& text = *static_cast<platform::Text*>(field.In(record));
    if (!text.empty()) text = WithoutSecrets(text);
  }
}

}  // namespace

template <class F>
void RemoteRuntimeExecute::Attempt(F step) {
  try {
    step();
  } catch (const std::exception& error) {
    std::unique_lock lock(toldMutex_);
    const bool isNew = told_.emplace(error.what()).second;
    lock.unlock();
    if (isNew) platform::LogError(error.what());
  }
}

bool RemoteRuntimeExecute::HasTold(std::string_view message) const {
  const std::lock_guard lock(toldMutex_);
  return told_.contains(message);
}

void RemoteRuntimeExecute::Refresh() {
  OnDicrectorChange();
  OnNameChanged();
}

void RemoteRuntimeExecute::OnDicrectorChange() {
  toDayDicrectorName = DateTexts::Day(LocalNow());
  Attempt([&] {
    fs::create_directories(PhoneLogsPath);
    KeepNewestFolders(PhoneLogsPath, DICRECTORCOUNTMAX);
  });
  Attempt([&] { fs::create_directories(fs::path(PhoneLogsPath) / toDayDicrectorName); });
}

void RemoteRuntimeExecute::OnNameChanged() {
  const auto name = [&](auto& queue, std::string_view prefix) {
    const std::string file = std::string(prefix).append(saveFileName).append(RemoteNetHelper::ExtendTXT);
    const std::lock_guard lock(queue.mutex);
    queue.path = Engine::Ambrel::IOHelper::Combine({PhoneLogsPath, toDayDicrectorName, file});
  };
  name(logRecordList, RemoteNetHelper::LogStartNameWith);
  name(netRecordList, RemoteNetHelper::NetLogStartNameWith);
  name(sdkRecordList, RemoteNetHelper::SDKLogStartNameWith);
}

void RemoteRuntimeExecute::Start() {
  workThread = std::jthread([this](const std::stop_token& stop) {
    platform::LowerThreadPriority();
    std::mutex mutex;
    std::condition_variable_any sleep;
    for (std::unique_lock lock(mutex); !stop.stop_requested();) {
      WriteAll();
      sleep.wait_for(lock, stop, std::chrono::milliseconds(std::max(saveDelayTime.load(), 1)),
                     [] { return false; });
    }
  });
}

void RemoteRuntimeExecute::Release() { workThread = {}; }

void RemoteRuntimeExecute::Flush() {
  if (workThread.joinable()) WriteAll();
}

void RemoteRuntimeExecute::WriteAll() {
  const std::lock_guard lock(passMutex_);
  Attempt([&] { Write(logRecordList); });
  Attempt([&] { Write(netRecordList); });
  Attempt([&] { Write(sdkRecordList); });
}

template <class Small>
void RemoteRuntimeExecute::Write(Queue<Small>& queue) {
  std::unique_lock lock(queue.mutex);  // only to take the records: whoever logs must not wait for the disk
  std::vector<Small> batch = std::exchange(queue.records, {});
  const std::string path = queue.path;
  lock.unlock();
  if (batch.empty()) return;

  stringBuilder.clear();
  for (Small& record : batch) {
    LeaveSecretsOut(platform::TypeOf<Small>(), &record);
    AppendLine(stringBuilder, record);
    stringBuilder += '\n';
  }
  stringBuilder += '\n';
  platform::OutFile file(path, platform::OutFile::Mode::Append);
  file.Write(stringBuilder);
  if (file.Length() >= fileSizeLimit) file.Empty();
}

}  // namespace RemoteNetDebug
