// Components that only hold something for others.
#pragma once

#include "application/ovo_switch.h"
#include "base/any.h"

namespace TolvekAmbrel::Framework::Misc {

class CoroutineRuner : public platform::Component {  // to start routines on
 public:
  platform::Delegate<void()> initDoFunc;  // called in its first frame

  void OnStart() override;
  void OnDestroy() override { initDoFunc = nullptr; }
};

}  // namespace TolvekAmbrel::Framework::Misc

namespace TolvekAmbrel::GUI {

class GuiTreeController : public App::OvoSwitch {  // base of what controls one part of a screen
 public:
  ~GuiTreeController() override = 0;

  const platform::Any& GetComponent() const { return _Component; }
  virtual void Init(platform::Any c) { _Component = std::move(c); }

 private:
  platform::Any _Component;
};

}  // namespace TolvekAmbrel::GUI
