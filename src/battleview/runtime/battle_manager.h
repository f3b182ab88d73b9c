// The root of one shown battle. Scripts create it and call its steps in order:
//   FormationSceneReady, BattleSceneReady, BattleStart, [ReStart], Exit, Destroy
// It owns the scene's services, the timer and the clip player, steps the live battle once a frame, and hands
// each logic frame to the scripts as Lua text. Its callbacks may call any of the steps; what they throw is
// not caught here. What it owns refers back to it with a Ref.
#pragma once

#include <memory>
#include <vector>

#include "battle/config/enums.h"
#include "battle/sim/region.h"
#include "battleview/runtime/forward.h"
#include "core/event.h"
#include "platform/scene/component.h"

struct ActionInfo;
struct BattleStatusEffectConfig;

namespace platform {
class Camera;
class ScriptTable;
class TextAsset;
}  // namespace platform

namespace BattleSystem {
class ZRBattle;
struct BattleConfig;
}  // namespace BattleSystem

enum class EFormationType {
  None,
  Duplicate,
  PVP,
  Armament,
  SLG,
  SLG2,
  SLG3,
  SLG4,
  SLG5,
  SecretLand,
  AttackChallenge,
  MagicRealm,
  ChessGame
};

namespace BattleNew {

class BattleManager : public platform::SharedObject {
 public:
  using Node = platform::Ref<platform::SceneObject>;

  // On the scene object "Battle": passes the frames on.
  class BehaviourBrige : public platform::Component {
   public:
    Action OnUpdate, OnFixedUpdate, OnLateUpdate, DrawGizmos;

    void OnEnable() override;
    void OnFixedStep() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDisable() override;

   private:
    friend BattleManager;
    void OnDebugDrawing();
    platform::Shared<platform::SharedObject> manager_;  // a battle runs on when scripts let go of it
  };

  BattleManager();
  ~BattleManager() override;

  // For the manager's whole life.
  platform::Shared<Instrction::InstructionAnalyzeManager> InstructionAnalyzeManager;
  platform::Shared<Views::BattleSceneManager> SceneManager;
  const std::unique_ptr<BattleNew::PreloadPlan> PreloadPlan;

  // Set by the first step. After Exit the timer is still there, but stands still.
  bool IsBasePrepared = false;
  platform::Shared<BattleNew::Timer> Timer;
  Node Root, UIRoot, FloatingUIRoot;
  platform::Ref<platform::Camera> UICamera;
  std::int32_t BattleID = 0;
  EFormationType formationType = EFormationType::None;
  const BattleSystem::BattleConfig* BattleConfig = nullptr;  // null when the row is missing

  // Set by BattleSceneReady.
  std::vector<const BattleStatusEffectConfig*> StatusEffectConfig;  // one for a status, in the sheet's order
  platform::Shared<IBattleSimulator> BattleSimulator;
  BattleSystem::Held<BattleSystem::ZRBattle> Battle;  // null in a replay, and after Exit
  platform::Shared<Views::BattlePlayer> BattlePlayer;
  platform::Shared<Views::ClipActionPool> ClipActionPool;

  bool IsStart = false, IsPaused = false;
  bool ShowAttacker = false;  // seen from the attackers' side
  bool IsShowHpTip = false, IsCameraShake = false, IsEffectPlay = false, IsShowNormalDamageFloating = false;

  // Exit empties them all.
  Action OnBattleStart, OnBattleRoundStart;
  platform::Delegate<void(int victorCamp, int frame)> OnBattleEnd;  // inside the battle's update
  Action OnUpdate;  // each frame from the start to the end, unless paused
  Action OnFixedUpdate;  // also before the start
  // Each frame, also in a pause and after the end, when units and main camera stand as they will be drawn:
  // the place for what hangs over them.
  Action OnLateUpdate;
  Action OnDrawGizmos;
  platform::Delegate<void(int seconds)> OnUpdateBattleTime;
  // Only scripts raise these.
  Action PreBattleEnd, OnAppearBattleUI, RestartBattle, OnJumpToEnd;
  platform::Delegate<void(int, std::int64_t, std::int64_t)> OnPlaySkill;

  // Both continue once the scenery has loaded, which may be at once.
  void FormationSceneReady(int battleID, int formationType, Node uiRoot, const platform::Text& scenePath);
  void BattleSceneReady(int battleID, platform::Shared<IBattleSimulator> battleSimulator, Node uiRoot,
                        const platform::Text& scenePath);
  void PreLoad();
  void Prepare();
  void BattlePrepare();
  void BattleStart();
  void BattleEnd(TolvekCore::EventArgs args = {});
  void Skip();
  void ReStart(platform::Shared<IBattleSimulator> battleSimulator);  // before or after the end
  void Exit();
  void Destroy();

  void Pause();  // stops the time of the whole game
  void Resume();
  void SetTimeScale(float speed);
  platform::Ref<platform::Running> StartRoutine(platform::Routine routine);  // ends with Exit

  // These need a live battle. An input acts in its next frame.
  void SetAutoState(int autoState);
  void SetCooAutoState(int autoState);
  void CastSkill(std::uint64_t uuid);
  std::vector<platform::Shared<ActionInfo>> GetResultActionInfos();
  void GetTroopNumByCamp(int camp, platform::Out<int> num);  // living models; of the defenders, this wave's

  void GetAtkPointWorldPos(int pointIndex, platform::Out<float> x, platform::Out<float> y,
                           platform::Out<float> z);
  void GetBattleTimeLimit(platform::Out<int> time);
  bool CheckIsSLGBattle();

 private:
  friend void Describe(platform::Describer<BattleManager>);
  void BasePrepare();
  void LoadScene(const platform::Text& scenePath, Action loaded);
  void ReleaseBase();
  void ReadRows(int battleID);
  void ReadStatusEffects();
  void OnBattleSceneLoaded(platform::Shared<IBattleSimulator> battleSimulator);
  void Bind(platform::Shared<IBattleSimulator> battleSimulator);
  void AttachSteps();
  void DetachSteps();
  void Listen();
  void StopListening();

  BattleSystem::ZRBattle* GetBattle() const { return Battle.Get(); }  // these three for scripts
  const BattleSystem::BattleConfig* GetBattleConfig() const { return BattleConfig; }
  platform::ScriptTable GetStatusEffectConfig() const;

  void Update();
  void FixedUpdate();
  void LateUpdate();
  void SimulateThenParseToClip();
  void DrawGizmos();

  void OnBattleFrameData(TolvekCore::EventArgs args);
  void OnBattleRoundStartEvent(TolvekCore::EventArgs args);
  void OnBulletAdd(TolvekCore::EventArgs args);
  void OnRebirthHero(TolvekCore::EventArgs args);

  platform::Ref<BehaviourBrige> brige;
  bool simulateInNextFrame = false, ignoreCurrentSimulater = false;
  float lastTimeScale = 0;
  int lasTime = 0;
  int endings_ = 0;  // ends, restarts and exits: tells whether a callback has made one
  platform::Shared<platform::TextAsset> battleViewTypeDefineDatas;
  platform::Shared<platform::SharedObject> rows_;  // keeps the rows above across a new start of the registry
};

}  // namespace BattleNew
