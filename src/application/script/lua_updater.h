// Gives the scripts their frames: calls the globals Update(delta, unscaledDelta), LateUpdate() and
// FixedUpdate(step). An error in one is logged, and it is called again the next time.
#pragma once

#include "base/delegate.h"
#include "platform/scene/scene.h"

class LuaEnv;

class LuaUpdater : public platform::Component {
 public:
  void OnInit(LuaEnv& luaEnv) { Restart(luaEnv); }
  void Restart(LuaEnv& luaEnv);  // throws when one of the three globals is missing; the others are called
  void OnDispose();

  void OnFrame() override;
  void OnLateFrame() override;
  void OnFixedStep() override;
  void OnDestroy() override { OnDispose(); }

 private:
  platform::Delegate<void(float, float)> luaUpdate;
  platform::Delegate<void()> luaLateUpdate;
  platform::Delegate<void(float)> luaFixedUpdate;
};
