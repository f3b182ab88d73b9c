// Versions of a tiny game, shipped and published, for tests and benches of the hot update.
#pragma once

#include <string>
#include <vector>

#include "assets/bundle/writer.h"
#include "base/files.h"
#include "core/md5_utils.h"
#include "platform/device/disk.h"
#include "update/hotupdate/publisher.h"

struct GameVersion {
  std::string number;
  std::vector<Engine::Bundle::PackedBundle>
      bundles;  // an update never opens them: any bytes serve as archive

  platform::FilesByName Files() const {
    platform::FilesByName files{{"database.bundle", PackDatabase(bundles)}, {"version.txt", number}};
    for (const auto& bundle : bundles) files["bundles/" + bundle.name + ".bundle"] = bundle.File();
    return files;
  }
  void Ship() const {
    Write(platform::GetFolders().packaged, Files());
    Write(platform::GetFolders().packaged, {{"resources/version.txt", number}});
  }
  void Publish(const std::string& folder, const std::string& token = "key") const {
    Write(folder, Engine::Bundle::Update::ServerFilesOf(Files(), token));
  }

  static void Write(const std::string& folder, const platform::FilesByName& files) {
    for (const auto& [name, bytes] : files)
      platform::OutFile(folder + "/" + name, platform::OutFile::Mode::Anew).Write(bytes);
  }
};

inline std::string Md5Of(std::string_view bytes) { return TolvekCore::Misc::MD5Utils::GetMD5(bytes); }
