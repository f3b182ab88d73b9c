// The one script environment. Classes described with methods appear under the global CS:
// CS.Game.AudioManager. Scripts load modules by `require`, from wherever the program finds them; only text,
// never compiled chunks. A C++ error becomes a script error that pcall catches; a script error reaches C++ as
// ScriptError. Scripts replace methods of the program by `lumo.hotfix(CS.Game.Role, "Hurt", f)`, and give
// them back their own body with nil for f: see base/hotfix.h. Values and lists reach scripts as copies.
// `unit.path[0] = 5` also sets the item in the member that the list was read from, or fails as assigning that
// member would. A value is the script's own until it is assigned: `local p = unit.position; p.x = 5;
// unit.position = p`.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "base/delegate.h"

namespace platform {

// The text of a module; none when there is no such one. `require "Battle.Main"` asks for "Battle/Main.lua",
// which is also how errors name it.
using FindModule = std::function<std::optional<std::string>(std::string_view path)>;

void OpenScripts(FindModule findModule = {});
void RestartScripts();  // the same environment, as OpenScripts left it; the program holds no script function
void CloseScripts();  // scripts that are running go on to their end, but the program keeps nothing of theirs
bool ScriptsAreOpen();

void RunScript(std::string_view text, std::string_view name = "script");  // errors tell `name` and line
void CheckScript(std::string_view text, std::string_view name);  // throws for what is no Lua
Delegate<void()> CompileScript(std::string_view text, std::string_view name);  // to be run later

// "GameMain.Start": a function reached through global tables; null when there is none.
Kept<ScriptFunction> FindScriptFunction(std::string_view path);
template <class Signature>
Delegate<Signature> FindScript(std::string_view path) {
  return Delegate<Signature>(FindScriptFunction(path).Get());
}

// At a restart: afterwards every delegate and hot-fix hook that holds a script function is empty.
void ReleaseScriptFunctions();
// Its first step: drops what the program keeps for scripts beside their functions. The game fills it.
inline Delegate<void()> releaseForScripts;

std::size_t ScriptMemory();  // bytes in use
void CollectScriptGarbage();
void StepScriptGarbage();  // a small part of that work

}  // namespace platform
