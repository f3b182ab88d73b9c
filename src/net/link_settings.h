// The game's settings for its server link, from server/link.json. Client and server read the same file.
#pragma once

#include <cstdint>
#include <vector>

struct LinkSettings {
  // The parameters of ErlConnect's key streams.
  std::int32_t RAND_MASK = 0, RAND_A = 0, RAND_Q = 0, RAND_M = 0;
  std::vector<std::int32_t> addends;  // always eight

  static const LinkSettings& Get();  // throws when the file is missing or wrong
};
