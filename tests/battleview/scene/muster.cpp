/*
 * Joins a simulated battle to its view and drives both by hand. The constructor fills the loader
 * with bare templates and opens the scripts, Open prepares the scene, and Start begins the battle
 * and creates a controller for every chief. Assets arrive when Load answers the loader, which
 * Frames does after each step, so a test can also act while requests are still open. Notes and
 * errors pile up until Shown or Errors fetches and clears them.
 */
#include "battleview/scene/muster.h"

#include "base/random.h"
#include "battle/sim/zr_battle.h"
#include "battleview/scene/services/global_assets_service.h"
#include "platform/gpu/camera.h"
#include "platform/scene/templates.h"
#include "platform/script/script_table.h"
#include "presentation/pool/pool_manager.h"

using namespace platform;
using namespace BattleNew;
using Engine::Ambrel::Asseter;

namespace {

// A test's own rows come last, so that one with an id from this list takes the place of the row
// here: a bare id 3, for instance, removes BulletBox.
Arena::Rows WithViews(const Arena::Rows& own) {
  Arena::Rows rows = {
      {"BattlePreloadConfig",
       R"({"id": 1, "Name": "RoleBox", "AssetPath": "box", "UsePool": true, "PreloadCount": 1})"},
      {"BattlePreloadConfig",
       R"({"id": 2, "Name": "BattleSceneBase", "AssetPath": "base", "UsePool": true, "PreloadCount": 1})"},
      {"BattlePreloadConfig", R"({"id": 3, "Name": "BulletBox", "AssetPath": "bullet"})"},
      {"BattleEffectViewConfig", R"({"id": 1, "EffectPath": "fx1", "EffectDuration": 100})"},
      {"BattleEffectViewConfig", R"({"id": 2, "EffectPath": "fx2", "EffectDuration": 100})"},
      {"BattleEffectViewConfig", R"({"id": 3, "EffectPath": "fx3", "EffectDuration": 100})"},
      {"BattleEffectViewConfig",
       R"({"id": 4, "EffectPath": "fx1", "EffectDuration": 100, "SpecialEffectType": "Pos"})"},
      {"BattleBehaviorConfig",
       R"({"id": 1, "Duration": 1, "Cd": 0, "times": [0.3], "battleSkills": [1], "BehaviorAnim": ["Attack"]})"}};
  rows.insert(rows.end(), own.begin(), own.end());
  return rows;
}

Ref<SceneObject> Model() {
  const auto model = LoadTemplate(R"({"name": "model", "children": [
      {"name": "Body", "children": [{"name": "ShadowPlan", "active": false}]},
      {"name": "HitPoint", "position": [0, 1, 0]}, {"name": "ShootingPoint", "position": [0, 2, 0]}],
      "components": [{"class": "SkinnedMeshRenderer"}]})");
  Animate(model, {"Idle", "Move", "Attack", "Guard", "Dead", "Win"});
  return model;
}

// Each hooked method is replaced by one that files a short text under its kind and shows nothing.
// The tip methods differ by prefix: a buff tip "a" and a skill tip "b" make Shown("tip") return "a
// skill:b", and the next call returns an empty text. note looks up notes[kind] when it is called,
// so it writes to the fresh table that Shown leaves behind.
constexpr const char* kNoteTaker = R"(
  local hud, notes = CS.BattleNew.Views.Services.GroupUIService, {tip = {}, number = {}, bar = {}}
  local function note(method, kind, text)
    lumo.hotfix(hud, method, function(_, ...) table.insert(notes[kind], text(...)) end)
  end
  note("PlayBuffTipByUIPos", "tip", function(_, tip) return tip end)
  note("PlayExBuffTipByUIPos", "tip", function(_, tip) return "ex:" .. tip end)
  note("PlaySkillTipByUIPos", "tip", function(_, tip) return "skill:" .. tip end)
  note("PlayFloatingHpTipByUIPos", "number", function(_, tip, kind) return tip .. "/" .. kind end)
  note("UpdateHpByUIPos", "bar", function(uuid, _, hp) return ("%d=%g"):format(uuid, hp) end)
  function Shown(kind)
    local text = table.concat(notes[kind], " ")
    notes[kind] = {}
    return text
  end)";

}  // namespace

Ref<Animation> Animate(Ref<SceneObject> node, std::initializer_list<const char*> states) {
  const Ref<Animation> animation = node->Add<Animation>();
  for (const char* state : states) {
    const auto clip = animation->clips.emplace_back(Make<AnimationClip>());
    clip->name = state;
    // The clip moves nothing, so this event at 1 s is what gives it its length.
    clip->events = {{1, "End"}};
  }
  return animation;
}

