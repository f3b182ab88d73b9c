// The SDK's reports to the DorDor analytics service. Names of events and properties are a letter and at most
// 49 letters, digits or underscores; a call that breaks this is logged and dropped, never thrown back.
// Properties may be null; the caller's win over the common ones.
#pragma once

#include <string>
#include <string_view>

#include "sdk/client/dictionary.h"
#include "sdk/client/lasting.h"

namespace VandSpace {

class DorDorSDK {
 public:
  DorDorSDK();
  static DorDorSDK& GetInstance() { return Lasting<DorDorSDK>(); }

  // `appId` and `serverUrl` count only if the packaging tool has written none into the package. With
  // `autoLog` the SDK's results are reported as steps.
  void SetDordorConfig(std::string_view appId, std::string_view serverUrl, bool enableLog, bool autoLog);

  void Track(std::string_view eventName, Dictionary& param);  // `param` gains the common properties
  void StepTrack(std::string_view step, const Dictionary& dict);  // doesn't check `dict`
  void UserSet(Dictionary& param);
  void DordorData_SuperProperties(const Dictionary& param);  // for every later event
  void SetAccountID(std::string_view id);
  std::string GetAccountID() const;  // the device's id
  void Flush();
  void Test();

  static Dictionary GetCommonParam();

 private:
  class OnResultListener;
  bool startDownloadHotCalled = false;  // an update reports its progress as one step only
};

}  // namespace VandSpace
