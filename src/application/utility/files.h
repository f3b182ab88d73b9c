// Of GameUtility: the forms of paths, and folders and files for scripts, updates and battle records.
// What begins with Safe never throws: it logs one error and gives false or none. It makes missing folders,
// minds no read-only mark, and replaces a file at once or not at all. All else throws std::system_error.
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
std::string GetTempImagePath();  // with one
std::string GetPlatFormPath();  // what stands before a packaged file's name on a phone
std::string GetAssetBundleFullPath(std::string_view assetpath);  // the downloaded file, else the packaged one
std::string FormatToAmbrelPath(std::string_view path);  // with slashes
std::string FormatToSysFilePath(std::string_view path);  // with backslashes
std::optional<std::string> FullPathToAssetPath(std::string_view full_path);  // none outside the data folder
std::string GetFileExtension(std::string_view path);  // ".png", in small letters; "" when there is none

// ---- folders ----

// Of all levels below `path`, sorted; none for an empty path.
using Listing = std::optional<std::vector<std::string>>;
Listing GetSpecifyFilesInFolder(const std::string& path,
                                const std::optional<std::vector<std::string>>& extensions, bool exclude);
Listing GetSpecifyFilesInFolder(const std::string& path, std::string_view pattern);  // with * and ?
Listing GetAllFilesInFolder(const std::string& path);
std::vector<std::string> GetAllDirsInFolder(const std::string& path);

void CheckFileAndCreateDirWhenNeeded(const std::string& filePath);  // both pass over an empty path
void CheckDirAndCreateWhenNeeded(const std::string& folderPath);
void DeleteDirectory(const std::string& dirPath);

bool SafeClearDir(const std::string& folderPath);  // afterwards it is there, and empty
bool SafeDeleteDir(const std::string& folderPath);  // true also when there is none

// ---- files; an empty path gives false or none without a word ----

bool SafeWriteAllBytes(const std::string& outFile, std::string_view outBytes);
bool SafeWriteAllText(const std::string& outFile, std::string_view text);
bool SafeWriteAllLines(const std::string& outFile, const std::vector<std::string>& outLines);

// So does a missing file. Texts are UTF-8, unless a byte-order mark says otherwise.
std::optional<std::string> SafeReadAllBytes(const std::string& inFile);
std::optional<std::string> SafeReadAllText(const std::string& inFile);
std::optional<std::vector<std::string>> SafeReadAllLines(const std::string& inFile);

// When these fail, or both paths name one file, nothing has changed.
bool SafeRenameFile(const std::string& sourceFileName,
                    const std::string& destFileName);  // true without source
bool SafeCopyFile(const std::string& fromFile, const std::string& toFile);  // false without source
bool SafeDeleteFile(const std::string& filePath);  // true also for an empty path or a missing file

// ---- pictures; both need a graphics device ----

std::string DeCompressEncodeToPNG(const platform::Shared<platform::Texture>& source);
bool SafeSaveTexture2DToPNG(std::string_view texturePath, const std::string& outFile);

}  // namespace GameUtility