Muster::Muster(const Rows& rows) : Arena(WithViews(rows), true) {
  Random::Seed(1);
  Asseter::Initialize(loader);
  for (const char* bare : {"field", "bullet", "fx1", "fx2", "fx3"}) loader->files[bare] = LoadTemplate("{}");
  loader->files["box"] = LoadTemplate(R"({"children": [{"name": "EffectRoot"}]})");
  loader->files["base"] = LoadTemplate(R"({"children": [{"name": "RemoveArmyArea"}, {"name": "UI"}],
      "components": [{"class": "UObjectMap", "items": [{"Key": "WorldUIRoot", "Value": "UI"}]}]})");
  loader->files["hero"] = Model();
  loader->files["soldier"] = Model();
  SceneObject::Create("UICamera", SceneObject::Create("QirUIArea"))->Add<Camera>();

  pool = PoolManager::Instance().Create("Battle");
  manager = Make<BattleManager>();
  manager->IsEffectPlay = true;
  scene = manager->SceneManager;
  units = scene->UnitService;
  // Scripting has to be open before globals can be set, and the note taker replaces its methods
  // before any view calls them.
  OpenScripts();
  ScriptTable::Globals().Set("manager", manager);
  ScriptTable::Globals().Set("scene", scene);
  RunScript(kNoteTaker);
}

// The manager goes first, while the pool, the loader and the scripts it may use are still there.
// Script functions are released before scripting closes, and the static callback is cleared
// because it would outlive this battle and reach the next test.
Muster::~Muster() {
  manager->Destroy();
  ReleaseScriptFunctions();
  CloseScripts();
  BattleAmbrelCallLua::OnPointArmyCreate = nullptr;
  PoolManager::Instance().DestroySelf();
  Asseter::Release();
  registry->Reset();
}

Shared<IBattleSimulator> Muster::NewSource() {
  const auto source = Make<LocalBattleSimulator>(Make<BattleEnv>());
  source->SetBattle(&Build());
  return source;
}

void Muster::Open() {
  // Lets a test call Open, act on the prepared scene, and still use Start afterwards.
  if (manager->IsBasePrepared) return;
  scene->GlobalAssetsService->CollectingPreloadInfos();
  scene->GlobalAssetsService->LoadGlobalAsset();
  manager->BattleSceneReady(1, NewSource(), SceneObject::Create("screen"), "field");
  Load();
  Errors();  // drops those about the missing rig and screen
}

void Muster::RaiseArmies(int soldiers) {
  battle->Scene->RemoveAllEvent(BattleSystem::EBattleEvent::BattleFrameData);  // the listener needs a schema
  for (const BattleSystem::BattleRole* role : battle->Scene->AllChiefs) {
    const Info info = Request(role->Camp, role->Data->PositionIndex, soldiers, role->Data->battleIndex);
    info->Sid = int(role->Data->Sid);
    scene->RoleControllerService->CreateRoleControllerByArr({info});
  }
  Load();
}

void Muster::Start(int soldiers) {
  Open();
  manager->BattleStart();
  RaiseArmies(soldiers);
}

void Muster::Restart(int soldiers) {
  // Dropped before NewSource builds again, so that ReStart and RaiseArmies both see the new
  // battle.
  battle = {};
  manager->ReStart(NewSource());
  RaiseArmies(soldiers);
  Errors();
}

void Muster::Load() {
  // An answer may lead to new requests, so this repeats until a pass adds none. With 3 requests so
  // far, the first pass runs because -1 differs from 3; if it adds 2, then 3 differs from 5 and a
  // second pass follows; if that adds none, 5 equals 5 and the loop ends.
  for (int before = -1; std::exchange(before, loader->requests) != loader->requests;) loader->Answer();
}

void Muster::Frames(int count) {
  while (count-- > 0) {
    // The tiny surplus keeps rounding from delaying a timer by a frame: 30 frames make 1.000003 s,
    // not a little less than 1.
    app.Step(1 / 30.0 + 1e-7);
    Load();
  }
}

Muster::Info Muster::Request(int camp, int place, int soldiers, int wave) {
  const Info info = Make<RoleModelInfo>();
  info->Camp = camp;
  info->PosIndex = place;
  info->Round = wave;
  info->Sid = kPost;
  info->SubSid = kSoldier;
  info->ModelScale = info->ExModelScale = 1;
  info->ModelPath = "hero";
  info->ExModelPath = "soldier";
  info->ModelIdlePos.Resize(soldiers);
  // Even i gives i + 1 and odd i gives -i - 1, so the soldiers alternate sides, no two share a
  // place, and x = 0 stays free for the chief.
  for (int i = 0; i < soldiers; ++i) info->ModelIdlePos[i] = {float(i % 2 ? -i - 1 : i + 1), -1};
  return info;
}

Muster::Controller& Muster::Of(const BattleSystem::BattleRole& role) const {
  // The result is dereferenced unchecked, so the role's army must have been created, as Start and
  // Restart do.
  return *scene->RoleControllerService->GetDrellUnitCtrl(role.UUID);
}

int Muster::Out(std::string_view path) const {
  int count = 0;
  for (const auto& one : pool->PrefabPoolsList())
    count += path.empty() || one->resPath == path ? one->spawnedCount() : 0;
  return count;
}

std::string Muster::Shown(const char* kind) const {
  return FindScript<std::string(std::string)>("Shown")(kind);
}

std::string Muster::Errors() {
  const std::string text = log.Text();
  log.entries.clear();
  return text;
}
