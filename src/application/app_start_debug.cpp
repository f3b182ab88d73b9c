#include "application/app_start_debug.h"

#include "application/launcher.h"
#include "base/log.h"
#include "base/methods.h"

using platform::JavaClass, platform::JavaObject, platform::Text;

static JavaObject LaunchIntent(const Text& packageName) {
  const auto packages = AppStartDebug::currentActivity().Call<JavaObject>("getPackageManager");
  return packages.Call<JavaObject>("getLaunchIntentForPackage", packageName);
}

Text AppStartDebug::GetAppParam(std::string_view key) {
  try {
    return currentActivity().Call<JavaObject>("getIntent").Call<Text>("getStringExtra", Text(key));
  } catch (const platform::JavaError&) {
    return {};
  }
}

void AppStartDebug::StartApp(std::string_view packageName,
                             const std::map<std::string, std::string>& paramDic) {
  const JavaObject intent = LaunchIntent(packageName);
  for (const auto& [key, value] : paramDic) intent.Call("putExtra", Text(key), Text(value));
  currentActivity().Call("startActivity", intent);
}

void AppStartDebug::ReStartApp() {
  constexpr std::int64_t kPause = 500;  // milliseconds
  const JavaObject activity = currentActivity();
  const auto packageName = activity.Call<Text>("getPackageName");
  const int clearTop = JavaClass("android.content.Intent").Get<int>("FLAG_ACTIVITY_CLEAR_TOP");
  const auto alarmService = JavaClass("android.content.Context").Get<Text>("ALARM_SERVICE");
  const int wallClock = JavaClass("android.app.AlarmManager").Get<int>("RTC");
  const auto now = JavaClass("java.lang.System").Call<std::int64_t>("currentTimeMillis");

  const JavaObject intent = LaunchIntent(packageName);
  const auto pending =
      JavaClass("android.app.PendingIntent").Call<JavaObject>("getActivity", activity, 0, intent, clearTop);
  const auto alarms = activity.Call<JavaObject>("getSystemService", alarmService);
  const JavaObject process = JavaClass("android.os.Process");
  const int self = process.Call<int>("myPid");

  alarms.Call("set", wallClock, now + kPause, pending);
  activity.Call("finish");
  process.Call("killProcess", self);
}

void AppStartDebug::InitDebugAppInfo() { Launcher::Instance(); }

void AppStartDebug::InitFinish() {
  for (const std::string& line : std::exchange(_startLog, {})) platform::LogInfo(line);
}

DESCRIBE(AppStartDebug) {
  STATICS(isAppStartDebug);
  METHODS(GetAppParam, ReStartApp);
}
