// Script behaviour on a scene object: its life is told to five hooks that serve all such objects, with the
// object's id. Awake is told once: at once on an active object, else when that is first activated.
#pragma once

#include "base/delegate.h"
#include "platform/scene/scene.h"
#include "platform/script/script_table.h"

class luaComponent : public platform::SharedObject {
 public:
  using Hook = platform::Delegate<void(int guide)>;
  static inline Hook luaAwake, luaStart, luaOnEnable, luaDisable, luaOnDestory;

  luaComponent(std::string_view component, platform::Ref<platform::SceneObject> _obj, int guide);

  platform::ScriptTable selfTable;  // the scripts' own
  platform::Ref<platform::SceneObject> obj;

  static void DoAwakeEvent(int guide);  // an error in the hook is logged
  static void Release();
  void Dispose() {}
};

class LuaBehaviour : public platform::Component {
 public:
  platform::Shared<luaComponent> lua_component;  // nothing is told while it is none
  int guide = 0;  // the object's id
  std::string className;

  static platform::Shared<luaComponent> AddLuaBehaviour(platform::SceneObject& obj,
                                                        std::string_view className);
  static platform::Ref<LuaBehaviour> GetLuaBehaviour(platform::SceneObject& obj);  // may be none
  platform::Shared<luaComponent> AddLuaComponent(std::string_view className);
  platform::Shared<luaComponent> GetLuaComponent(std::string_view /*className*/) const {
    return lua_component;
  }

  void OnCreate() override;
  void OnStart() override { Tell(luaComponent::luaStart); }
  void OnEnable() override { Tell(luaComponent::luaOnEnable); }
  void OnDisable() override { Tell(luaComponent::luaDisable); }
  void OnDestroy() override { Tell(luaComponent::luaOnDestory); }

 private:
  void Tell(const luaComponent::Hook& hook) const;
};

// For the scripts' error messages: "Root(True)/Panel(False)", each object with its own switch.
std::string PathWithActivity(const platform::SceneObject& object);
