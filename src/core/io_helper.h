// Paths, and files read, written, copied and deleted as a whole. Paths are joined with "/".
// What can't be read, written or deleted throws std::system_error. A file that is written whole appears at
// once or not at all, with its folders, so that a crash leaves the old one.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "core/text_encoding.h"

namespace Engine::Ambrel::IOHelper {

using TolvekCore::TextEncoding;

// Skips empty parts and leaves one separator, of either kind, between two. Stops before a part with a drive.
std::string Combine(std::initializer_list<std::string_view> paths);
std::string AppendSlash(std::string_view path);  // unless it is empty or ends in one
bool LastIsSlash(std::string_view path);

// Paths in the folders of base/files.h: Builtin in `packaged`, External in `persistent`; ProjectDir is
// `data`. Folders end in a slash.
std::string BuiltinPath(std::string_view path = {});
std::string BuiltinUrl(std::string_view path = {});
std::string ExternalPath(std::string_view path = {});
std::string ExternalUrl(std::string_view path = {});
std::string ProjectDir();
std::string_view UrlPrefix();

std::string AdjustPath(std::string_view path);  // backslashes turned, ".." resolved but at the start
std::string AdjustUrl(std::string_view path);  // backslashes turned, " " and "@" escaped; on Android `path`

// The folder of a file, without slash at its end. A name without a dot is taken for a folder.
std::string GetDirectory(std::string_view path);
std::string GetPathWithoutExt(std::string_view path);
std::string GetFileName(std::string_view path);
std::string GetFileNameWithoutExt(std::string_view path);
std::string GetExtension(std::string_view path);  // with its dot; empty when there is none
bool HasExtension(std::string_view path);
std::string ChangeExtension(std::string_view path, std::string_view extension);  // with or without its dot

// Equal for paths that differ only in the case of a to z and in the kind of slash.
std::int32_t PathHashCode(std::string_view path);
std::int32_t FileNameHashCode(std::string_view path);
std::int32_t FileNameWithoutExtHashCode(std::string_view path);
std::int32_t HashCode(std::string_view str, int index, int end);  // places count UTF-16 units

void CreateDirectory(std::string_view path);  // makes GetDirectory(path), unless something is at `path`
void DeleteDirectory(const std::string& dir);  // with all that is in it
void DeleteEmptyDirectory(const std::string& dir);  // first deletes empty ones inside it

// Text files are written with a byte-order mark. When reading, a mark overrides `encoding`.
void WriteAllBytes(const std::string& path, std::string_view bytes);
void WriteAllText(const std::string& path, std::string_view contents,
                  TextEncoding encoding = TextEncoding::Utf8);
void WriteAllLines(const std::string& path, const std::vector<std::string>& contents,
                   TextEncoding encoding = TextEncoding::Utf8);
void AppendAllText(const std::string& path, std::string_view contents,
                   TextEncoding encoding = TextEncoding::Utf8);
std::string ReadAllBytes(const std::string& path);
std::string ReadAllText(const std::string& path, TextEncoding encoding = TextEncoding::Utf8);
std::vector<std::string> ReadAllLines(const std::string& path, TextEncoding encoding = TextEncoding::Utf8);

}  // namespace Engine::Ambrel::IOHelper
