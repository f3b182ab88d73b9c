// The folder of downloaded patches, which the SDK's three updaters share: its path, the lines of its lists,
// and the preferences that record its content.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "sdk/client/download/download_task.h"

namespace VandSpace::PatchFolder {

inline constexpr std::string_view CACHE_DIR = "VandGamePatch";
// The application's version when a list was last fetched.
inline constexpr std::string_view Local_Version = "vand-local-version";
inline constexpr std::string_view LOCAL_HOT_VERSION = "vand-local-hot-version";
inline constexpr std::string_view LIST_FILE_MD5_TAG = "LIST_FILE_MD5_TAG";  // of both patch updaters
inline constexpr std::string_view DECOMPRESSED_FILES_TAG = "decompressed_files";

std::string Path(std::string_view name = {});  // makes the folder; without a name it ends in "/"
void Delete();  // also clears the record of unpacked archives
void DeleteFile(const std::string& path);  // when it is there

// Reads a line "…|md5|name|size|…", whose MD5 is in column `md5Column`, counted from 0; `url` stays empty.
// Returns nullopt for too few columns. Throws for a bad size, and for a name that leaves the folder.
std::optional<DownloadBean> BeanOfLine(std::string_view line, std::size_t md5Column);
std::vector<std::string_view> LinesOf(std::string_view text);  // those that aren't empty

}  // namespace VandSpace::PatchFolder
