// GameUtility, the scripts' box of tools. It takes types of many floors, so it is a namespace: each operation
// is declared beside what it works with, and joins the scripts' CS.GameUtility from its own file:
//   DESCRIBE_GAME_UTILITY(GetBattery, SetFrameRate);
#pragma once

#include <cstdint>

#include "base/clock.h"
#include "base/methods.h"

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

const Stopwatch& stopwatch();  // for timing lines in the log: started when first asked for, never reset

struct Scripted {};  // the class that scripts take the namespace for

}  // namespace GameUtility

template <>
struct platform::Form<GameUtility::Scripted> {
  static constexpr Type Make() { return {.pretty = "GameUtility", .kind = Kind::Struct}; }
};

#define DESCRIBE_GAME_UTILITY(...)                                           \
  [[maybe_unused]] static const bool PX_CAT(utility, __COUNTER__) =          \
      (::platform::AddMethods(::platform::TypeOf<::GameUtility::Scripted>(), \
                              {PX_EACH(PX_GAME_UTILITY, __VA_ARGS__)}),      \
       true)
#define PX_GAME_UTILITY(m) ::platform::MakeMethod(#m, &::GameUtility::m),
