// Folders copied, and files read and written whole: an older set beside IOHelper. Its texts are UTF-8 without
// a mark.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/delegate.h"

namespace QirIO {

std::string getUniPathFormat(std::string_view path);  // every backslash turned

// Replaces files that exist. Left out are those whose source path is in `excludeList` and those for which
// `copyCondition(source, destination)` says no.
using CopyCondition = platform::Delegate<bool(const std::string&, const std::string&)>;
void CopyDirectory(const std::string& srcdir, const std::string& desdir,
                   const std::vector<std::string>& excludeList = {}, const CopyCondition& copyCondition = {});
void DirectoryCopyToFilePath(const std::string& srcdir, const std::string& desdir);

std::optional<std::string> ReadBytesFormFile(const std::string& path);  // none when there is no such file
std::optional<std::string> ReadStringFormFile(const std::string& path);
void SaveBytesToFile(const std::string& path, std::string_view data);  // does nothing without data
void SaveStringToFile(const std::string& path, std::string_view fileStr);  // does nothing without a path
void CreateEmptyTxtFile(const std::string& path);  // which holds one line end

}  // namespace QirIO
