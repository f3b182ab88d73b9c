// GameUtility, the scripts' box of tools. It takes types of many floors, so it is a namespace: each operation
// is declared and described beside what it works with. Here are only its constants and its stopwatch.
#pragma once

#include <cstdint>

#include "base/clock.h"
#include "base/type.h"

class Stopwatch {  // runs from when it is made, by the machine's clock
 public:
  std::int64_t ElapsedMilliseconds() const {
    return std::int64_t((platform::SteadySeconds() - started_) * 1000);
  }

 private:
  friend void Describe(platform::Describer<Stopwatch>);
  double started_ = platform::SteadySeconds();
};

namespace GameUtility {

inline constexpr std::string_view AssetsFolderName = "Assets", launchLoadingPrefabPath = "Launcher/Loading";
inline constexpr std::string_view UNDERLINEFLAG1 = "[u]", UNDERLINEFLAG2 = "[/u]";
inline constexpr platform::DateTime UtcTime{.dayOfWeek = 4};  // the start of 1970

const Stopwatch& stopwatch();  // for timing lines in the log: started when first asked for, never reset

}  // namespace GameUtility
