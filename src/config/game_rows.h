// The game's own tables, for what is seen and heard: sounds, unit models, view effects, floating texts,
// camera and troop layouts. What a column means stands beside its name in game_rows.cpp.
#pragma once

#include <map>

#include "config/registry.h"

namespace BattleSystem {
// The fixed underlying type makes the enumeration complete, so it can be a field below without its
// members being known. The definition must name the same type, or it won't compile together with
// this.
enum class ERoleStatus : std::uint32_t;
}
namespace BattleSystemConfig {
// Declared ahead in the same way, but signed, unlike ERoleStatus.
enum class ERoleProperty : std::int32_t;
}

// Registers the tables that are read from sheets.
class GameConfigRegister {
 public:
  // Filled by Initialize, which empties it first; before that call it holds nothing.
  std::map<std::string, std::int32_t> Groups;  // their names and group keys
  void Initialize(TolvekCore::ConfigManagerImpl& impl, std::string_view country);
};

// ---- read from sheets ----

struct AudioConfig : TolvekCore::Config {
  // An absent text until the row is loaded, which is not the same state as an empty one.
  platform::Text path;
  bool FadeOutBgMusic = false;
  float BGMVolume = 0;
};

// The initial values are what a new row holds before anything is read into it. They aren't all
// zero: the scale is 1, the rotation has three items and the first animation is "idle".
struct RoleViewConfig : TolvekCore::Config {
  platform::Text name;
  std::int32_t modelType = 0, chiefType = 0, sex = 0, chiefDieAudioType = 0, chiefMarchType = 0,
               chiefAtkAudioID = 0;
  platform::Text modelPath, enemyModelPath;
  std::int32_t model2DDir = 0;
  // A default of 0 would shrink the model to nothing, so a row that sets no size keeps 1.
  float scale = 1;
  // Three zeros let code index the three angles even when the row sets none. Lists without an
  // initial value, such as HpUIOffset, start absent and need a test first.
  platform::Array<float> rotation{0, 0, 0};
  platform::Text beHitAnim, deathAnim, idleAnim, atkIdleAnim;
  float idleSpeed = 0, runSpeed = 0;
  platform::Text defaultAnim = "idle";
  std::int32_t visible = 0;
  std::int64_t xiaoBingAttack = 0;
  double soldierRadius = 0;
  // One inner list for each place. The world map's list below is flat instead, so the two can't be
  // read by the same code.
  platform::Array<platform::Array<std::int32_t>> IdlePos, MiniIdlePos;
  platform::Array<std::int32_t> SLGArmyIdlePos;
  std::int32_t SLGArmyModel = 0;
  platform::Array<std::int32_t> PreloadEffects;
  std::int32_t HpUIType = 0;
  float ModelHeight = 0;
  platform::Array<float> NumberFloatingOffset, HpUIOffset, BuffFlotingOffset;

  // Only 1 counts: the default 0 hides the model, and so would 2.
  bool Visible() const { return visible == 1; }
};

struct PosConfig : TolvekCore::Config {
  // Starts as the origin, so the three coordinates can be read even if the row gives none.
  platform::Array<float> pos{0, 0, 0};
};

struct BattlePreloadConfig : TolvekCore::Config {
  platform::Text Name, AssetPath;
  // By default nothing is kept and no copy is made beforehand.
  bool UsePool = false;
  std::int32_t PreloadCount = 0;
};

// The numbers follow from the order and start at 0. Binary records hold an enumeration as its
// number, so a new member belongs at the end; one inserted before Fly would turn a stored 2 into
// something else.
enum class EEffectType : std::int32_t { ParentAndLocalPos, Pos, Fly, PosLimitY };
enum class EEffectFlyType : std::int32_t { Line, Parabola };
// CommonType is 0 and thus what a row has when it says nothing about loading beforehand.
enum class PreloadEffectType : std::int32_t {
  CommonType,
  EffectType_1,
  EffectType_2,
  EffectType_3,
  EffectType_4,
  EffectType_5
};

