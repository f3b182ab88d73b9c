#include "update/remotepackages/folder_plan.h"

#include <fmt/core.h>

#include <algorithm>
#include <cstdint>
#include <filesystem>
#include <stdexcept>
#include <system_error>
#include <vector>

#include "base/bytes.h"
#include "base/deflate.h"
#include "base/files.h"
#include "base/log.h"
#include "base/trim.h"
#include "platform/device/delete_folder.h"
#include "platform/device/disk.h"

namespace RemotePackage {

namespace fs = std::filesystem;
using namespace platform;

namespace {

constexpr std::string_view kPlan = "change.plan";

std::string PlanIn(const std::string& folder) { return fmt::format("{}/{}", folder, kPlan); }

std::string BytesOf(const FolderPlan& plan) {
  std::string bytes;
  Put(bytes, std::uint32_t(plan.files.size()));
  for (const auto& [name, content] : plan.files) {
    PutString(bytes, name);
    PutString(bytes, content);
  }
  Put(bytes, std::uint8_t(plan.kept.has_value()));
  if (plan.kept)
    for (const std::string& name : *plan.kept) PutString(bytes, name);
  Put(bytes, Crc32(bytes));
  return bytes;
}

FolderPlan PlanFrom(std::string_view bytes) {
  const std::size_t size = bytes.size() - std::min(bytes.size(), sizeof(std::uint32_t));
  if (Reader(bytes.substr(size)).Get<std::uint32_t>() != Crc32(bytes.substr(0, size)))
    throw std::runtime_error("its sum is wrong");
  Reader reader(bytes.substr(0, size));
  FolderPlan plan;
  for (auto left = reader.Get<std::uint32_t>(); left > 0; --left) {
    const std::string_view name = reader.String();
    plan.files.emplace(name, reader.String());
  }
  if (reader.Get<std::uint8_t>())
    for (plan.kept.emplace(); reader.Left() > 0;) plan.kept->emplace(reader.String());
  return plan;
}

// Takes files out of the folder, so that their names are free at once, and has a worker delete them.
class Bin {
 public:
  explicit Bin(std::string_view folder) : path_(fmt::format("{}.deleted", TrimEnd(folder, '/'))) {
    Empty();  // a kill may have left it full
  }
  ~Bin() {
    if (taken_ > 0) Empty();
  }

  bool Take(const fs::path& file) {
    std::error_code error;
    if (taken_ == 0) fs::create_directory(path_, error);
    fs::rename(file, fmt::format("{}/{}", path_, taken_), error);
    if (!error) return ++taken_;
    fs::remove(file, error);  // a full disk may only allow this
    if (error) LogError(fmt::format("{}: {}", file.string(), error.message()));
    return !error;
  }

  void MakeRoom() {
    Empty();
    AwaitDeletions();
  }

 private:
  void Empty() {
    Guarded([this] { DeleteFolder(path_); });
    taken_ = 0;
  }

  const std::string path_;
  int taken_ = 0;
};

// Deletes what the plan doesn't keep, and the folders that this leaves empty. Returns the number of files.
int Sweep(const FolderPlan& plan, Bin& bin, const fs::path& folder, const std::string& below = {}) {
  int deleted = 0;
  std::error_code error;
  for (const fs::directory_entry& entry : std::vector(fs::directory_iterator(folder, error), {})) {
    const std::string name = below + entry.path().filename().string();
    if (fs::is_directory(entry.symlink_status())) {
      deleted += Sweep(plan, bin, entry, name + "/");
      if (fs::is_empty(entry, error)) bin.Take(entry);
    } else if (name != kPlan && !plan.kept->contains(name) && !plan.files.contains(name)) {
      deleted += bin.Take(entry);
    }
  }
  return deleted;
}

}  // namespace

void FolderPlan::Write(const std::string& folder) const {
  const std::string bytes = BytesOf(*this);
  try {
    ReplaceFile(PlanIn(folder), bytes);
  } catch (const std::system_error& error) {
    if (!kept || !IsDiskFull(error)) throw;
    Bin bin(folder);
    Sweep(*this, bin, folder);
    bin.MakeRoom();
    ReplaceFile(PlanIn(folder), bytes);
  }
  FlushToDisk(folder);
}

int FolderPlan::CarryOut(const std::string& folder) {
  Bin bin(folder);
  const std::optional<std::string> bytes = ReadFile(PlanIn(folder));
  if (!bytes) return 0;
  FolderPlan plan;
  if (!Guarded([&] { plan = PlanFrom(*bytes); }, "a damaged plan is dropped")) {
    fs::remove(PlanIn(folder));
    return 0;
  }
  const int deleted = plan.kept ? Sweep(plan, bin, folder) : 0;
  const auto write = [&] {
    for (const auto& [name, content] : plan.files) ReplaceFile(folder + "/" + name, content);
  };
  try {
    write();
  } catch (const std::system_error& error) {
    if (!IsDiskFull(error)) throw;
    bin.MakeRoom();  // what was swept may still fill the disk
    write();
  }
  FlushToDisk(folder);
  fs::remove(PlanIn(folder));
  FlushToDisk(folder);
  return deleted;
}

}  // namespace RemotePackage
