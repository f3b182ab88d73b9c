#include "core/io_helper.h"

#include <cerrno>
#include <filesystem>
#include <fstream>
#include <system_error>

#include "base/files.h"
#include "core/string_utils.h"

namespace fs = std::filesystem;
using platform::GetFolders;
using TolvekCore::ByteOrderMark;
using TolvekCore::Replace;

namespace Engine::Ambrel::IOHelper {
namespace {

#ifdef __ANDROID__
constexpr bool kAndroid = true;  // what the game came with lies inside its package, at a URL
#else
constexpr bool kAndroid = false;
#endif

bool IsSlash(char c) { return c == '/' || c == '\\'; }
std::string TurnSlashes(std::string_view path) { return Replace(path, "\\", "/"); }

std::size_t NameStart(std::string_view path) { return path.rfind('/') + 1; }  // 0 without a slash

// Position of the last dot in the file name, or the path's end.
std::size_t ExtensionStart(std::string_view path) {
  const std::size_t dot = path.rfind('.');
  return dot == path.npos || dot < NameStart(path) ? path.size() : dot;
}

// Decodes by the byte-order mark, which it takes off, or else by `encoding`.
std::string DecodeFile(std::string_view bytes, TextEncoding encoding) {
  for (const auto marked : {TextEncoding::Utf8, TextEncoding::Utf16, TextEncoding::BigEndianUtf16}) {
    const std::string_view mark = ByteOrderMark(marked);
    if (bytes.starts_with(mark)) return Decode(bytes.substr(mark.size()), marked);
  }
  return Decode(bytes, encoding);
}

[[noreturn]] void Fail(const std::string& what) {  // for the system call that has just failed
  throw std::system_error(errno, std::generic_category(), what);
}

}  // namespace

std::string Combine(std::initializer_list<std::string_view> paths) {
  std::string all;
  for (const std::string_view path : paths) {
    if (path.empty()) continue;
    if (!all.empty()) {
      if (path.size() > 2 && path[1] == ':' && IsSlash(path[2])) break;
      if (IsSlash(all.back()) && IsSlash(path[0])) all.pop_back();
      if (!all.empty() && !IsSlash(all.back()) && !IsSlash(path[0])) all += '/';
    }
    all += path;
  }
  return all;
}

std::string AppendSlash(std::string_view path) {
  return std::string(path) + (path.empty() || path.ends_with('/') ? "" : "/");
}
bool LastIsSlash(std::string_view path) { return path.ends_with('/'); }

std::string_view UrlPrefix() { return "file://"; }
std::string ProjectDir() { return AppendSlash(GetFolders().data); }

std::string BuiltinPath(std::string_view path) {
  return Combine({AppendSlash(GetFolders().packaged), AdjustPath(path)});
}
std::string BuiltinUrl(std::string_view path) {
  return Combine({std::string(kAndroid ? "" : UrlPrefix()) + BuiltinPath(), AdjustUrl(path)});
}
std::string ExternalPath(std::string_view path) {
  return Combine({AppendSlash(GetFolders().persistent), AdjustPath(path)});
}
std::string ExternalUrl(std::string_view path) {
  return Combine({std::string(UrlPrefix()) + ExternalPath(), AdjustUrl(path)});
}
std::string AdjustPath(std::string_view path) {
  std::string result = TurnSlashes(path);
  while (true) {
    const std::size_t dots = result.find("..");
    if (dots == result.npos || dots == 0 || result[dots - 1] != '/') return result;
    const std::string tail = result.substr(dots + 2);
    const std::size_t parent = std::string_view(result).substr(0, dots - 1).rfind('/');
    if (parent == result.npos || parent == 0) return tail;
    result = result.substr(0, parent) + tail;
  }
}

std::string AdjustUrl(std::string_view path) {
  return kAndroid ? std::string(path) : Replace(Replace(TurnSlashes(path), " ", "%20"), "@", "%40");
}

std::string GetDirectory(std::string_view path) {
  if (path.find('.', 1) != path.npos) {
    if (path.find('/', 1) == path.npos) return {};
    if (ExtensionStart(path) != path.size()) path = path.substr(0, path.rfind('/'));
  }
  if (path.ends_with('/')) path.remove_suffix(1);
  return std::string(path);
}

std::string GetPathWithoutExt(std::string_view path) {
  return std::string(path.substr(0, ExtensionStart(path)));
}
std::string GetFileName(std::string_view path) { return std::string(path.substr(NameStart(path))); }
std::string GetFileNameWithoutExt(std::string_view path) { return GetFileName(GetPathWithoutExt(path)); }
std::string GetExtension(std::string_view path) {
  const std::string_view extension = path.substr(ExtensionStart(path));
  return std::string(extension == "." ? "" : extension);
}
bool HasExtension(std::string_view path) { return !GetExtension(path).empty(); }
std::string ChangeExtension(std::string_view path, std::string_view extension) {
  if (path.empty() || !extension.data()) return GetPathWithoutExt(path);
  return GetPathWithoutExt(path) + (extension.starts_with('.') ? "" : ".") + std::string(extension);
}

std::int32_t PathHashCode(std::string_view path) {
  return TolvekCore::StringUtils::IHashCode(TurnSlashes(path));
}
std::int32_t FileNameHashCode(std::string_view path) { return PathHashCode(GetFileName(TurnSlashes(path))); }
std::int32_t FileNameWithoutExtHashCode(std::string_view path) {
  return PathHashCode(GetFileNameWithoutExt(TurnSlashes(path)));
}
std::int32_t HashCode(std::string_view str, int index, int end) {
  return index < end ? TolvekCore::StringUtils::IHashCode(TurnSlashes(str), index, end - index) : 0;
}

void CreateDirectory(std::string_view path) {
  const std::string directory = GetDirectory(path);
  if (!fs::exists(path) && !directory.empty()) fs::create_directories(directory);
}

void DeleteDirectory(const std::string& dir) {
  if (fs::is_directory(dir)) fs::remove_all(dir);
}

void DeleteEmptyDirectory(const std::string& dir) {
  if (!fs::is_directory(dir)) return;
  for (const auto& entry : fs::directory_iterator(dir))
    if (entry.is_directory()) DeleteEmptyDirectory(entry.path().string());
  if (fs::is_empty(dir)) fs::remove(dir);
}

void WriteAllBytes(const std::string& path, std::string_view bytes) { platform::ReplaceFile(path, bytes); }

void WriteAllText(const std::string& path, std::string_view contents, TextEncoding encoding) {
  platform::ReplaceFile(path, std::string(ByteOrderMark(encoding)) + Encode(contents, encoding));
}

void WriteAllLines(const std::string& path, const std::vector<std::string>& contents, TextEncoding encoding) {
  std::string text;
  for (const std::string& line : contents) text.append(line).append("\n");
  WriteAllText(path, text, encoding);
}

void AppendAllText(const std::string& path, std::string_view contents, TextEncoding encoding) {
  std::ofstream file(path, std::ios::binary | std::ios::app | std::ios::ate);
  if (file.tellp() == 0) file << ByteOrderMark(encoding);
  file << Encode(contents, encoding);
  file.close();
  if (!file) Fail("cannot append to " + path);
}

std::string ReadAllBytes(const std::string& path) {
  if (fs::file_size(path) > INT32_MAX) {
    throw std::system_error(EFBIG, std::generic_category(),
                            "Reading more than 2GB with this call is not supported");
  }
  auto bytes = platform::ReadFile(path);
  if (!bytes) Fail("cannot read " + path);
  return *std::move(bytes);
}

std::string ReadAllText(const std::string& path, TextEncoding encoding) {
  return DecodeFile(ReadAllBytes(path), encoding);
}

std::vector<std::string> ReadAllLines(const std::string& path, TextEncoding encoding) {
  const std::string text = StringHelper::AdjustWrap(ReadAllText(path, encoding));
  std::vector<std::string> lines;
  for (const std::string_view line : TolvekCore::Split(text, "\n")) lines.emplace_back(line);
  if (lines.back().empty()) lines.pop_back();  // after the last line's end
  return lines;
}

}  // namespace Engine::Ambrel::IOHelper
