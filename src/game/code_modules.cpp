#include "game/code_modules.h"

#include "application/game_system_config.h"
#include "assets/bundle/processors.h"
#include "base/log.h"
#include "platform/script/scripts.h"

using Processor = Engine::Bundle::BundleAssembliesProcessor;

namespace {

struct Module {
  std::string name, code;
};
std::vector<Module> early;  // their bundles opened before the scripts

bool RunModule(std::string_view name, std::string_view code) {
  if (!platform::ScriptsAreOpen()) {
    early.push_back({std::string(name), std::string(code)});
    return true;
  }
  platform::Delegate<void()> module;
  try {
    module = platform::CompileScript(code, name);
  } catch (const platform::ScriptError& error) {
    throw Processor::BadModule(error.what());
  }
  module();
  return true;
}

}  // namespace

void AcceptCodeModules() {
  early.clear();
  Processor::CodeSigningKey = GameSystemConfig::Config ? GameSystemConfig::Config->codeSigningKey : "";
  Processor::LoadModule = RunModule;
}

void RunEarlyCodeModules() {
  for (const Module& module : std::exchange(early, {}))
    platform::Guarded([&] { RunModule(module.name, module.code); });
}
