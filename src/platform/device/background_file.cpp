#include "platform/device/background_file.h"

#include <mutex>
#include <optional>
#include <utility>

#include "base/files.h"
#include "base/log.h"
#include "platform/device/background.h"

namespace platform {

struct BackgroundFile::Saves {
  struct Save {
    std::string path, bytes;
  };
  std::mutex mutex;
  std::optional<Save> next;  // there is a worker for it, unless the program ends
  std::mutex writing;

  void WriteNext() {
    const std::lock_guard inTurn(writing);
    std::unique_lock lock(mutex);
    const std::optional<Save> save = std::exchange(next, std::nullopt);
    lock.unlock();
    if (save) Guarded([&] { ReplaceFile(save->path, save->bytes); }, "saving in the background");
  }
};

BackgroundFile::BackgroundFile() : saves_(std::make_shared<Saves>()) {}

void BackgroundFile::Save(std::string path, std::string bytes) const {
  const std::lock_guard lock(saves_->mutex);
  const bool hasWorker = saves_->next.has_value();
  saves_->next = {std::move(path), std::move(bytes)};
  if (!hasWorker) AddBackgroundWork([saves = saves_] { saves->WriteNext(); });
}

void BackgroundFile::Await() const { saves_->WriteNext(); }

}  // namespace platform
