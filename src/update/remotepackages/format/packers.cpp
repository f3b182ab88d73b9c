#include "update/remotepackages/format/packers.h"

#include <algorithm>
#include <cstdint>

#include "base/bytes.h"
#include "base/files.h"
#include "platform/device/disk.h"
#include "platform/device/zip.h"
#include "update/remotepackages/format/multi_file_read_stream.h"

using namespace platform;

namespace RemotePackage {
namespace {

constexpr std::size_t kCopyBuffer = 102400;

NamedFiles WithBytes(NamedFiles files) {
  for (auto& [name, pathThenBytes] : files) {
    std::optional<std::string> bytes = ReadFile(pathThenBytes);
    if (!bytes) throw std::runtime_error("cannot read " + pathThenBytes);
    pathThenBytes = std::move(*bytes);
  }
  return files;
}

OutFile BeginEntry(const std::string& outputDir, std::string_view name,
                   std::vector<std::string>& outputFiles) {
  const std::optional<std::string> path = StrictPath(outputDir, name);
  if (!path) throw std::runtime_error("an entry leaves its folder: " + std::string(name));
  outputFiles.emplace_back(name);
  return OutFile(*path, OutFile::Mode::Anew);
}

}  // namespace

std::string PackageDefaultPacker::BytesOf(const NamedFiles& files) {
  if (files.size() > UINT16_MAX) throw std::length_error("more than 65535 files for one package");
  std::string package;
  Put(package, std::uint16_t(files.size()));
  for (const auto& [name, bytes] : files) {
    if (bytes.size() > INT32_MAX) throw std::length_error("too large for a package: " + name);
    PutString(package, name);
    Put(package, std::int32_t(bytes.size()));
    package += bytes;
  }
  return package;
}

void PackageDefaultPacker::Pack(const NamedFiles& files, const std::string& output) const {
  ReplaceFile(output, BytesOf(WithBytes(files)));
}

void PackageDefaultPacker::Unpack(const std::string& input, const std::string& outputDir,
                                  std::vector<std::string>& outputFiles) const {
  MultiFileReadStream stream(std::vector{input});
  std::vector<char> buffer(kCopyBuffer);
  const auto next = [&](std::int64_t most) {
    const int size = stream.Read(buffer, 0, int(std::min(most, std::ssize(buffer))));
    if (size == 0) throw EndOfData();
    return std::string_view(buffer.data(), std::size_t(size));
  };

  for (int entries = Reader(next(2)).Get<std::uint16_t>(); entries > 0; --entries) {
    Reader head(next(4096));  // enough for any name and length
    const std::string_view name = head.String();
    std::int64_t left = head.Get<std::int32_t>();
    if (left < 0) throw std::runtime_error("an entry of negative length: " + std::string(name));
    stream.SetPosition(stream.Position() - std::int64_t(head.Left()));
    for (OutFile file = BeginEntry(outputDir, name, outputFiles); file.Length() < left;)
      file.Write(next(left - file.Length()));
  }
}

void PackageZIPPacker::Pack(const NamedFiles& files, const std::string& output) const {
  WriteZip(output, WithBytes(files));
}

void PackageZIPPacker::Unpack(const std::string& input, const std::string& outputDir,
                              std::vector<std::string>& outputFiles) const {
  ZipReader archive(input);
  std::vector<char> buffer(kCopyBuffer);
  for (std::size_t entry = 0; entry < archive.Entries().size(); ++entry) {
    const std::string& name = archive.Entries()[entry].name;
    if (name.ends_with('/')) continue;  // a folder, which its files create
    OutFile file = BeginEntry(outputDir, name, outputFiles);
    archive.Begin(entry);
    while (archive.Copy(buffer, file) > 0) continue;
  }
}

}  // namespace RemotePackage
