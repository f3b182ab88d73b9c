// Functions for paths, files and folders, for scripts, updates and battle records. Those named Safe never
// throw: they log one error and return false or nullopt. They make missing folders, ignore read-only marks,
// and replace a file at once or not at all. All others throw std::system_error.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/object.h"

namespace platform {
class Texture;
}

namespace GameUtility {

// ---- paths ----

std::string GetHotUpdatePath();  // the persistent folder, without a slash at its end
std::string GetTempImagePath();  // with a slash at its end
std::string GetPlatFormPath();  // the prefix of packaged files' names on a phone
std::string GetAssetBundleFullPath(std::string_view assetpath);  // the downloaded file, else the packaged one
std::string FormatToAmbrelPath(std::string_view path);  // with slashes
std::string FormatToSysFilePath(std::string_view path);  // with backslashes
std::optional<std::string> FullPathToAssetPath(std::string_view full_path);  // nullopt outside data folder
std::string GetFileExtension(std::string_view path);  // ".png", in small letters; "" when there is none

// ---- folders ----

// Files on all levels below `path`, sorted; nullopt for an empty path.
using Listing = std::optional<std::vector<std::string>>;
Listing GetSpecifyFilesInFolder(const std::string& path,
                                const std::optional<std::vector<std::string>>& extensions, bool exclude);
Listing GetSpecifyFilesInFolder(const std::string& path, std::string_view pattern);  // with * and ?
Listing GetAllFilesInFolder(const std::string& path);
std::vector<std::string> GetAllDirsInFolder(const std::string& path);

void CheckFileAndCreateDirWhenNeeded(const std::string& filePath);  // both ignore an empty path
void CheckDirAndCreateWhenNeeded(const std::string& folderPath);
void DeleteDirectory(const std::string& dirPath);

bool SafeClearDir(const std::string& folderPath);  // afterwards it is there, and empty
bool SafeDeleteDir(const std::string& folderPath);  // true also when there is no such folder

// ---- files; an empty path gives false or nullopt, and no log ----

bool SafeWriteAllBytes(const std::string& outFile, std::string_view outBytes);
bool SafeWriteAllText(const std::string& outFile, std::string_view text);
bool SafeWriteAllLines(const std::string& outFile, const std::vector<std::string>& outLines);

// A missing file gives nullopt, without a log. Texts are UTF-8, unless a byte-order mark says otherwise.
std::optional<std::string> SafeReadAllBytes(const std::string& inFile);
std::optional<std::string> SafeReadAllText(const std::string& inFile);
std::optional<std::vector<std::string>> SafeReadAllLines(const std::string& inFile);

// When these fail, or both paths name one file, nothing has changed.
bool SafeRenameFile(const std::string& sourceFileName,
                    const std::string& destFileName);  // true for a missing source
bool SafeCopyFile(const std::string& fromFile, const std::string& toFile);  // false for a missing source
bool SafeDeleteFile(const std::string& filePath);  // true also for an empty path or a missing file

// ---- pictures; both need a graphics device ----

std::string DeCompressEncodeToPNG(const platform::Shared<platform::Texture>& source);
bool SafeSaveTexture2DToPNG(std::string_view texturePath, const std::string& outFile);

}  // namespace GameUtility