// The last field has the same name as its type, so the type is written with a leading `::` to name
// the enumeration outside the class.
struct BattleEffectViewConfig : TolvekCore::Config {
  platform::Text EffectPath;
  // `{}` means number 0, here ParentAndLocalPos; for FlyType below it means Line.
  EEffectType SpecialEffectType{};
  platform::Text ParentPath;
  bool IsHighlyInfluenced = false;
  // Starts absent, not as three zeros, so it needs a test before its items are used.
  platform::Array<float> LocalPosOffset;
  EEffectFlyType FlyType{};
  float SourceFlyHeight = 0, DestFlyHeight = 0;
  std::int64_t EffectAudio = 0;
  float EffectDuration = 0, Speed = 0;
  ::PreloadEffectType PreloadEffectType{};
};

struct BattleStatusEffectConfig : TolvekCore::Config {
  // Starts at number 0, whether or not the enumeration has a member for it.
  BattleSystem::ERoleStatus StatusEnum{};
  platform::Text Desc, FloatingImageName;
  bool FIsTroop = false;
  std::int64_t EffectID = 0;
  bool EIsTroop = false;
};

// Both effects are named by 64-bit ids, not by asset paths. The three lists start absent, so a row
// without offsets or a range of pauses gives no items to index.
struct DummySoldierViewConfig : TolvekCore::Config {
  std::int64_t StartEffectID = 0;
  platform::Array<float> StartEffectOffset;
  float DelayTime = 0;
  std::int64_t BulletEffect = 0;
  float BulletSpeed = 0;
  platform::Array<float> BulletInitPosOffset;
  platform::Text AttackIdleAnim;
  platform::Array<float> AttackCDRandom;
  float GetCloseDistance = 0;
};

// ---- not registered above: rows exist only where somebody adds them ----

struct BattleCommonConfig : TolvekCore::Config {
  // Only the first number is written; each later member is one more, so MyStratagem is 14.
  // Inserting or removing one in the middle shifts the rest, and Get would then fetch other
  // settings' rows. New members go at the end, and into the list of names in game_rows.cpp as
  // well.
  enum class EBattleCommonType : std::int32_t {  // the row ids
    CameraDragAngleAlgorithm = 1,
    CameraDragHeightAlgorithm,
    MyHeroLightRing,
    EnemyHeroLightRing,
    DieTime,
    Disappear,
    BattleSmokePath,
    BlueFlagPath,
    RedFlagPath,
    AttackerUpdateUIOffset,
    DefenderUpdateUIOffset,
    FlagScale,
    FlagOffset,
    MyStratagem,
    MyStratagemUIDelay,
    ArrowArraySetting,
    CityWallSoldierArrayPath,
    TempSoldierSize,
    SoldierSpeed,
    ArrowArrayMoveAlgorithm,
    EnemyStratagemUIOffset,
    SoliderDieCollapsing,
    BattleOverFeature,
    BattleStartPath,
    BattleStartEffectDelay,
    MySkillImageOffset,
    EnemySkillImageOffset,
    FallThroughingPath,
    StartScenePath,
    ArmamentFactor,
    MyOrdnanceArcher,
    EnemyOrdnanceArcher,
    BattleAudioId,
    OpenEffectAudioId,
    StartBattleEffectAudioId,
    DrawTipEffectAudioId,
    ArrowOffset,
    ChargeSuccessAudioId,
    CounterSuccessAudioId
  };
  // Set explicitly to kEmpty, whereas a list without an initial value starts absent. Removing it
  // would change what readers of a new row find.
  platform::Array<std::string> Params = TolvekCore::kEmpty;

  // Callers must test the result before they use Params, as a number in the enumeration doesn't
  // guarantee a row.
  static const BattleCommonConfig* Get(EBattleCommonType type);  // null when there is no such row
};

struct BattleRoleStatusFloatingUIConfig : TolvekCore::Config {
  platform::Text Status, Path, Path1, MyFloatingEffectPath, EnemyFloatingEffectPath;
  // Each side has its own offset, and both start absent.
  platform::Array<float> MyOffest, EnemyOffset;
};

struct BattleTextConfig : TolvekCore::Config {
  platform::Text desc, type, subType, text;
  // Both are plain numbers; there is no function here that turns isShow into a bool, so callers
  // compare it themselves.
  std::int64_t root = 0, isShow = 0;
};

