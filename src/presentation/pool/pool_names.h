// The names of the game's spawn pools.
#pragma once

#include <string_view>

struct Def {
  static constexpr std::string_view DEFAULT_POOL_NAME = "Default", STATIC_POOL_NAME = "Static",
                                    TEMP_POOL_NAME = "Temp", BATTLE_POOL_NAME = "Battle";
};
