// What the game says of its server link in server/link.json; client and server read the same.
#pragma once

#include <cstdint>
#include <vector>

struct LinkSettings {
  // What the key streams of a connection are made of.
  std::int32_t RAND_MASK = 0, RAND_A = 0, RAND_Q = 0, RAND_M = 0;
  std::vector<std::int32_t> addends;  // eight

  static const LinkSettings& Get();  // throws when the game has none, or none that work
};
