#include "update/remotepackages/format/package_index.h"

#include <fmt/core.h>

#include <algorithm>
#include <stdexcept>

#include "base/bytes.h"

using namespace platform;

namespace RemotePackage {
namespace {

constexpr int kDeepestGroup = 64;

// Throws unless the rest of the file has room for `count` items of at least `each` bytes.
std::size_t Believable(std::int64_t count, const Reader& reader, std::size_t each) {
  if (count < 0) throw std::runtime_error("a negative count in the package index");
  reader.Need(std::size_t(count) * each);
  return std::size_t(count);
}

void PutCount(std::string& out, std::size_t count) {
  if (count > UINT16_MAX) throw std::length_error("more than 65535 entries for the package index");
  Put(out, std::uint16_t(count));
}

void ReadPackage(Reader& reader, PackageInfo& package) {
  const auto type = reader.Get<std::uint8_t>();
  if (type > 1) throw std::runtime_error(fmt::format("unknown package type {}", type));
  package.Packed = type == 1;
  package.Path = std::string(reader.String());
  package.Crc = reader.Get<std::uint32_t>();
  package.Size = reader.Get<std::int32_t>();
  package.Priority = reader.Get<std::int32_t>();
  if (package.Packed) package.AbList.resize(Believable(reader.Get<std::uint16_t>(), reader, 1));
  for (std::string& bundle : package.AbList) bundle = reader.String();
}

void WritePackage(std::string& out, const PackageInfo& package) {
  Put(out, std::uint8_t(package.Packed));
  PutString(out, package.Path);
  Put(out, package.Crc);
  Put(out, package.Size);
  Put(out, package.Priority);
  if (!package.Packed) return;
  PutCount(out, package.AbList.size());
  for (const std::string& bundle : package.AbList) PutString(out, bundle);
}

template <class T>
const char* CommaAfter(const T& item, const auto& items) {
  return &item == &items.back() ? "" : ",";
}

void DumpPackage(std::string& out, const PackageInfo& package) {
  out +=
      fmt::format("\t\t\t\"index\":\"{}\",\n\t\t\t\"type\":\"{}\",\n\t\t\t\"typeName\":\"{}\",\n", package.Id,
                  int(package.Packed), package.Packed ? "MultiABPackageInfo" : "SingleABPackageInfo");
  if (package.Packed) {
    out += "\t\t\t\"AbList\":[\n";
    for (const std::string& bundle : package.AbList)
      out += fmt::format("\t\t\t\t\"{}\"{}\n", bundle, CommaAfter(bundle, package.AbList));
    out += "\t\t\t],\n";
  }
  out += fmt::format(
      "\t\t\t\"Path\":\"{}\",\n\t\t\t\"Crc\":\"{}\",\n\t\t\t\"Size\":{},\n\t\t\t\"Priority\":{}\n",
      package.Path, package.Crc, package.Size, package.Priority);
}

}  // namespace

bool PackageInfo::ContainsAb(std::string_view abPath) const {
  return Packed ? std::ranges::count(AbList, abPath) > 0 : Path == abPath;
}

const PackageGroupInfo* PackageGroups::GetGroup(std::string_view name) const {
  const auto found = std::ranges::find(Children, name, &PackageGroupInfo::Name);
  return found == Children.end() ? nullptr : &*found;
}

PackageGroupInfo& PackageGroups::AddGroup(std::string name) {
  Children.emplace_back().Name = std::move(name);
  return Children.back();
}

void PackageGroups::RemoveGroup(std::string_view name) {
  Children.remove_if([name](const PackageGroupInfo& group) { return group.Name == name; });
}

const PackageInfo* RemoteResConfig::GetRemotePackageByABName(std::string_view abName) const {
  const auto found = packageMap.find(abName);
  return found == packageMap.end() ? nullptr : found->second;
}

const PackageInfo& RemoteResConfig::AddRemotePackage(PackageInfo packageInfo) {
  return Enter(packageList.emplace_back(std::move(packageInfo)));
}

const PackageInfo& RemoteResConfig::Enter(PackageInfo& package) {
  package.Id = std::int32_t(packageList.size()) - 1;
  for (int i = 0; i < package.AbCount(); ++i)
    if (!packageMap.emplace(package.GetAbPathByIndex(i), &package).second)
      throw std::runtime_error("two packages carry " + package.GetAbPathByIndex(i));
  return package;
}

std::shared_ptr<RemoteResConfig> RemoteResConfig::From(std::string_view bytes) {
  Reader reader(bytes);
  auto index = std::make_shared<RemoteResConfig>();
  const std::size_t paths = reader.Get<std::uint16_t>();
  index->packageMap.max_load_factor(0.5f);  // a fifth faster to fill
  index->packageMap.reserve(std::min(paths, reader.Left()));
  for (int left = reader.Get<std::uint16_t>(); left > 0; --left) {
    PackageInfo& package = index->packageList.emplace_back();
    ReadPackage(reader, package);
    index->Enter(package);
  }
  index->ReadGroups(reader, reader.Get<std::uint16_t>(), *index, 0);
  return index;
}

void RemoteResConfig::ReadGroups(Reader& reader, std::int64_t count, PackageGroups& into, int depth) const {
  if (count > 0 && depth == kDeepestGroup) throw std::runtime_error("package groups are nested too deeply");
  for (std::size_t left = Believable(count, reader, 9); left > 0; --left) {
    PackageGroupInfo& group = into.AddGroup(std::string(reader.String()));
    group.AbList.resize(Believable(reader.Get<std::int32_t>(), reader, 2));
    for (const PackageInfo*& package : group.AbList) package = &GetRemotePackage(reader.Get<std::uint16_t>());
    ReadGroups(reader, reader.Get<std::int32_t>(), group, depth + 1);
  }
}

std::uint16_t RemoteResConfig::PlaceOf(const PackageInfo* package) const {
  if (!package || std::size_t(package->Id) >= packageList.size() ||
      &packageList[std::size_t(package->Id)] != package)
    throw std::runtime_error("未找到package索引");
  return std::uint16_t(package->Id);
}

std::string RemoteResConfig::ToBytes() const {
  std::string out;
  PutCount(out, std::min<std::size_t>(packageMap.size(), UINT16_MAX));  // only a hint for the reader
  PutCount(out, packageList.size());
  for (const PackageInfo& package : packageList) WritePackage(out, package);
  PutCount(out, Children.size());
  for (const PackageGroupInfo& group : Children) WriteGroup(out, group);
  return out;
}

void RemoteResConfig::WriteGroup(std::string& out, const PackageGroupInfo& group) const {
  PutString(out, group.Name);
  Put(out, std::int32_t(group.AbList.size()));
  for (const PackageInfo* package : group.AbList) Put(out, PlaceOf(package));
  Put(out, std::int32_t(group.Children.size()));
  for (const PackageGroupInfo& child : group.Children) WriteGroup(out, child);
}

std::string RemoteResConfig::ToString() const {
  std::string out = "{\n\t\"packageMap\":[\n";
  for (const PackageInfo& package : packageList) {
    out += "\t\t{\n";
    DumpPackage(out, package);
    out += fmt::format("\t\t}}{}\n", CommaAfter(package, packageList));
  }
  out += "\t],\n\t\"Children\":{\n";
  for (const PackageGroupInfo& group : Children) {
    out += fmt::format("\t\t\"{}\":{{\n", group.Name);
    DumpGroup(out, group, "\t\t\t");
    out += fmt::format("\t\t}}{}\n", CommaAfter(group, Children));
  }
  return out + "\t}\n}\n";
}

void RemoteResConfig::DumpGroup(std::string& out, const PackageGroupInfo& group,
                                const std::string& tabs) const {
  out += fmt::format("{0}\"Name\":\"{1}\",\n{0}\"AbList\":[\n", tabs, group.Name);
  for (const PackageInfo* const& package : group.AbList) {
    const std::uint16_t place = PlaceOf(package);
    out += fmt::format("{0}\t{{\n{0}\t\t\"idx\":{1},\n{0}\t\t\"path\":\"{2}\"\n{0}\t}}{3}\n", tabs, place,
                       package->Path, CommaAfter(package, group.AbList));
  }
  out += fmt::format("{0}],\n{0}\"Children\":{{\n", tabs);
  for (const PackageGroupInfo& child : group.Children) DumpGroup(out, child, tabs + "\t");
  out += tabs + "}\n";
}

}  // namespace RemotePackage