struct BattleTroopsConfig : TolvekCore::Config {
  // Without other values a troop has 3 rows of 4, so 12 soldiers. Lists that give a place or turn
  // for each soldier have to fit this product.
  std::int32_t bing_row = 3, bing_col = 4;
  platform::Array<platform::Array<float>> troopbattlepoints;
  float troopdeploytimelimit = 0;
  platform::Array<platform::Array<float>> troopsphalanx, RunTroops;
  platform::Array<std::int32_t> FirstTroopsDieArray, SecondTroopsDieArray;
  // One of the few flags that start as true: a row has to say false to leave the older way.
  bool UseOldLogic = true;
  platform::Array<std::int32_t> FlagIndex, SmokeIndex, KnifeLight;
  // Starts as kEmpty, as StageOfAnimName does, while the lists of places above start absent.
  platform::Array<std::int64_t> StageOfRoleView = TolvekCore::kEmpty;
  platform::Array<std::int32_t> troopsTurn;
  // A single text, although its two neighbours named after stages are lists.
  platform::Text StageOfSpriteName;
  platform::Array<std::string> StageOfAnimName = TolvekCore::kEmpty;
};

struct BattleViewConfig : TolvekCore::Config {
  platform::Text SceneName, ScenePath;
};

struct BuffFloatingUIConfig : TolvekCore::Config {
  // Number 0 until it is read, even if no member has that number.
  BattleSystemConfig::ERoleProperty Property{};
  platform::Text UpPath, DownPath, UpFloatingEffectPath, DownFloatingEffectPath;
};

struct CameraZoomConfig : TolvekCore::Config {
  platform::Array<float> CameraInitInfo, CameraStartAnimInfo;
  // Each inner list describes one movement, so its length may differ from that of the others.
  platform::Array<platform::Array<float>> AutoMoveParams;
};

struct MountViewConfig : TolvekCore::Config {
  // A new row already names a model, so a mount without a path of its own gets this one.
  platform::Text modelPath = "Role/ma/ma_hong_Prefab";
};

struct InputTextConfig : TolvekCore::Config {};

// The functions below work on fields that have to be set in memory first; on a row that has only
// its id they see the defaults.
struct ItemConfig : TolvekCore::Config {  // only the id is stored
  std::int64_t roleId = 0, roleStarId = 0;
  platform::Text name, icon;
  std::int32_t quality = 0, bagType = 0, IsShowJueBan = 0, showType = 0, childType = 0;
  // The inner items are texts, so numbers among them must be converted by whoever reads them.
  platform::Array<platform::Array<std::string>> propValue;
  std::int32_t canPileNum = 0;
  platform::Array<std::int64_t> compositeIds;
  platform::Array<platform::Array<std::string>> useResult;
  std::int32_t sort = 0;
  std::int64_t buffId = 0;
  platform::Array<std::int32_t> dropTypes;
  platform::Array<std::int64_t> dropLevels;
  std::int32_t onceUse = 0, usualUseCount = 0;
  platform::Array<std::int64_t> resolveItem, useRequirement;
  std::int32_t canDeal = 0, HasAlpha = 0;
  bool IsCanRemoval = false;
  std::int32_t GetAwardWeight = 0, freeTime = 0, prepareTime = 0, isBreakFree = 0, isAddTime = 0;
  platform::Text gainDesc;

  // 0 and 1 both mean no pile; from 2 on the answer is true.
  bool canDuiDie() const { return canPileNum > 1; }
  // Builds a new string at each call and leaves `icon` alone: "sword" gives "sword_NoBack".
  std::string alphaIcon() const { return std::string(icon) + "_NoBack"; }
  // Differs only in case from the number `canDeal` it tests. Used in a condition, the field would
  // accept 2 as well, while the function accepts only 1.
  bool CanDeal() const { return canDeal == 1; }
  bool IsBreakFree() const { return isBreakFree == 1; }
  bool IsAddTime() const { return isAddTime == 1; }
};

// Battle effects have one quality only: neither call changes anything.
struct BattleEffectQuality {
  // The argument is ignored and nothing is remembered, so the order of this and the next call
  // doesn't matter.
  static void SetQuality(int /*curQuality*/) {}
  // The path comes back unchanged, so it can be used for loading just like the one passed in.
  static std::string GetEffectQualityPath(std::string path) { return path; }
};
