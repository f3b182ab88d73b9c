// Compares pictures with those kept in tests/pictures. Processors round differently, so a few pixels may
// differ; a missing character changes some two hundred. KEEP_PICTURES=1 accepts the present ones as right.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "base/files.h"
#include "platform/gpu/image_file.h"

inline int CountDifferent(const platform::Bitmap& a, const platform::Bitmap& b) {
  if (a.width != b.width || a.height != b.height) return a.width * a.height;
  int count = 0;
  for (std::size_t i = 0; i < a.pixels.size(); ++i) {
    const platform::Color32 p = a.pixels[i], q = b.pixels[i];
    const auto far = [](int x, int y) { return std::abs(x - y) > 10; };
    count += far(p.r, q.r) || far(p.g, q.g) || far(p.b, q.b);
  }
  return count;
}

inline void ExpectPicture(const std::string& name, const platform::Texture& texture) {
  constexpr int kAllowed = 16;
  const std::string kept = "tests/pictures/" + name + ".png";
  const platform::Bitmap now = platform::ReadImage(texture);
  if (std::getenv("KEEP_PICTURES")) return platform::ReplaceFile(kept, platform::EncodePng(now, false));
  const auto file = platform::ReadFile(kept);
  const int different = file ? CountDifferent(platform::DecodeImage(*file), now) : now.width * now.height;
  if (different <= kAllowed) return;
  const std::string seen = std::filesystem::read_symlink("/proc/self/exe").replace_filename(name + ".png");
  platform::ReplaceFile(seen, platform::EncodePng(now, false));
  ADD_FAILURE() << different << " pixels of " << kept << " differ; see " << seen;
}
