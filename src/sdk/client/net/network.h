// The SDK's HTTP client. Requests carry the account's headers, run side by side, and end in one of their two
// callbacks, either of which may be empty. Only http and https: a server chooses most of the addresses.
#pragma once

#include <string>
#include <string_view>

#include "base/delegate.h"
#include "platform/scene/routine.h"
#include "sdk/client/dictionary.h"
#include "sdk/client/ui/panels.h"

namespace platform {
class HttpCall;
struct HttpRequest;
}  // namespace platform

namespace VandSpace {

class VandNetwork : public VandSingleUI<VandNetwork> {
 public:
  static constexpr VandResPathAttr kResPath{"vand_network"};
  static constexpr VandResTypeAttr kResType{VandResType::NewObject};
  static constexpr int timeout = 30;  // seconds
  using OnSuc = platform::Delegate<void(std::string_view result)>;
  using OnError = platform::Delegate<void(std::string_view errorMsg)>;

  void DoGet(std::string url, OnSuc onSuc, OnError onError, bool showLoading, bool addCommon);

  // The account and the versions, as far as they are known. What the caller has set stays.
  static std::string AddCommonParam(std::string url);  // not escaped
  static void AddCommonParam(Dictionary& paramsDic);
  static void AddCommonHeaders(platform::HttpRequest& request);  // escaped

 private:
  void Send(platform::HttpRequest request, OnSuc onSuc, OnError onError, bool showLoading);
  platform::Routine Await(platform::Shared<platform::HttpCall> call, OnSuc onSuc, OnError onError);
};

}  // namespace VandSpace
