// A package server on loopback, and a phone whose package manager is pointed at it.
//   site.Publish("1", {{"a.bundle"}, {"pair.bytes", {"x.bundle", "y.bundle"}}});
//   site.Initialise("1");
#pragma once

#include <fmt/core.h>

#include <filesystem>
#include <optional>
#include <random>
#include <set>
#include <thread>

#include "base/clock.h"
#include "base/files.h"
#include "base/temporary_folder.h"
#include "platform/assets/data_assets.h"
#include "platform/device/archive.h"
#include "platform/device/delete_folder.h"
#include "platform/device/http.h"
#include "platform/scene/app.h"
#include "standins/file_server.h"
#include "support/caught_log.h"
#include "update/remotepackages/format/package_index.h"
#include "update/remotepackages/format/package_utils.h"
#include "update/remotepackages/package_group.h"
#include "update/remotepackages/package_manager.h"

class PackageSite {
 public:
  using Bundle = RemotePackage::PackageManager::Bundle;
  using Fault = FileServer::Fault;
  struct Package {
    std::string path;
    std::vector<std::string> bundles = {};  // empty: the package is a bundle itself
    std::string group = "";  // "top" or "top/child"
    int priority = 0;
    std::string edition = "";  // a bundle's text is its path and this
  };

  PackageSite() { NewManager(); }
  ~PackageSite() { platform::AwaitDeletions(); }  // they would get in the way of the folders' own end

  // Renews the manager, as a new start of the program does.
  void NewManager() {
    if (manager) manager->DestroySelf();
    manager = RemotePackage::PackageManager::Instance();
    manager->CacheDir = phone / "cache";
    manager->RemoteURLRoot = http.Url("/res");
    manager->PackagePacker = std::make_shared<RemotePackage::PackageDefaultPacker>();
  }

  static std::string BundleBytes(const std::string& text) {
    std::string noise(20000, 0);  // worth cutting in half
    std::ranges::generate(noise, std::minstd_rand(unsigned(text.size())));
    return platform::PackArchive({{"text.txt", text}, {"noise.txt", noise}});
  }
  static std::string TextOf(const Bundle& bundle) {
    return bundle ? std::string(platform::AssetAs<platform::TextAsset>(bundle->Load("text"))->bytes) : "none";
  }

  void Publish(const std::string& version, const std::vector<Package>& packages) {
    RemotePackage::RemoteResConfig index;
    for (const Package& package : packages) {
      const std::string file = served / ("abs/" + package.path);
      platform::ReplaceFile(file, BundleBytes(package.path + package.edition));
      RemotePackage::NamedFiles files;
      for (const std::string& name : package.bundles) {
        files.emplace_back(name, served / fmt::format("loose/{}", files.size()));
        platform::ReplaceFile(files.back().second, BundleBytes(name + package.edition));
      }
      if (!files.empty()) RemotePackage::PackageDefaultPacker().Pack(files, file);
      const auto& info = index.AddRemotePackage({.Path = package.path,
                                                 .Size = int(std::filesystem::file_size(file)),
                                                 .Priority = package.priority,
                                                 .Crc = RemotePackage::PackageUtils::StreamCrc(file),
                                                 .Packed = !files.empty(),
                                                 .AbList = package.bundles});
      if (!package.group.empty()) GroupOf(index, package.group).AbList.push_back(&info);
    }
    platform::ReplaceFile(served / (version + "/ABConfig.bytes"), index.ToBytes());
  }

  bool Initialise(const std::string& version = "1") {
    std::optional<bool> ready;
    manager->Version = version;
    manager->InitFromHttpConfig([&](bool answer) { ready = answer; });
    RunUntil([&] { return ready.has_value(); });
    return *ready;
  }

  void Ask(const std::string& path) {  // the answer goes into `answers`
    const auto note = [this, path](Bundle bundle) { answers.push_back(TextOf(bundle)); };
    if (!manager->TryLoadAssetBundle(path, note)) answers.push_back("unknown");
  }
  std::string Load(const std::string& path) {
    const std::size_t before = answers.size();
    Ask(path);
    RunUntil([&] { return answers.size() > before; });
    return answers.back();
  }

  void Step() {  // a long frame: retry delays pass quickly
    app.Step(0.1);
    platform::PumpHttp();
    platform::PumpLog();
  }
  void RunUntil(const std::function<bool()>& holds) {
    for (const double end = platform::SteadySeconds() + 30; !holds(); Step()) {
      if (platform::SteadySeconds() > end)
        throw std::runtime_error("waited in vain:" + manager->GetDebugInfo() + "\n" +
                                 log.Text().substr(0, 3000));
      std::this_thread::sleep_for(std::chrono::microseconds(300));
    }
  }

  void Misbehave(std::string name, Fault fault, int times = 1000000) {  // for the next requests of a package
    server.Misbehave([=](const FileServer::Asked& asked) mutable {
      return asked.name == "abs/" + name && times-- > 0 ? fault : Fault::None;
    });
  }
  std::string Requests() {  // since the last call; "+" marks one that goes on from its bytes
    std::string text;
    for (const auto& asked : server.TakeRequests()) text += asked.name + (asked.from > 0 ? "+ " : " ");
    return text;
  }
  std::string Cached(const std::string& name) const { return manager->CacheDir + "/" + name; }
  bool HasBegun(const std::string& path) const {
    return !platform::ReadFile(Cached(path + ".cache")).value_or("").empty();
  }
  std::string CachedFiles() const {  // in order, without the bookkeeping
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(manager->CacheDir))
      names.insert(entry.path().lexically_relative(manager->CacheDir));
    std::string text;
    for (const std::string& name : names)
      if (name != "version.txt" && !name.starts_with("ABConfig.bytes") && !name.starts_with("downloaded_"))
        text += name + " ";
    return text;
  }

  CaughtLog log;
  const TemporaryFolder served, phone;
  HttpServer http;
  FileServer server{http, "/res/", served.Path()};
  std::vector<std::string> answers;
  platform::App app;
  platform::Ref<RemotePackage::PackageManager> manager;

 private:
  static RemotePackage::PackageGroupInfo& GroupOf(RemotePackage::PackageGroups& above,
                                                  std::string_view path) {
    const std::string name(path.substr(0, path.find('/')));
    const auto found = std::ranges::find(above.Children, name, &RemotePackage::PackageGroupInfo::Name);
    auto& group = found == above.Children.end() ? above.AddGroup(name) : *found;
    return name == path ? group : GroupOf(group, path.substr(name.size() + 1));
  }
};
