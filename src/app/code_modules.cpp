/*
 * Lets bundles run Lua modules: AcceptCodeModules hands the processor its key and RunModule, which
 * compiles and runs a module's text.
 */
#include "app/code_modules.h"

#include "assets/bundle/processors.h"
#include "platform/script/scripts.h"
#include "shell/game_system_config.h"

using Processor = Engine::Bundle::BundleAssembliesProcessor;

static bool RunModule(std::string_view name, std::string_view code) {
  if (!platform::ScriptsAreOpen()) return false;
  platform::Delegate<void()> module;
  try {
    module = platform::CompileScript(code, name);
  } catch (const platform::ScriptError& error) {
    throw Processor::BadModule(error.what());
  }
  // This stands outside the try, so only compile errors become BadModule.
  module();
  return true;
}

void AcceptCodeModules() {
  Processor::CodeSigningKey = GameSystemConfig::Config ? GameSystemConfig::Config->codeSigningKey : "";
  Processor::LoadModule = RunModule;
}
