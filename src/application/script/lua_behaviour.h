// A scene object's behaviour in scripts. Five hooks, which serve all such objects, are called with the
// object's id. luaAwake is called once: at once on an active object, else when that is first activated.
#pragma once

#include "base/delegate.h"
#include "platform/scene/scene.h"
#include "platform/script/script_table.h"

class luaComponent : public platform::SharedObject {
 public:
  using Hook = platform::Delegate<void(int guide)>;
  static inline Hook luaAwake, luaStart, luaOnEnable, luaDisable, luaOnDestory;

  luaComponent(std::string_view component, platform::Ref<platform::SceneObject> _obj, int guide);

  platform::ScriptTable selfTable;  // for the scripts' own use
  platform::Ref<platform::SceneObject> obj;

  static void DoAwakeEvent(int guide);  // an error in the hook is logged
  static void Release();
  void Dispose() {}
};

class LuaBehaviour : public platform::Component {
 public:
  platform::Shared<luaComponent> lua_component;  // null: no hook is called
  int guide = 0;  // the object's id
  std::string className;

  static platform::Shared<luaComponent> AddLuaBehaviour(platform::SceneObject& obj,
                                                        std::string_view className);
  static platform::Ref<LuaBehaviour> GetLuaBehaviour(platform::SceneObject& obj);  // null when there is none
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

// For the scripts' error messages: "Root(True)/Panel(False)", with each object's own ActiveSelf.
std::string PathWithActivity(const platform::SceneObject& object);
