// The game's ear at the SDK client: it turns each result code into its name and delivers it to the run time.
#pragma once

#include <string_view>
#include <unordered_map>

#include "sdk/client/sdk_impl.h"

class QNSDKLinstener : public VandSpace::VandSDKListener {
 public:
  QNSDKLinstener();
  void OnResult(int code, std::string_view data) override;  // a code without a name is logged and dropped

 private:
  std::unordered_map<int, std::string_view> codeToNameMap;
};
