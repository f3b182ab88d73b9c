// The application as a process of the phone: what it was started with, starting another, starting itself
// anew. Failures of the Java side leave as JavaError, except where stated.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/device/java.h"

struct AppStartDebug {
  static inline std::vector<std::string> _startLog;  // logged by InitFinish
  static inline bool isAppStartDebug = false;  // true: a soft restart keeps the publish configuration

  static platform::JavaObject currentActivity() { return platform::CurrentActivity(); }
  static platform::Text GetAppParam(std::string_view key);  // absent when there is none, or on any failure
  static void StartApp(std::string_view packageName, const std::map<std::string, std::string>& paramDic);
  static void ReStartApp();  // ends the process; the system starts it again half a second later

  static void InitDebugAppInfo();
  static void InitFinish();
};
