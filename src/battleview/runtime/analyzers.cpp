#include "battleview/runtime/analyzers.h"

#include <fmt/format.h>

#include "base/log.h"
#include "base/methods.h"
#include "battle/altconfig/enums.h"
#include "battle/data/view_records.h"
#include "battleview/runtime/scene_manager.h"

namespace BattleNew::Instrction {
namespace {

std::vector<const RegisteInstructionAnalyzerAttribute*>& Declared() {
  static std::vector<const RegisteInstructionAnalyzerAttribute*> all;
  return all;
}

std::string NameOfRecord(std::uint8_t id) {
  const std::string_view name = platform::NameOf(BattleSystemConfig::ELogicEventsType(id));
  return name.empty() ? std::to_string(id) : std::string(name);
}

}  // namespace

RegisteInstructionAnalyzerAttribute::RegisteInstructionAnalyzerAttribute(std::uint8_t id, Maker type)
    : Id(id), Type(type) {
  Declared().push_back(this);
}

RegisteInstructionAnalyzerAttribute::~RegisteInstructionAnalyzerAttribute() { std::erase(Declared(), this); }

void InstructionAnalyzeManager::Initialize() {
  battlePlayer = BattleManager->BattlePlayer;
  RegisterAnalyzers();
}

void InstructionAnalyzeManager::RegisterAnalyzers() {
  for (const RegisteInstructionAnalyzerAttribute* kind : Declared()) {
    try {
      if (kind->Type) Register(kind->Id, kind->Type());
    } catch (const std::exception& error) {
      platform::LogError(fmt::format("{}--{}", NameOfRecord(kind->Id), error.what()));
    }
  }
}

void InstructionAnalyzeManager::Register(std::uint8_t id, platform::Shared<InstructionAnalyzer> analyzer) {
  if (!analyzer) return;
  analyzer->Player = battlePlayer;
  analyzer->SceneManager = BattleManager->SceneManager;
  analyzer->BattleManager = BattleManager;
  analyzer->AnalyzeManager = this;
  analyzerMap[id] = std::move(analyzer);
}

platform::Ref<InstructionAnalyzer> InstructionAnalyzeManager::Find(std::uint8_t id) const {
  const auto found = analyzerMap.find(id);
  return found == analyzerMap.end() ? nullptr : found->second.Get();
}

DESCRIBE(InstructionAnalyzer, platform::SharedObject) {
  LOCALS(Player, BattleManager, SceneManager, AnalyzeManager);
  METHODS(ToEffectClip);
}

DESCRIBE(InstructionAnalyzeManager, platform::SharedObject) {
  LOCALS(BattleManager, luaAnalyzer);
  READ_ONLY(luaAnalyzer);
  HIDDEN(analyzerMap, battlePlayer);
  METHODS(Initialize, RegisterAnalyzers, LuaRegister, Analysis, Release);
  METHOD("Register", [](InstructionAnalyzeManager& self, std::uint8_t id,
                        platform::Shared<InstructionAnalyzer> analyzer) { self.Register(id, analyzer); });
}

}  // namespace BattleNew::Instrction
