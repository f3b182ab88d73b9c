// The current Java activity. A call that fails is logged and returns false, 0 or a null text; only `Call`
// throws.
#pragma once

#include <string_view>

#include "platform/device/java.h"

namespace VandSpace {

class Activity {
 public:
  Activity();  // without an activity it logs a warning, and every call fails

  template <class R = void, class... A>
  R Call(std::string_view method, const A&... arguments) const {  // throws JavaError
    return jo.Call<R>(method, arguments...);
  }
  template <class R, class... A>
  R Ask(std::string_view method, const A&... arguments) const {
    R result{};
    Try([&](const platform::JavaObject& jo) { result = jo.Call<R>(method, arguments...); });
    return result;
  }
  template <class... A>
  bool SDKCall(std::string_view method, const A&... arguments) const {  // whether it went well
    return Try([&](const platform::JavaObject& jo) { jo.Call(method, arguments...); });
  }
  template <class F>
  bool Try(F calls) const {
    try {
      calls(jo);
      return true;
    } catch (const platform::JavaError& error) {
      Report(error);
      return false;
    }
  }

 private:
  static void Report(const platform::JavaError& error);
  platform::JavaObject jo;
};

}  // namespace VandSpace
