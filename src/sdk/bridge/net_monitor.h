// Shows developers the traffic with the SDK and the scripts' HTTP requests: in the device's log file and in a
// monitor, where they are installed. Secrets are masked. Main thread only.
#pragma once

#include <string>
#include <string_view>

#include "base/delegate.h"

class ISDKNetMonitorImpl {
 public:
  virtual ~ISDKNetMonitorImpl() = default;
  // `cmd` is the command's number as text; for HTTP, the address or the target.
  virtual void AddSendRecord(std::string_view cmd, std::string_view jsonData) = 0;
  virtual void AddRevRecord(std::string_view cmd, std::string_view jsonData) = 0;
};

struct HttpSendData {
  std::string Url, PostData, HeaderJson;
};
struct HttpRevData {
  std::string Target, ErrorMsg;
};

class SDKNetMonitor {
 public:
  static inline ISDKNetMonitorImpl* impl = nullptr;  // borrowed
  // Set by the writer of the device's log files. For HTTP, `cmd` is -1 and `isUpMsg` false.
  static inline platform::Delegate<void(int cmd, std::string_view content, bool isUpMsg)> WriteSDKInFile;

  static void AddSendRecord(int cmd, std::string_view jsonData);
  static void AddRevRecord(int cmd, std::string_view jsonData);
  // These two write records like the JSON of HttpSendData and HttpRevData, but escape nothing.
  static void AddHttpSendRecord(std::string_view url, std::string_view postData, std::string_view headerJson);
  static void AddHttpRevRecord(std::string_view target, std::string_view errorMsg);
};
