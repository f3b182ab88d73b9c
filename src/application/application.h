// The application object, the root of the running game. Made when first asked for, it installs the logger,
// opens the event bus and starts the server link; once a frame it pumps that link and then runs what was
// queued for the main thread. A soft restart destroys it. Main thread, except where stated.
#pragma once

#include <typeindex>
#include <unordered_map>

#include "base/main_queue.h"
#include "core/code_module.h"
#include "core/event.h"
#include "core/log.h"
#include "platform/scene/singleton.h"

namespace TolvekAmbrel::Misc {

// Writes the game's log to the engine's: infos and warnings only when they contain the filter.
class AmbrelLoggerUtility : public TolvekCore::LoggerUtility {
 public:
  explicit AmbrelLoggerUtility(std::string filter) : filterString(std::move(filter)) {}
  void Debug(const std::string& message) override;
  void Info(const std::string& message) override;
  void Warning(const std::string& message) override;
  void Error(const std::string& message) override;

 private:
  const std::string filterString;
};

}  // namespace TolvekAmbrel::Misc

namespace TolvekAmbrel::App {

// The application's event bus. Windows and pages raise their events on it, too.
class GlobalEvents : public TolvekCore::QNEvent {
 public:
  enum class ApplicationEvents { ApplicationInitFinish };

  // For inspection: the listeners of each event, until a call removes them.
  struct Monitored {
    TolvekCore::EventKey type;
    TolvekCore::QNList<TolvekCore::EventCallBack> listeners{4};
  };
  std::vector<Monitored> MonitorDic;

 protected:
  void OnAddEvent(TolvekCore::EventKey type, const TolvekCore::EventCallBack& callBack) override;
  void OnRemoveEvent(TolvekCore::EventKey type, const TolvekCore::EventCallBack& callBack) override;
  void OnRemoveEvent(TolvekCore::EventKey type) override;
  void OnDispose() override { MonitorDic.clear(); }
};

class QNApplication : public Misc::SingletonManager<QNApplication> {
 public:
  static inline bool IsInited = false;  // from the end of Init until Dispose
  static inline platform::Delegate<void()> atStart;  // called by Init; the game fills it in

  platform::Shared<GlobalEvents> GlobalEvent;  // null until Init
  bool mIsNotchAdapter = false;  // read by the UI's stage
  bool UsedAssetBundle = false;

  void Init() override;
  void Dispose() override;

  // Managers by their exact class; a second of one class throws.
  void AddManager(platform::Object& obj);
  template <class T>
  platform::Ref<T> GetManager() const {  // null when there is none
    return FindManager(typeid(T)).template As<T>();
  }

  // From any thread, for the next OnFrame. What a queued action queues runs a frame later.
  void MainThreadInvoke(platform::MainQueue::Action action) { mainThreadInvoke.Post(std::move(action)); }

  float TimeScale() const { return _TimeScale; }
  void SetTimeScale(float scale);
  virtual float GetTime() const;
  virtual float GetUnscaledTime() const;

  void SetLogLevel(std::string_view logLevel);  // such as "Warning"; throws for an unknown name
  void SetLogFilter(std::string filterStr) { filterString = std::move(filterStr); }  // from the next Init on
  void SetUsedAssetBundle(bool onoff) { UsedAssetBundle = onoff; }
  void DebugMode(bool onoff);

  using CodeModule = Engine::Ambrel::CodeModule;
  static platform::Shared<CodeModule> GetAssemblyByName(std::string_view name);  // null for an unknown name
  static platform::Shared<CodeModule> getEngineAssembly() { return GetAssemblyByName("platform"); }

  void OnFrame() override;
  void OnDestroy() override;

 protected:
  virtual void InitFinished() {}
  virtual void ReleaseGame() {}

 private:
  friend void Describe(platform::Describer<QNApplication>);
  struct Manager {
    platform::Ref<platform::Object> object;
    platform::Shared<platform::SharedObject> keeper;  // keeps managers that no scene owns
  };
  platform::Ref<platform::Object> FindManager(const std::type_info& type) const;
  static void LogQueuedError();

  std::string filterString;
  std::unordered_map<std::type_index, Manager> _managersDic;
  float _TimeScale = 1;
  platform::MainQueue mainThreadInvoke{&LogQueuedError};
};

}  // namespace TolvekAmbrel::App
