// Receives the SDK client's results: turns each code into its name, and delivers it to SdkRunTime.
#pragma once

#include <string_view>
#include <unordered_map>

#include "sdk/client/sdk_impl.h"

class QNSDKLinstener : public VandSpace::VandSDKListener {
 public:
  QNSDKLinstener();
  // A code without a name is logged and dropped.
  void OnResult(int code, std::string_view data) override { Deliver(code, data, true); }
  void OnNews(int code, std::string_view data) override { Deliver(code, data, false); }  // bypasses callbacks

 private:
  void Deliver(int code, std::string_view data, bool awaited) const;

  std::unordered_map<int, std::string_view> codeToNameMap;
};
