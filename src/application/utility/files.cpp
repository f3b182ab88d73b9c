/*
 * Does the program's file, folder and picture work, in two manners. The Safe functions hand their
 * work to Safely, which logs an exception and returns an empty result, while the others let errors
 * out to the caller. Safe reads share ReadSafely and writes share Write; the listings share Below,
 * which walks a folder with its subfolders and sorts the paths.
 */
#include "application/utility/files.h"

#include <fmt/core.h>
#include <fnmatch.h>

#include <algorithm>
#include <filesystem>

#include "application/utility/game_utility.h"
#include "assets/asseter.h"
#include "base/files.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "core/ascii.h"
#include "core/io_helper.h"
#include "core/text.h"
#include "platform/device/disk.h"
#include "platform/gpu/commands.h"
#include "platform/gpu/image_file.h"
#include "platform/gpu/screen.h"

namespace GameUtility {

namespace fs = std::filesystem;
namespace IOHelper = Engine::Ambrel::IOHelper;
using platform::GetFolders, platform::Shared, platform::Texture, TolvekCore::Replace;

namespace {

// Runs the work of a Safe function, and logs what it throws: `complaint` with the paths, then the error.
template <class Work, class... Paths>
auto Safely(Work work, std::string_view complaint, const Paths&... paths) -> decltype(work()) {
  try {
    return work();
  } catch (const std::exception& error) {
    // The paths fill the first placeholders and the error the one after them: {1} with one path,
    // {2} with the two of SafeCopyFile. A complaint with a higher number would make fmt throw out
    // of this handler.
    platform::LogError(fmt::format(fmt::runtime(complaint), paths..., error.what()));
    // The type is that of the work, so this is false for a bool and nullopt for an optional.
    return {};
  }
}

using platform::IsFile;

bool AreOneFile(const std::string& a, const std::string& b) {
  std::error_code missing;
  // Compares the files and not the spelling, so a link and its target count as one. With an error
  // code a missing file gives false and no exception, as when the destination doesn't exist yet.
  return fs::equivalent(a, b, missing);
}

// Replaced and deleted files don't need this. It fails for other owners' files, which can still be read.
void ClearReadOnly(const std::string& file) {
  std::error_code notOurs;
  fs::permissions(file, fs::perms::owner_write, fs::perm_options::add, notOurs);
}

bool Write(const std::string& file, std::string_view bytes) {
  // An empty name writes nothing and gives false; empty bytes still make a file.
  if (!file.empty()) platform::ReplaceFile(file, bytes);
  return !file.empty();
}

template <class Read>
auto ReadSafely(const std::string& file, std::string_view complaint, Read read) {
  const auto work = [&]() -> std::optional<decltype(read())> {
    // A missing file gives nullopt without a log entry, a failed read gives it with one. A file
    // that is there but empty still gives a value.
    if (!IsFile(file)) return std::nullopt;
    ClearReadOnly(file);
    return read();
  };
  return Safely(work, complaint, file);
}

void Move(const std::string& from, const std::string& to) {
  std::error_code error;
  fs::rename(from, to, error);
  // rename can't cross file systems, so the bytes are copied and the source removed. The copy
  // comes first: if it throws, the source is still there.
  if (error == std::errc::cross_device_link) {
    platform::ReplaceFile(to, IOHelper::ReadAllBytes(from));
    fs::remove(from);
  } else if (error) {
    // Names only the destination, as SafeRenameFile's complaint already has the source.
    throw std::system_error(error, "cannot move it to " + to);
  }
}

template <class Wanted>
std::vector<std::string> Below(const std::string& folder, Wanted wanted) {
  std::vector<std::string> paths;
  // Throws when the folder doesn't exist.
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder))
    if (wanted(entry)) paths.push_back(entry.path().string());
  // The iterator gives entries in no set order; sorting makes the listing repeatable.
  std::ranges::sort(paths);
  return paths;
}

template <class Wanted>
Listing FilesBelow(const std::string& folder, Wanted name) {
  // No folder name gives nullopt, whereas a folder without a match gives an empty list. The match
  // sees the bare file name, not the folders above it.
  if (folder.empty()) return std::nullopt;
  return Below(folder, [&](const fs::directory_entry& entry) {
    return !entry.is_directory() && name(entry.path().filename().string());
  });
}

}  // namespace

// ---- paths ----

std::string GetHotUpdatePath() {
  HOTFIX();
  return GetFolders().persistent;
}

std::string GetTempImagePath() {
  HOTFIX();
  // Ends in a slash, unlike GetHotUpdatePath, so a file name can be appended directly. The folder
  // isn't created here.
  return GetFolders().persistent + "/TempFile/";
}

