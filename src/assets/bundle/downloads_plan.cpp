#include "assets/bundle/downloads_plan.h"

#include <filesystem>

#include "assets/bundle/database.h"
#include "assets/bundle/paths.h"
#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/md5.h"
#include "platform/device/delete_folder.h"
#include "platform/device/disk.h"
#include "platform/device/ordered_work.h"

namespace Engine::Bundle {

using namespace platform;
namespace fs = std::filesystem;

namespace {

// The plan as JSON. An empty file means a clearing: even a full disk has room for it.
constexpr std::string_view kPlan = "installplan.json";

// Two lines: the MD5 of the installed database and version text, which nothing else lists, and that of the
// packaged database, whose bundles the installed one may name. A missing one counts as unknown.
constexpr std::string_view kSeal = "installed.md5";

OrderedWork& work = *new OrderedWork;  // the program's end drops what hasn't begun

std::string PathOf(std::string_view name) {
  const std::optional<std::string> path = ConfinedPath(GetFolders().persistent, name);
  if (!path) throw std::invalid_argument("a name leads out of the persistent folder: " + std::string(name));
  return *path;
}

// Folders whose lists of names must be flushed to the disk before the next step.
class TouchedFolders {
 public:
  std::string Touch(std::string_view name) { return files_.emplace_back(PathOf(name)); }  // its path
  void Flush() const { FlushFoldersOf(files_, GetFolders().persistent); }

 private:
  std::vector<std::string> files_;
};

void WriteDown(std::string_view text) {
  ReplaceFile(PathOf(kPlan), text);
  FlushToDisk(GetFolders().persistent);
}

std::string SealOfSet() {
  Md5Sum sum;
  for (const std::string_view name : {BundleDatabase::DatabasePath, BundleDatabase::VersionPath})
    if (const std::string path = PathOf(name); IsFile(path)) sum.AddFile(path);
  return sum.Finish();
}

std::string SealOfPackage() {
  const std::string database = GetFolders().packaged + "/" + std::string(BundleDatabase::DatabasePath);
  return IsFile(database) ? Md5Sum().AddFile(database).Finish() : "";
}

void CheckSeal() {
  const std::string seal = ReadFile(PathOf(kSeal)).value_or("");
  const std::size_t end = std::min(seal.find('\n'), seal.size());
  const auto differs = [](std::string_view sealed, std::string_view now) {
    return !sealed.empty() && !now.empty() && sealed != now;
  };
  if (differs(seal.substr(0, end), SealOfSet()))
    throw std::runtime_error("the installed database is damaged");
  if (end < seal.size() && differs(seal.substr(end + 1), SealOfPackage()))
    throw std::runtime_error("they were made for another packaged game");
}

bool HasSet() { return IsFile(BundlePathUtils::ExternalDatabasePath()) || IsFile(PathOf(kSeal)); }

void Clear() {
  DeleteFolder(PathOf(BundlePathUtils::kBundles));
  fs::remove(PathOf(BundleDatabase::VersionPath));
  fs::remove(BundlePathUtils::ExternalDatabasePath());
  fs::remove(PathOf(kSeal));
  ReplaceFile(PathOf(BundlePathUtils::kSplitBundleInfo), "");
  FlushToDisk(GetFolders().persistent);
}

// Does nothing when the file has been moved before, also by a program that carries out the same plan at this
// moment: one that the player has quit finishes its plan, while he may have started the next.
void MoveOnce(const std::string& from, const std::string& to) {
  const auto isMoved = [&] { return !IsFile(from) && IsFile(to); };
  if (isMoved()) return;
  try {
    MoveReplacing(from, to);
  } catch (const std::system_error&) {
    if (!isMoved()) throw;
  }
}

void Install(const DownloadsPlan& plan) {
  TouchedFolders folders;
  for (const DownloadsPlan::Move& move : plan.moves) MoveOnce(PathOf(move.from), folders.Touch(move.to));
  for (const std::string& name : plan.deletions)
    if (FileLength(PathOf(name))) fs::remove(folders.Touch(name));
  ReplaceFile(PathOf(kSeal), SealOfSet() + "\n" + SealOfPackage());
  ReplaceFile(PathOf(BundlePathUtils::kSplitBundleInfo), plan.splitBundleInfo);
  folders.Flush();
}

}  // namespace

void DownloadsPlan::Write() const {
  TouchedFolders folders;
  for (const Move& move : moves) folders.Touch(move.from);
  folders.Flush();
  WriteDown(ToJson(*this));
}

void DownloadsPlan::WriteClearing() { WriteDown(""); }

void DownloadsPlan::CarryOut() {
  const std::optional<std::string> text = ReadFile(PathOf(kPlan));
  if (!text) return;
  text->empty() ? Clear() : Install(FromJson<DownloadsPlan>(*text));
  fs::remove(PathOf(kPlan));
  FlushToDisk(GetFolders().persistent);
}

bool DownloadsPlan::Recover() {
  const bool hadSet = HasSet();
  const auto complete = [] {
    CarryOut();
    CheckSeal();
  };
  try {
    try {
      complete();
    } catch (const std::exception&) {
      complete();  // a program that the player has just quit may have been installing meanwhile
    }
  } catch (const std::exception& error) {
    LogError(std::string("the downloads can't be used and are cleared: ") + error.what());
    Guarded(
        [] {
          WriteClearing();
          CarryOut();
        },
        "clearing the downloads");
  }
  return hadSet && !HasSet();
}

void DownloadsPlan::AddWork(std::function<void()> change) { work.Add(std::move(change)); }

void DownloadsPlan::ClearNow() {
  work.Finish();
  WriteClearing();
  CarryOut();
}

DESCRIBE(DownloadsPlan::Move) { FIELDS(from, to); }
DESCRIBE(DownloadsPlan) { FIELDS(moves, deletions, splitBundleInfo); }

}  // namespace Engine::Bundle
