// Copies folders, and reads and writes whole files: an older set beside IOHelper. Texts are UTF-8 without a
// byte order mark.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/delegate.h"

namespace QirIO {

std::string getUniPathFormat(std::string_view path);  // with "/" for each backslash

// CopyDirectory replaces existing files. It leaves out those whose source path is in `excludeList` or for
// which `copyCondition(source, destination)` returns false.
using CopyCondition = platform::Delegate<bool(const std::string&, const std::string&)>;
void CopyDirectory(const std::string& srcdir, const std::string& desdir,
                   const std::vector<std::string>& excludeList = {}, const CopyCondition& copyCondition = {});
void DirectoryCopyToFilePath(const std::string& srcdir, const std::string& desdir);

std::optional<std::string> ReadBytesFormFile(const std::string& path);  // null: no such file
std::optional<std::string> ReadStringFormFile(const std::string& path);
void SaveBytesToFile(const std::string& path, std::string_view data);  // does nothing without data
void SaveStringToFile(const std::string& path, std::string_view fileStr);  // does nothing without a path
void CreateEmptyTxtFile(const std::string& path);  // which holds one line end

}  // namespace QirIO