std::string GetPlatFormPath() { return GetFolders().data + "!assets/"; }

std::string GetAssetBundleFullPath(std::string_view assetpath) {
  const std::string downloaded = GetFolders().persistent + "/" + std::string(assetpath);
  // A downloaded file wins over the packaged one. The packaged path is returned unchecked, so a
  // name found in neither place still gives a path.
  return IsFile(downloaded) ? downloaded : GetPlatFormPath().append(assetpath);
}

std::string FormatToAmbrelPath(std::string_view path) { return TolvekCore::Replace(path, "\\", "/"); }
std::string FormatToSysFilePath(std::string_view path) { return Replace(path, "/", "\\"); }

std::optional<std::string> FullPathToAssetPath(std::string_view full_path) {
  const std::string path = FormatToAmbrelPath(full_path);
  // The slashes are made uniform first, or a path with backslashes would fail this test. With the
  // data folder "/game/data", "/game/data/ui/a.png" gives AssetsFolderName followed by
  // "/ui/a.png".
  if (!path.starts_with(GetFolders().data)) return std::nullopt;
  return std::string(AssetsFolderName) + Replace(path, GetFolders().data, "");
}

std::string GetFileExtension(std::string_view path) {
  return TolvekCore::AsciiLower(IOHelper::GetExtension(path));
}

// ---- folders ----

Listing GetSpecifyFilesInFolder(const std::string& path,
                                const std::optional<std::vector<std::string>>& extensions, bool exclude) {
  return FilesBelow(path, [&](const std::string& name) {
    // The comparison with exclude turns the choice round: a listed extension gives true, and true
    // != true leaves the file out. Without a list each file is taken, whatever exclude says.
    // GetFileExtension returns lower case, so the list must be in lower case too.
    return !extensions || (std::ranges::count(*extensions, GetFileExtension(name)) > 0) != exclude;
  });
}

Listing GetSpecifyFilesInFolder(const std::string& path, std::string_view pattern) {
  // To fnmatch "*.*" demands a dot and would miss "README", so it becomes "*". A "[" would open a
  // set; "[[]" is a set of that one character, so "a[1].txt" finds the file of just that name.
  const std::string wildcards = pattern == "*.*" ? "*" : Replace(pattern, "[", "[[]");
  return FilesBelow(path, [&](const std::string& name) {
    // FNM_NOESCAPE makes a backslash in the pattern an ordinary character.
    return fnmatch(wildcards.c_str(), name.c_str(), FNM_NOESCAPE) == 0;
  });
}

Listing GetAllFilesInFolder(const std::string& path) {
  return GetSpecifyFilesInFolder(path, std::nullopt, false);
}

std::vector<std::string> GetAllDirsInFolder(const std::string& path) {
  return Below(path, [](const fs::directory_entry& entry) { return entry.is_directory(); });
}

void CheckFileAndCreateDirWhenNeeded(const std::string& filePath) {
  // A bare file name has an empty parent path, for which nothing is created.
  CheckDirAndCreateWhenNeeded(fs::path(filePath).parent_path());
}

void CheckDirAndCreateWhenNeeded(const std::string& folderPath) {
  if (!folderPath.empty()) fs::create_directories(folderPath);
}

void DeleteDirectory(const std::string& dirPath) {
  // remove_all takes a missing path without complaint and would also delete a plain file, so both
  // are turned into an error here.
  if (!fs::is_directory(dirPath)) throw std::system_error(ENOENT, std::generic_category(), dirPath);
  fs::remove_all(dirPath);
}

bool SafeClearDir(const std::string& folderPath) {
  const auto work = [&] {
    // Clears by deleting the folder and making it again. If the second step fails, the folder is
    // gone and the result is false.
    IOHelper::DeleteDirectory(folderPath);
    CheckDirAndCreateWhenNeeded(folderPath);
    return true;
  };
  return Safely(work, "SafeClearDir failed! path = {0} with err = {1}", folderPath);
}

bool SafeDeleteDir(const std::string& folderPath) {
  const auto work = [&] {
    IOHelper::DeleteDirectory(folderPath);
    return true;
  };
  return Safely(work, "SafeDeleteDir failed! path = {0} with err: {1}", folderPath);
}

// ---- files ----

bool SafeWriteAllBytes(const std::string& outFile, std::string_view outBytes) {
  return Safely([&] { return Write(outFile, outBytes); },
                "SafeWriteAllBytes failed! path = {0} with err = {1}", outFile);
}

