#include "application/script/lua_behaviour.h"

#include <fmt/core.h>

#include "application/script/lumo_manager.h"
#include "base/hotfix.h"
#include "base/log.h"

using platform::Ref, platform::SceneObject, platform::Shared;

std::string PathWithActivity(const SceneObject& object) {
  const std::string own = fmt::format("{0}({1})", object.name, object.ActiveSelf() ? "True" : "False");
  return object.Parent() ? PathWithActivity(*object.Parent()) + "/" + own : own;
}

luaComponent::luaComponent(std::string_view component, Ref<SceneObject> _obj, int guide) : obj(_obj) {
  if (obj->IsActive()) {
    DoAwakeEvent(guide);
  } else {
    LumoManager::Instance()->LuaLogError(
        fmt::format("不能在没有唤醒的情况下, 绑定组件{}, path:{}", component, PathWithActivity(*obj)));
  }
}

void luaComponent::DoAwakeEvent(int guide) {
  try {
    if (luaAwake) luaAwake(guide);
  } catch (const std::exception& error) {
    LuaEnv::Report("", error, "\n");
  }
}

void luaComponent::Release() { luaAwake = luaStart = luaOnEnable = luaDisable = luaOnDestory = nullptr; }

Shared<luaComponent> LuaBehaviour::AddLuaBehaviour(SceneObject& obj, std::string_view className) {
  HOTFIX(obj, className);
  const Ref<LuaBehaviour> behaviour = obj.GetOrAdd<LuaBehaviour>();
  behaviour->className = className;
  behaviour->guide = obj.Id();
  return behaviour->AddLuaComponent(className);
}

Ref<LuaBehaviour> LuaBehaviour::GetLuaBehaviour(SceneObject& obj) {
  HOTFIX(obj);
  return obj.Get<LuaBehaviour>();
}

Shared<luaComponent> LuaBehaviour::AddLuaComponent(std::string_view name) {
  HOTFIX(this, name);
  return lua_component = platform::Make<luaComponent>(name, object, guide);
}

void LuaBehaviour::OnCreate() {
  if (lua_component) luaComponent::DoAwakeEvent(guide);
}

void LuaBehaviour::Tell(const luaComponent::Hook& hook) const {
  if (lua_component && hook) hook(guide);
}

DESCRIBE(luaComponent, platform::SharedObject) {
  LOCALS(selfTable, obj);
  STATICS(luaAwake, luaStart, luaOnEnable, luaDisable, luaOnDestory);
  METHODS(DoAwakeEvent, Release, Dispose);
  CONSTRUCTORS((std::string_view, Ref<SceneObject>, int));
}

DESCRIBE(LuaBehaviour, platform::Component) {
  FIELDS(className);
  LOCALS(lua_component, guide);
  METHODS(AddLuaBehaviour, GetLuaBehaviour, AddLuaComponent, GetLuaComponent);
}
