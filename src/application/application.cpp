#include "application/application.h"

#include <map>

#include "base/hotfix.h"
#include "base/script_words.h"
#include "net/connect_manager.h"
#include "platform/scene/scripted_singleton.h"
#include "platform/scene/time.h"

using platform::Object, platform::Ref, platform::Shared, platform::Time;
using TolvekCore::EventCallBack, TolvekCore::EventKey, TolvekCore::Log;

namespace TolvekAmbrel::Misc {

void AmbrelLoggerUtility::Debug(const std::string& message) { platform::LogInfo(message); }
void AmbrelLoggerUtility::Info(const std::string& message) {
  if (message.find(filterString) != message.npos) platform::LogInfo(message);
}
void AmbrelLoggerUtility::Warning(const std::string& message) {
  if (message.find(filterString) != message.npos) platform::LogWarning(message);
}
void AmbrelLoggerUtility::Error(const std::string& message) { platform::LogError(message); }

}  // namespace TolvekAmbrel::Misc

namespace TolvekAmbrel::App {
namespace {

// Loggers are never destroyed: another thread may be in the old one while a new one is installed.
Misc::AmbrelLoggerUtility& LoggerWith(const std::string& filter) {
  static auto& loggers = *new std::map<std::string, Misc::AmbrelLoggerUtility>;
  return loggers.try_emplace(filter, filter).first->second;
}

void StartLink() {
  ConnectManager::manager().init();
  ConnectManager::manager().RealtimeSinceStartup = float(Time::Real());  // scripts may read it at once
}

}  // namespace

void GlobalEvents::OnAddEvent(EventKey type, const EventCallBack& callBack) {
  const auto known = std::ranges::find(MonitorDic, type, &Monitored::type);
  (known != MonitorDic.end() ? *known : MonitorDic.emplace_back(Monitored{type})).listeners.Add(callBack);
}

void GlobalEvents::OnRemoveEvent(EventKey type, const EventCallBack& callBack) {
  const auto known = std::ranges::find(MonitorDic, type, &Monitored::type);
  if (known != MonitorDic.end()) known->listeners.Remove(callBack);
}

void GlobalEvents::OnRemoveEvent(EventKey type) {
  std::erase_if(MonitorDic, [&](const Monitored& monitored) { return monitored.type == type; });
}

void QNApplication::Init() {
  HOTFIX(this);
  Log::Init(&LoggerWith(filterString));
  GlobalEvent = platform::Make<GlobalEvents>();
  platform::Guarded(StartLink);
  if (atStart) atStart();
  InitFinished();
  IsInited = true;
  GlobalEvent->DispatchEvent(GlobalEvents::ApplicationEvents::ApplicationInitFinish);
}

void QNApplication::OnFrame() {
  ConnectManager::manager().Update(GetUnscaledTime());
  mainThreadInvoke.Run();
}

void QNApplication::LogQueuedError() {
  try {
    throw;
  } catch (const std::exception& error) {
    Log::Error(error);
  } catch (...) {
    platform::LogException();
  }
}

void QNApplication::OnDestroy() {
  if (!Exists() || mInstance == this) IsInited = false;  // also when the scene ends without Dispose
  ConnectManager::manager().release();
}

void QNApplication::AddManager(Object& obj) {
  HOTFIX(this, obj);
  const Manager manager{&obj, Shared<platform::SharedObject>(obj.Keeper())};
  if (!_managersDic.try_emplace(typeid(obj), manager).second)
    throw std::invalid_argument("a manager of this class has been added before");
}

Ref<Object> QNApplication::FindManager(const std::type_info& type) const {
  const auto found = _managersDic.find(type);
  return found == _managersDic.end() ? nullptr : found->second.object;
}

void QNApplication::SetTimeScale(float scale) {
  HOTFIX(this, scale);
  if (!(scale >= 0 && scale <= 100)) throw std::out_of_range("the time scale lies between 0 and 100");
  _TimeScale = scale;
  Time::SetScale(scale);
}

float QNApplication::GetTime() const {
  HOTFIX(this);
  return float(Time::Now());
}
float QNApplication::GetUnscaledTime() const {
  HOTFIX(this);
  return float(Time::Real());
}

void QNApplication::SetLogLevel(std::string_view logLevel) {
  HOTFIX(this, logLevel);
  const platform::Constant* level = platform::TypeOf<Log::LogLevel>().FindConstant(logLevel);
  if (!level) throw std::invalid_argument("no such log level: " + std::string(logLevel));
  Log::Level = Log::LogLevel(level->value);
}

Shared<QNApplication::CodeModule> QNApplication::GetAssemblyByName(std::string_view name) {
  HOTFIX(name);
  return Engine::Ambrel::ReflectHelper::GetAssembly(name);
}

void QNApplication::Dispose() {
  HOTFIX(this);
  IsInited = false;
}

void QNApplication::DebugMode(bool onoff) { HOTFIX(this, onoff); }

DESCRIBE_ENUM(GlobalEvents::ApplicationEvents, ApplicationInitFinish)
DESCRIBE(GlobalEvents, TolvekCore::QNEvent) { HIDDEN(MonitorDic); }
DESCRIBE(QNApplication, platform::Component) {
  DescribeSingleton(d);
  FIELDS(filterString, mIsNotchAdapter);
  LOCALS(GlobalEvent, UsedAssetBundle);
  STATICS(IsInited);
  PROPERTY(TimeScale, TimeScale, SetTimeScale);
  METHODS(AddManager, GetTime, GetUnscaledTime, SetLogLevel, SetLogFilter, SetUsedAssetBundle, DebugMode,
          GetAssemblyByName, getEngineAssembly);
  METHOD("GetManager", [](QNApplication& self, std::string_view className) -> Ref<Object> {
    const platform::Type* wanted = platform::TypeNamed(className);
    for (const auto& [type, manager] : self._managersDic)
      if (wanted && manager.object && platform::FindType(*manager.object) == wanted) return manager.object;
    return {};
  });
  METHOD("MainThreadInvoke", [](QNApplication& self, platform::Delegate<void()> action) {
    self.MainThreadInvoke([action] {
      if (action) action();
    });
  });
}

}  // namespace TolvekAmbrel::App
