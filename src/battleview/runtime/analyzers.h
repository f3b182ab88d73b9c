// Where analyzers that turn view records into clips would be registered, one for each kind of record. The
// game has none: its scripts do that work.
//   static const RegisteInstructionAnalyzerAttribute walks(id, NewAnalyzer<WalkAnalyzer>);
#pragma once

#include <map>
#include <vector>

#include "battleview/runtime/battle_manager.h"
#include "battleview/runtime/clips/clip_action_pool.h"

namespace BattleSystem {
struct ViewBaseData;
struct ViewFrameData;
}  // namespace BattleSystem

namespace BattleNew::Instrction {

class InstructionAnalyzer : public platform::SharedObject {
 public:
  // Set when it is registered.
  platform::Ref<Views::BattlePlayer> Player;
  platform::Ref<BattleNew::BattleManager> BattleManager;
  platform::Ref<Views::BattleSceneManager> SceneManager;
  platform::Ref<InstructionAnalyzeManager> AnalyzeManager;

  virtual void ToEffectClip(BattleSystem::ViewBaseData* data) = 0;

  template <class T>
  platform::Shared<T> SpawnAction(bool waitCompleted, bool suspendable) {
    return BattleManager->ClipActionPool->Spawn<T>(waitCompleted, suspendable);
  }
};

template <class T>
platform::Shared<InstructionAnalyzer> NewAnalyzer() {
  return platform::Make<T>();
}

// While it lives, every battle gets an analyzer of its kind.
struct RegisteInstructionAnalyzerAttribute {
  using Maker = platform::Shared<InstructionAnalyzer> (*)();
  const std::uint8_t Id;
  const Maker Type;  // may be null

  RegisteInstructionAnalyzerAttribute(std::uint8_t id, Maker type);
  RegisteInstructionAnalyzerAttribute(const RegisteInstructionAnalyzerAttribute&) = delete;
  ~RegisteInstructionAnalyzerAttribute();
};

class InstructionAnalyzeManager : public platform::SharedObject {
 public:
  platform::Ref<BattleNew::BattleManager> BattleManager;

  void Initialize();
  void RegisterAnalyzers();  // one that can't be made is logged
  void Register(std::uint8_t id, platform::Shared<InstructionAnalyzer> analyzer);  // ignores null
  template <class T>
  void Register(std::uint8_t id) {
    Register(id, platform::Make<T>());
  }
  void LuaRegister(std::uint8_t id) { luaAnalyzer.push_back(id); }
  platform::Ref<InstructionAnalyzer> Find(std::uint8_t id) const;

  void Analysis(BattleSystem::ViewFrameData* /*data*/) {}
  void Release() {}

 private:
  friend void Describe(platform::Describer<InstructionAnalyzeManager>);
  std::map<std::uint8_t, platform::Shared<InstructionAnalyzer>> analyzerMap;
  std::vector<std::uint8_t> luaAnalyzer;
  platform::Ref<Views::BattlePlayer> battlePlayer;
};

}  // namespace BattleNew::Instrction
