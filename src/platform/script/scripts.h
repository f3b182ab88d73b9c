// The one script environment. Classes described with methods appear under the global CS:
// CS.Game.AudioManager. Scripts load modules by `require`, from wherever the program finds them; only text,
// never compiled chunks. A C++ error becomes a script error that pcall catches; a script error reaches C++ as
// ScriptError. Scripts replace methods of the program by `lumo.hotfix(CS.Game.Role, "Hurt", f)`, or restore
// them with nil for f: see base/hotfix.h. Values and lists reach scripts as copies. `unit.path[0] = 5` also
// sets the item in the member that the list was read from, or fails as assigning that member would. A value
// is the script's own until it is assigned: `local p = unit.position; p.x = 5; unit.position = p`.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "base/delegate.h"

namespace platform {

// Returns the text of a module, or none. `require "Battle.Main"` asks for "Battle/Main.lua", which is also
// how errors name it.
using FindModule = std::function<std::optional<std::string>(std::string_view path)>;

void OpenScripts(FindModule findModule = {});
void RestartScripts();  // resets the environment; the program then holds no script function
void CloseScripts();  // scripts that are running go on to their end, but the program keeps nothing of theirs
bool ScriptsAreOpen();

void RunScript(std::string_view text, std::string_view name = "script");  // errors report `name` and line
void CheckScript(std::string_view text, std::string_view name);  // throws when it isn't valid Lua
Delegate<void()> CompileScript(std::string_view text, std::string_view name);

// "GameMain.Start": a function reached through global tables; null when there is none.
Kept<ScriptFunction> FindScriptFunction(std::string_view path);
template <class Signature>
Delegate<Signature> FindScript(std::string_view path) {
  return Delegate<Signature>(FindScriptFunction(path).Get());
}

// Empties every delegate and hot-fix hook that holds a script function.
void ReleaseScriptFunctions();
// ReleaseScriptFunctions calls it, to drop what else the program keeps for scripts. The game sets it.
inline Delegate<void()> releaseForScripts;

std::size_t ScriptMemory();  // bytes in use
void CollectScriptGarbage();
void StepScriptGarbage();  // a small part of CollectScriptGarbage's work

}  // namespace platform
