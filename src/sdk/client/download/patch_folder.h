// What the three updaters share on the phone: one folder, the lists in it, and the preferences that say what
// it holds.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "sdk/client/download/download_task.h"

namespace VandSpace::PatchFolder {

inline constexpr std::string_view CACHE_DIR = "VandGamePatch";
inline constexpr std::string_view Local_Version =
    "vand-local-version";  // the application's, at the last list
inline constexpr std::string_view LOCAL_HOT_VERSION = "vand-local-hot-version";
inline constexpr std::string_view LIST_FILE_MD5_TAG = "LIST_FILE_MD5_TAG";  // of both patch updaters
inline constexpr std::string_view DECOMPRESSED_FILES_TAG = "decompressed_files";

std::string Path(std::string_view name = {});  // makes the folder; without a name it ends in "/"
void Delete();  // with the record of the archives that were unpacked in it
void DeleteFile(const std::string& path);  // when it is there

// "…|md5|name|size|…", the MD5 at `md5Column`; the bean has no address yet. None for a line with too few
// columns; throws for a size that is no number, and for a name that leaves the folder.
std::optional<DownloadBean> BeanOfLine(std::string_view line, std::size_t md5Column);
std::vector<std::string_view> LinesOf(std::string_view text);  // those that aren't empty

}  // namespace VandSpace::PatchFolder
