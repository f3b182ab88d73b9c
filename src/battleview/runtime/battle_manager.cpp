#include "battleview/runtime/battle_manager.h"

#include <fmt/format.h>

#include <algorithm>

#include "assets/asseter_ex.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "base/script_calls.h"
#include "base/script_coroutine.h"
#include "battle/sim/external_actions.h"
#include "battle/sim/records/input_records.h"
#include "battle/sim/skills/bullet.h"
#include "battle/sim/units/chiefs.h"
#include "battle/sim/zr_battle.h"
#include "battleview/preload/preload_plan.h"
#include "battleview/runtime/analyzers.h"
#include "battleview/runtime/battle_simulator.h"
#include "battleview/runtime/clips/clip_action_pool.h"
#include "battleview/runtime/records/reports.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/runtime/script_events.h"
#include "battleview/runtime/timer.h"
#include "battleview/scene/bullets/bullet_controller.h"
#include "battleview/scene/camera/camera_service.h"
#include "battleview/scene/hud/group_ui_service.h"
#include "battleview/scene/hud/ui_collision_service.h"
#include "battleview/scene/services/role_controller_service.h"
#include "battleview/scene/services/scene_asset_service.h"
#include "config/game_rows.h"
#include "platform/assets/data_assets.h"
#include "platform/gpu/camera.h"
#include "platform/scene/debug_lines.h"
#include "platform/scene/routine.h"
#include "platform/scene/time.h"
#include "platform/script/script_table.h"

DESCRIBE_ENUM(EFormationType, None, Duplicate, PVP, Armament, SLG, SLG2, SLG3, SLG4, SLG5, SecretLand,
              AttackChallenge, MagicRealm, ChessGame)

