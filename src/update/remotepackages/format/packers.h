// Packers write and read the file of a multi-bundle package, in two formats. They have no state, so threads
// may share one; errors throw.
#pragma once

#include <string>
#include <utility>
#include <vector>

namespace RemotePackage {

using NamedFiles =
    std::vector<std::pair<std::string, std::string>>;  // the name inside a package, and the path

class IPackagePacker {
 public:
  virtual ~IPackagePacker() = default;
  virtual void Pack(const NamedFiles& files, const std::string& output) const = 0;
  // Each name is added to `outputFiles` before its file is created, so the list is also good for cleaning up.
  // A name that is absolute or has a ".." step throws, and is not listed.
  virtual void Unpack(const std::string& input, const std::string& outputDir,
                      std::vector<std::string>& outputFiles) const = 0;
};

class PackageDefaultPacker : public IPackagePacker {  // a count; then each file's name, length and bytes
 public:
  static std::string BytesOf(const NamedFiles& namesAndBytes);
  void Pack(const NamedFiles& files, const std::string& output) const override;
  void Unpack(const std::string& input, const std::string& outputDir,
              std::vector<std::string>& outputFiles) const override;
};

class PackageZIPPacker : public IPackagePacker {
 public:
  void Pack(const NamedFiles& files, const std::string& output) const override;
  void Unpack(const std::string& input, const std::string& outputDir,
              std::vector<std::string>& outputFiles) const override;
};

}  // namespace RemotePackage
