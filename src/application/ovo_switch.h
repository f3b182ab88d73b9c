// Base of the framework's components: widgets, cameras, lights, splines. Waking one makes sure that the
// application object exists; OnUpdate is called only while that is initialised.
#pragma once

#include <string>
#include <string_view>

#include "base/delegate.h"
#include "platform/scene/scene.h"

// Also for components that must derive from something else; they call PublicStaticProcess in OnCreate.
class IOvoSwitch {
 public:
  virtual ~IOvoSwitch() = default;
  virtual platform::Ref<platform::SceneObject> gameObject() const = 0;
  virtual std::string ExportData() = 0;
  virtual void ImportData(std::string_view stringData) = 0;
  // Both do nothing unless they get this component's full class name, such as "TolvekAmbrel.App.OvoSwitch".
  virtual void SetOtherParma(std::string_view target, std::string_view stringData) = 0;
  virtual void RemoveCall(std::string_view className) = 0;
  virtual void OnEditorAwake() = 0;
  virtual void OnAwake() = 0;
};

namespace TolvekAmbrel::App {

// Override OnAwake, Initialization and OnUpdate in place of OnCreate, OnStart and OnFrame; OnEnable,
// OnDisable and OnDestroy are those of every component.
class OvoSwitch : public platform::Component, public IOvoSwitch {
 public:
  platform::Ref<platform::SceneObject> gameObject() const override { return object; }
  std::string ExportData() override { return {}; }
  void ImportData(std::string_view /*stringData*/) override {}
  void SetOtherParma(std::string_view target, std::string_view stringData) override;  // calls ImportData
  void RemoveCall(std::string_view className) override;  // calls OnRemoved

  void OnAwake() override {}  // the application object may not exist yet
  virtual void Initialization() {}  // before its first frame
  virtual void OnUpdate() {}
  virtual void OnRemoved() {}

  // For tools that show a scene without playing it; the game calls none of them.
  void OnEditorAwake() override {}
  virtual void OnEditorStart() {}
  virtual void OnEditorUpdate() {}

  static const std::string& ClassNameOf(const Component& component);  // as RemoveCall wants it
  static void PublicStaticProcess(IOvoSwitch& component);  // calls OnAwake; makes a missing QNApplication
  static void Finish(IOvoSwitch& component) { component.OnAwake(); }

  // Calls back at once when the condition holds, else in the first frame in which it does, while `who` lives.
  static void WaitConditionWhenDo(platform::Component& who, platform::Delegate<bool()> condition,
                                  platform::Delegate<void()> callback);

  void OnCreate() override { PublicStaticProcess(*this); }
  void OnStart() final { Initialization(); }
  void OnFrame() override;  // override it to run before the application is initialised

 private:
  bool IsNamed(std::string_view fullName) const;
};

}  // namespace TolvekAmbrel::App
