// The game's ear at the SDK client: it turns each result code into its name and delivers it to the run time.
#pragma once

#include <string_view>
#include <unordered_map>

#include "sdk/client/sdk_impl.h"

class QNSDKLinstener : public VandSpace::VandSDKListener {
 public:
  QNSDKLinstener();
  // A code without a name is logged and dropped.
  void OnResult(int code, std::string_view data) override { Deliver(code, data, true); }
  void OnNews(int code, std::string_view data) override { Deliver(code, data, false); }  // past the callbacks

 private:
  void Deliver(int code, std::string_view data, bool awaited) const;

  std::unordered_map<int, std::string_view> codeToNameMap;
};
