// Asset archives and pictures that a test makes in memory.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/assets/object_archive.h"
#include "platform/device/archive.h"
#include "platform/gpu/image_file.h"

inline platform::Shared<platform::ObjectArchive> ArchiveWith(
    std::vector<std::pair<std::string, std::string>> files) {
  return platform::ObjectArchive::FromBytes(platform::PackArchive(std::move(files)));
}

inline std::string PngOf(int width, int height) {
  return platform::EncodePng({width, height, std::vector<platform::Color32>(std::size_t(width * height))});
}

template <class Objects>
std::string NamesOf(const Objects& objects) {  // "icons gold wood"
  std::string names;
  for (const auto& object : objects) names += (names.empty() ? "" : " ") + platform::NameOfAsset(object);
  return names;
}
