// An asset loader for Asseter that answers when a test calls Answer, from what `files` then holds.
#pragma once

#include <map>

#include "assets/asseter.h"
#include "assets/resources_loader.h"

class SlowLoader : public Engine::Ambrel::ResourcesLoader {
 public:
  std::map<std::string, Engine::Ambrel::Asset> files;
  int requests = 0;

  void LoadAssetAsync(std::string_view assetPath, std::string_view, Engine::Ambrel::Binder,
                      Engine::Ambrel::AssetCallback callback) override {
    ++requests;
    waiting_.emplace_back(assetPath, callback);
  }
  void Answer() {
    for (const auto& [path, callback] : std::exchange(waiting_, {})) callback(files[path], -1);
  }

 private:
  std::vector<std::pair<std::string, Engine::Ambrel::AssetCallback>> waiting_;
};