bool SafeWriteAllText(const std::string& outFile, std::string_view text) {
  HOTFIX(outFile, text);
  return Safely([&] { return Write(outFile, text); }, "SafeWriteAllText failed! path = {0} with err = {1}",
                outFile);
}

bool SafeWriteAllLines(const std::string& outFile, const std::vector<std::string>& outLines) {
  std::string text;
  // The last line gets its line break too: "a" and "b" give "a\nb\n", and no lines give an empty
  // file.
  for (const std::string& line : outLines) text.append(line).append("\n");
  return Safely([&] { return Write(outFile, text); }, "SafeWriteAllLines failed! path = {0} with err = {1}",
                outFile);
}

std::optional<std::string> SafeReadAllBytes(const std::string& inFile) {
  return ReadSafely(inFile, "SafeReadAllBytes failed! path = {0} with err = {1}",
                    [&] { return IOHelper::ReadAllBytes(inFile); });
}

std::optional<std::string> SafeReadAllText(const std::string& inFile) {
  return ReadSafely(inFile, "SafeReadAllText failed! path = {0} with err = {1}",
                    [&] { return IOHelper::ReadAllText(inFile); });
}

std::optional<std::vector<std::string>> SafeReadAllLines(const std::string& inFile) {
  return ReadSafely(inFile, "SafeReadAllLines failed! path = {0} with err = {1}",
                    [&] { return IOHelper::ReadAllLines(inFile); });
}

bool SafeRenameFile(const std::string& sourceFileName, const std::string& destFileName) {
  const auto work = [&] {
    if (IsFile(sourceFileName) && !AreOneFile(sourceFileName, destFileName)) {
      Move(sourceFileName, destFileName);
      ClearReadOnly(destFileName);
    }
    // True tells that a name was given and nothing threw, not that a file moved: a missing source
    // and a move onto itself count as well.
    return !sourceFileName.empty();
  };
  return Safely(work, "SafeRenameFile failed! path = {0} with err: {1}", sourceFileName);
}

bool SafeCopyFile(const std::string& fromFile, const std::string& toFile) {
  const auto work = [&] {
    if (!IsFile(fromFile)) return false;
    // Copying a file onto itself is skipped and counts as done. The whole file passes through
    // memory.
    if (!AreOneFile(fromFile, toFile)) platform::ReplaceFile(toFile, IOHelper::ReadAllBytes(fromFile));
    return true;
  };
  return Safely(work, "SafeCopyFile failed! formFile = {0}, toFile = {1}, with err = {2}", fromFile, toFile);
}

bool SafeDeleteFile(const std::string& filePath) {
  const auto work = [&] {
    // A file that is already gone counts as deleted. The test also keeps fs::remove, which takes
    // empty folders too, from removing one of that name.
    if (IsFile(filePath)) fs::remove(filePath);
    return true;
  };
  return Safely(work, "SafeDeleteFile failed! path = {0} with err: {1}", filePath);
}

// ---- pictures ----

std::string DeCompressEncodeToPNG(const Shared<Texture>& source) {
  // The picture is drawn before it can be read, which needs a device. SafeSaveTexture2DToPNG logs
  // this error and returns false.
  if (!platform::HasScreen()) throw std::runtime_error("there is no graphics device");
  const Shared<Texture> copy = platform::Temporary(source->Width(), source->Height());
  platform::Blit(source, copy);  // any format can be drawn; only this one can be read
  return platform::EncodePng(platform::ReadImage(*copy));
}

bool SafeSaveTexture2DToPNG(std::string_view texturePath, const std::string& outFile) {
  HOTFIX(texturePath, outFile);
  const auto work = [&] {
    if (outFile.empty()) return false;
    const Shared<Texture> texture = Engine::Ambrel::Asseter::LoadAsset<Texture>(texturePath, nullptr);
    // When no texture is found, && stops before the drawing and the result is false.
    return texture && Write(outFile, DeCompressEncodeToPNG(texture));
  };
  return Safely(work, "SafeSaveTexture2DToPNG failed! path = {0} with err = {1}", outFile);
}

DESCRIBE_NAMESPACE(GameUtility) {
  using platform::Text;  // nil counts as empty
  FUNCTIONS(GetHotUpdatePath, GetTempImagePath);
  // A nil path thus reaches Write as an empty name and gives false, while a nil text writes an
  // empty file.
  METHOD("SafeWriteAllText",
         [](Text outFile, Text text) { return SafeWriteAllText(std::string(outFile), text); });
  METHOD("SafeSaveTexture2DToPNG", [](Text texturePath, Text outFile) {
    return SafeSaveTexture2DToPNG(texturePath, std::string(outFile));
  });
}

}  // namespace GameUtility