namespace BattleNew {
namespace {

using BattleSystem::EBattleEvent, BattleSystem::EBulletLifeEvent, BattleSystem::Held, BattleSystem::ZRBattle;
using platform::Make, platform::Out, platform::Ref, platform::SceneObject, platform::Shared, platform::Time;
using TolvekCore::ConfigManager2, TolvekCore::EventArgs, TolvekCore::EventKey;

template <class T>
T& Argument(EventArgs args, int index) {
  return *Ref<T>(args[index].As<T>());
}

void StepViews(BattleManager& manager) {
  if (const auto player = manager.BattlePlayer) player->OnUpdate();
  if (manager.OnUpdate) manager.OnUpdate();
}

}  // namespace

// ---- the bridge ----

void BattleManager::BehaviourBrige::OnEnable() {
  platform::DebugLines::onPass += {this, &BehaviourBrige::OnDebugDrawing};
}

void BattleManager::BehaviourBrige::OnDisable() {
  platform::DebugLines::onPass -= {this, &BehaviourBrige::OnDebugDrawing};
}

void BattleManager::BehaviourBrige::OnFixedStep() {
  if (OnFixedUpdate) OnFixedUpdate();
}

void BattleManager::BehaviourBrige::OnFrame() {
  if (OnUpdate) OnUpdate();
}

// After the main camera, which has joined the frame long before any battle.
void BattleManager::BehaviourBrige::OnLateFrame() {
  if (OnLateUpdate) OnLateUpdate();
}

void BattleManager::BehaviourBrige::OnDebugDrawing() {
  if (DrawGizmos) DrawGizmos();
}

// ---- preparing ----

BattleManager::BattleManager() : PreloadPlan(std::make_unique<BattleNew::PreloadPlan>(*this)) {
  InstructionAnalyzeManager = Make<Instrction::InstructionAnalyzeManager>();
  SceneManager = Make<Views::BattleSceneManager>(*this);
}

BattleManager::~BattleManager() = default;

void BattleManager::BasePrepare() {
  if (IsBasePrepared) return;
  UICamera = SceneObject::Find("QirUIArea/UICamera")->Get<platform::Camera>();
  Root = SceneObject::Create("Battle");
  brige = Root->Add<BehaviourBrige>();
  brige->manager_ = Shared<SharedObject>(this);
  Timer = Make<BattleNew::Timer>(this);
  Timer->Initalize();
  AttachSteps();
  brige->OnLateUpdate = {this, &BattleManager::LateUpdate};
  IsBasePrepared = true;
}

void BattleManager::AttachSteps() {
  if (!brige) return;
  DetachSteps();
  brige->OnUpdate += {this, &BattleManager::Update};
  brige->OnFixedUpdate += {this, &BattleManager::FixedUpdate};
  brige->DrawGizmos += {this, &BattleManager::DrawGizmos};
}

void BattleManager::DetachSteps() {
  if (!brige) return;
  brige->OnUpdate -= {this, &BattleManager::Update};
  brige->OnFixedUpdate -= {this, &BattleManager::FixedUpdate};
  brige->DrawGizmos -= {this, &BattleManager::DrawGizmos};
}

void BattleManager::ReadRows(int battleID) {
  BattleID = battleID;
  BattleConfig = ConfigManager2::GetTableRow<BattleSystem::BattleConfig>(battleID, true);
  StatusEffectConfig.clear();
  rows_ = BattleConfig ? BattleConfig->Hold() : nullptr;
}

void BattleManager::ReadStatusEffects() {
  const auto* rows = ConfigManager2::GetTableRows("BattleStatusEffectConfig");
  if (!rows) return;
  for (const TolvekCore::Config* any : *rows) {
    const auto* row = dynamic_cast<const BattleStatusEffectConfig*>(any);
    if (!row || row->StatusEnum == BattleSystem::ERoleStatus()) continue;
    rows_ = row->Hold();
    if (std::ranges::count(StatusEffectConfig, row->StatusEnum, &BattleStatusEffectConfig::StatusEnum)) {
      throw std::invalid_argument(
          fmt::format("BattleStatusEffectConfig has two rows for the status {}", unsigned(row->StatusEnum)));
    }
    StatusEffectConfig.push_back(row);
  }
}

void BattleManager::LoadScene(const platform::Text& scenePath, Action loaded) {
  const auto scenery = SceneManager->SceneAssetService;
  scenery->SetSceneAssetPath(scenePath);
  scenery->ScenePrepare(std::move(loaded));
}

void BattleManager::FormationSceneReady(int battleID, int formationType, Node uiRoot,
                                        const platform::Text& scenePath) {
  HOTFIX(this, battleID, formationType, uiRoot, scenePath);
  BasePrepare();
  UIRoot = uiRoot;
  this->formationType = EFormationType(formationType);
  ReadRows(battleID);
  LoadScene(scenePath, {SceneManager.Get(), &Views::BattleSceneManager::Prepare});
}

void BattleManager::BattleSceneReady(int battleID, Shared<IBattleSimulator> battleSimulator, Node uiRoot,
                                     const platform::Text& scenePath) {
  HOTFIX(this, battleID, battleSimulator, uiRoot, scenePath);
  BasePrepare();
  UIRoot = uiRoot;
  FloatingUIRoot = UIRoot->Child("@_trans_ImageGroup");
  ReadRows(battleID);
  ReadStatusEffects();
  LoadScene(scenePath, [self = Ref<BattleManager>(this), battleSimulator] {
    if (self) self->OnBattleSceneLoaded(battleSimulator);
  });
}

void BattleManager::OnBattleSceneLoaded(Shared<IBattleSimulator> battleSimulator) {
  const Shared<BattleManager> kept(this);
  if (!battleViewTypeDefineDatas) {
    battleViewTypeDefineDatas =
        Engine::Ambrel::Asseter::LoadAsset<platform::TextAsset>("ByteConfig/BattleViewTypeDefineDatas", this);
  }
  Bind(std::move(battleSimulator));
  if (const auto earlier = ClipActionPool) earlier->Release();
  BattlePlayer = Make<Views::BattlePlayer>();
  BattlePlayer->BattleManager = this;
  BattlePlayer->SceneManager = SceneManager;
  ClipActionPool = Make<Views::ClipActionPool>(*this);
  ClipActionPool->Initialize();
  InstructionAnalyzeManager->BattleManager = this;
  InstructionAnalyzeManager->Initialize();
  SceneManager->BattlePrepare();
}

void BattleManager::Bind(Shared<IBattleSimulator> battleSimulator) {
  battleSimulator->BattleManager = this;
  battleSimulator->Initialize();
  BattleSystem::Battle* given = battleSimulator->Battle.Get();
  auto* battle = dynamic_cast<ZRBattle*>(given);
  if (given && !battle) throw std::invalid_argument("the battle of a frame source must be a ZRBattle");
  if (battle != Battle.Get()) StopListening();
  BattleSimulator = std::move(battleSimulator);
  Battle = battle;
}

void BattleManager::PreLoad() {
  HOTFIX(this);
  SceneManager->PreloadAllAssets();
}

void BattleManager::Prepare() {
  BasePrepare();
  SceneManager->Prepare();
}

void BattleManager::BattlePrepare() {
  BasePrepare();
  SceneManager->BattlePrepare();
}

// ---- start and end; after each callback the battle may be another, or gone ----

void BattleManager::Listen() {
  if (!Battle) return;
  BattleSystem::BattleScene& scene = *Battle->Scene;
  scene.AddEvent(EBattleEvent::BattleFrameData, {this, &BattleManager::OnBattleFrameData});
  scene.AddEvent(EBattleEvent::BattleRoundStart, {this, &BattleManager::OnBattleRoundStartEvent});
  scene.AddEvent(EBulletLifeEvent::BulletAdd, {this, &BattleManager::OnBulletAdd});
  scene.AddEvent(EBattleEvent::ReBirthRoleView, {this, &BattleManager::OnRebirthHero});
  scene.AddEvent(EBattleEvent::BattleEnd, {this, &BattleManager::BattleEnd});
}

// For three events this removes everybody's listeners.
void BattleManager::StopListening() {
  if (!Battle) return;
  BattleSystem::BattleScene& scene = *Battle->Scene;
  scene.RemoveAllEvent(EBattleEvent::BattleFrameData);
  scene.RemoveAllEvent(EBulletLifeEvent::BulletAdd);
  scene.RemoveAllEvent(EBattleEvent::BattleEnd);
  scene.RemoveEvent(EBattleEvent::BattleRoundStart, {this, &BattleManager::OnBattleRoundStartEvent});
  scene.RemoveEvent(EBattleEvent::ReBirthRoleView, {this, &BattleManager::OnRebirthHero});
}

void BattleManager::BattleStart() {
  HOTFIX(this);
  const int endings = endings_;
  IsStart = true;
  Listen();
  SceneManager->BattleStart();
  if (endings == endings_ && Battle && !Battle->IsStart) Battle->Start();
  if (endings == endings_ && OnBattleStart) OnBattleStart();
}

void BattleManager::BattleEnd(EventArgs args) {
  HOTFIX(this, Pass(args).list);
  const Held<ZRBattle> battle = &*Battle;
  const int before = endings_;
  if (IsStart && !IsPaused) StepViews(*this);  // only views: the battle may be inside its frame
  if (before != endings_) return;
  const int endings = ++endings_;
  DetachSteps();
  StopListening();
  battle->Scene->RemoveAllEvent(EBattleEvent::BattleRoundStart);
  battle->Scene->RemoveAllEvent(EBattleEvent::ReBirthRoleView);
  SceneManager->RoleControllerService->BattleResult(battle->VictorCamp);
  if (endings == endings_) SceneManager->GroupUIService->BattleResult();
  if (endings == endings_ && OnBattleEnd) OnBattleEnd(battle->VictorCamp, battle->Frame);
}

void BattleManager::Skip() {
  HOTFIX(this);
  IsStart = false;
}

void BattleManager::ReStart(Shared<IBattleSimulator> battleSimulator) {
  HOTFIX(this, battleSimulator);
  Bind(std::move(battleSimulator));
  const int endings = ++endings_;
  IsStart = false;
  AttachSteps();
  SceneManager->Reset();
  if (endings == endings_) BattleStart();
}

void BattleManager::Exit() {
  HOTFIX(this);
  ++endings_;
  StopListening();
  Battle = {};
  Resume();
  IsStart = false;
  SceneManager->Release();
  if (const auto pool = ClipActionPool) pool->Release();
  ReleaseBase();
  formationType = EFormationType::None;
  UIRoot = FloatingUIRoot = nullptr;
  PreBattleEnd = OnBattleStart = OnBattleRoundStart = nullptr;
  OnUpdate = OnFixedUpdate = OnLateUpdate = OnDrawGizmos = nullptr;
  OnAppearBattleUI = RestartBattle = OnJumpToEnd = nullptr;
  OnBattleEnd = nullptr;
  OnUpdateBattleTime = nullptr;
  OnPlaySkill = nullptr;
}

void BattleManager::ReleaseBase() {
  if (!std::exchange(IsBasePrepared, false)) return;
  Timer->Release();
  DetachSteps();  // Root lasts to the end of the frame, in which the next battle may begin
  if (brige) brige->OnLateUpdate = nullptr;
  brige = nullptr;
  AsseterEx::Destroy(std::exchange(Root, nullptr));
}

void BattleManager::Destroy() {
  HOTFIX(this);
  Exit();
  InstructionAnalyzeManager->Release();
  SceneManager->Destroy();
}

// ---- the steps ----

void BattleManager::Update() {
  ignoreCurrentSimulater = false;
  if (IsPaused || !IsStart) return;
  if (Battle) Battle->Update(Time::Delta());
  StepViews(*this);
}

void BattleManager::FixedUpdate() {
  if (IsPaused) return;
  if (OnFixedUpdate) OnFixedUpdate();
  if (!simulateInNextFrame || (ignoreCurrentSimulater && Time::Scale() <= 1)) return;
  ignoreCurrentSimulater = true;
  simulateInNextFrame = false;
  SimulateThenParseToClip();
}

void BattleManager::LateUpdate() {
  SceneManager->CameraService->CheckCameraMove();
  if (OnLateUpdate) OnLateUpdate();
  if (const auto separation = SceneManager->UICollisionService) separation->OnUpdate();
}

void BattleManager::SimulateThenParseToClip() {
  const Shared<IBattleSimulator> source = BattleSimulator;
  source->SimulateOneFrame();
  const bool isNewSecond = std::exchange(lasTime, source->CurrentTime) != source->CurrentTime;
  if (isNewSecond && OnUpdateBattleTime) OnUpdateBattleTime(lasTime);
  BattlePlayer->Play();
}

void BattleManager::DrawGizmos() {
  if (OnDrawGizmos) OnDrawGizmos();
}

// ---- events of the battle ----

void BattleManager::OnBattleFrameData(EventArgs args) {
  if (!args.size() || !args[0]) return;
  const auto bytes = args[0].Get<std::string_view>();
  const platform::Text schema = battleViewTypeDefineDatas->bytes;
  std::string text;
  BattleViewHelper::DecBytesToLuaTable(schema, "ViewFrameData", bytes, 0, int(bytes.size()), text);
  const auto& tell = BattleAmbrelCallLua::OnBattleInstructionsDataUpdated;
  if (tell) tell(text);
}

void BattleManager::OnBattleRoundStartEvent(EventArgs) {
  if (OnBattleRoundStart) OnBattleRoundStart();
}

void BattleManager::OnBulletAdd(EventArgs args) {
  SceneManager->BulletControllerService->CreateBulletObj(Argument<BattleSystem::Bullet>(args, 0));
}

void BattleManager::OnRebirthHero(EventArgs args) {
  const std::uint64_t uuid = Argument<BattleSystem::BattleRole>(args, 1).UUID;
  if (const auto army = SceneManager->RoleControllerService->GetDrellUnitCtrl(uuid)) army->Rebirth();
}

// ---- time ----

void BattleManager::Pause() {
  HOTFIX(this);
  if (std::exchange(IsPaused, true)) return;
  lastTimeScale = Time::Scale();
  Time::SetScale(0);
}

void BattleManager::Resume() {
  HOTFIX(this);
  if (std::exchange(IsPaused, false)) Time::SetScale(lastTimeScale);
}

void BattleManager::SetTimeScale(float speed) {
  HOTFIX(this, speed);
  Time::SetScale(speed);
}

Ref<platform::Running> BattleManager::StartRoutine(platform::Routine routine) {
  return brige->StartRoutine(std::move(routine));
}

// ---- inputs, questions ----

void BattleManager::SetAutoState(int autoState) {
  HOTFIX(this, autoState);
  Battle->DoExternalAction(Make<BattleSystem::AutoFightExternalAction>(autoState == 1));
}

void BattleManager::SetCooAutoState(int autoState) {
  HOTFIX(this, autoState);
  Battle->DoExternalAction(Make<BattleSystem::AutoCooperationSkillExternalAction>(autoState == 1));
}

void BattleManager::CastSkill(std::uint64_t uuid) {
  HOTFIX(this, uuid);
  Battle->DoExternalAction(Make<BattleSystem::CastSkillExternalAction>(uuid));
}

std::vector<Shared<ActionInfo>> BattleManager::GetResultActionInfos() {
  HOTFIX(this);
  return Battle->GetActionInfos();
}

void BattleManager::GetTroopNumByCamp(int camp, Out<int> num) {
  HOTFIX(this, camp, num);
  num = 0;
  const BattleSystem::Roles& roles =
      camp == 0 ? Battle->Attackers : Battle->Defensers.at(std::size_t(Battle->BattleIndex));
  for (const BattleSystem::BattleRole* role : roles) {
    if (role->CheckDeath()) continue;
    if (!role->Is<BattleSystem::BattleHero>())
      ++num.value;
    else if (const auto army = SceneManager->RoleControllerService->GetDrellUnitCtrl(role->UUID))
      num.value += army->GetModelNum();
  }
}

void BattleManager::GetAtkPointWorldPos(int pointIndex, Out<float> x, Out<float> y, Out<float> z) {
  HOTFIX(this, pointIndex, x, y, z);
  x.value = y.value = z.value = 0;
  if (!BattleConfig || !BattleConfig->BattlePoints) return;
  const platform::Array<float>& point = BattleConfig->BattlePoints->AtkPoints[0][pointIndex];
  x = point[0];
  y = 0.1f;
  z = point[1];
}

void BattleManager::GetBattleTimeLimit(Out<int> time) {
  HOTFIX(this, time);
  time = Battle ? Battle->BattleTimeLimit : 0;
}

bool BattleManager::CheckIsSLGBattle() {
  HOTFIX(this);
  return (Battle && Battle->BattleType == BattleSystem::EBattleType::SLG) ||
         formationType == EFormationType::SLG;
}

// ---- for scripts ----

platform::ScriptTable BattleManager::GetStatusEffectConfig() const {
  const auto table = platform::ScriptTable::Create();
  for (const BattleStatusEffectConfig* row : StatusEffectConfig) table.Set(int(row->StatusEnum), *row);
  return table;
}

DESCRIBE(BattleManager::BehaviourBrige, platform::Component) {
  LOCALS(OnUpdate, OnFixedUpdate, OnLateUpdate, DrawGizmos);
}

// A script's routine is a function that is called once a frame until it returns false or nil; a coroutine may
// yield nil until it has ended.
static platform::Routine Steps(platform::Delegate<platform::Answer()> step) {
  using platform::Answer, platform::CoroutineState;
  while (step && StateOf(step.Script()) != CoroutineState::Ended) {
    const Answer answer = step();
    if (answer == Answer::No) co_return;
    if (answer == Answer::Nothing && StateOf(step.Script()) != CoroutineState::Living) co_return;
    co_await platform::NextFrame();
  }
}

DESCRIBE(BattleManager, platform::SharedObject) {
  CONSTRUCTORS(());
  LOCALS(InstructionAnalyzeManager, SceneManager, IsBasePrepared, Timer, Root, UIRoot, FloatingUIRoot,
         UICamera, BattleID, formationType, BattleSimulator, BattlePlayer, ClipActionPool, IsStart, IsPaused,
         ShowAttacker, IsShowHpTip, IsCameraShake, IsEffectPlay, IsShowNormalDamageFloating, OnBattleStart,
         OnBattleRoundStart, OnBattleEnd, OnUpdate, OnFixedUpdate, OnLateUpdate, OnDrawGizmos,
         OnUpdateBattleTime, PreBattleEnd, OnAppearBattleUI, RestartBattle, OnJumpToEnd, OnPlaySkill);
  READ_ONLY(InstructionAnalyzeManager, SceneManager, IsBasePrepared, Timer, Root, BattleSimulator,
            BattlePlayer, ClipActionPool, IsPaused);
  HIDDEN(BattleConfig, StatusEffectConfig, Battle, brige, simulateInNextFrame, ignoreCurrentSimulater,
         lastTimeScale, lasTime, endings_, battleViewTypeDefineDatas, rows_, PreloadPlan);
  PROPERTY(Battle, GetBattle);
  PROPERTY(BattleConfig, GetBattleConfig);
  PROPERTY(StatusEffectConfig, GetStatusEffectConfig);
  platform::LetScriptsCall(decltype(BattleManager::OnBattleEnd)());
  platform::LetScriptsCall(decltype(BattleManager::OnUpdateBattleTime)());
  platform::LetScriptsCall(decltype(BattleManager::OnPlaySkill)());

  METHODS(FormationSceneReady, BattleSceneReady, PreLoad, BattleStart, Skip, ReStart, Exit, Destroy, Pause,
          Resume, SetTimeScale, SetAutoState, SetCooAutoState, CastSkill, GetResultActionInfos,
          GetTroopNumByCamp, GetAtkPointWorldPos, GetBattleTimeLimit, CheckIsSLGBattle);
  METHOD("BattleEnd", [](BattleManager& self) { self.BattleEnd(); });
  METHOD("BattleEnd",
         [](BattleManager& self, const std::vector<platform::Any>& args) { self.BattleEnd(args); });
  METHOD("StartRoutine", [](BattleManager& self, platform::Delegate<platform::Answer()> step) {
    return self.StartRoutine(Steps(std::move(step)));
  });

  METHOD("SetBattleEffectState", [](BattleManager& self, int state) { self.IsEffectPlay = state == 1; });
  METHOD("SetShowNormalDamageFloating",
         [](BattleManager& self, int isShow) { self.IsShowNormalDamageFloating = isShow == 1; });
  METHOD("SetIsCameraShake", [](BattleManager& self, int isShow) { self.IsCameraShake = isShow != 0; });
  METHOD("SetIsShowHpTip", [](BattleManager& self, int isShow) { self.IsShowHpTip = isShow != 0; });
  BattleNew::PreloadPlan::DescribeAsMethodsOf(d);
}

}  // namespace BattleNew
