/*
 * Describes the game's row classes to the runtime type system, registers the ones that come from
 * sheets, and looks up battle settings by number. The descriptions repeat the field names of the
 * header and add a text for each column, so a field that is renamed or added there has to be
 * changed here too. Initialize hands the types to the configuration manager, with one name serving
 * for the sheet, the file and the group. BattleCommonConfig::Get instead goes through the static
 * table access and depends on rows that were added elsewhere.
 */
#include "config/game_rows.h"

#include "base/methods.h"

using platform::TypeOf;
using TolvekCore::Config;

void GameConfigRegister::Initialize(TolvekCore::ConfigManagerImpl& impl, std::string_view country) {
  // Only this map is emptied; sheets registered with `impl` by an earlier call are left to it.
  Groups.clear();
  // Being described is not enough for a table to be read from a sheet: its type must be in this
  // list too. Pointers are used because an initializer list can't hold references.
  for (const platform::Type* row : {&TypeOf<AudioConfig>(), &TypeOf<RoleViewConfig>(), &TypeOf<PosConfig>(),
                                    &TypeOf<BattlePreloadConfig>(), &TypeOf<BattleEffectViewConfig>(),
                                    &TypeOf<BattleStatusEffectConfig>(), &TypeOf<DummySoldierViewConfig>()}) {
    const std::string name(row->Name());
    // The class name becomes part of the path, so renaming a class also changes where its data is
    // looked for. With country "xx", the name "AudioConfig" leads to "ByteConfigxx/AudioConfig".
    impl.RegisterSheet(name, *row, name, false, "ByteConfig" + std::string(country) + "/" + name);
    // The key depends on the name alone, so it is the same for each country.
    Groups[name] = platform::Hash31(name);
  }
}

const BattleCommonConfig* BattleCommonConfig::Get(EBattleCommonType type) {
  // The enumerator's number is the row id: DieTime is 5 and so asks for row 5.
  return TolvekCore::ConfigManager2::GetTableRow<BattleCommonConfig>(std::int64_t(type), true);
}

DESCRIBE(AudioConfig, Config) {
  // An entry is the field, its meaning and, where the text is the path of an asset, the mark
  // Asset.
  COLUMNS((path, "sound asset", Asset), (FadeOutBgMusic, "fades the background music out while it plays"),
          (BGMVolume, "volume of the background music meanwhile"));
}
DESCRIBE(RoleViewConfig, Config) {
  // The entries follow the order in which the struct declares its fields. Keeping both in step
  // makes a forgotten column easy to spot, and line export goes through columns and fields by
  // index.
  COLUMNS(
      (name, "name for designers"), (modelType, "kind of model"), (chiefType, "kind of hero"), (sex, "sex"),
      (chiefDieAudioType, "kind of sound at a hero's death"), (chiefMarchType, "how the hero marches"),
      (chiefAtkAudioID, "sound of a hero's attack"), (modelPath, "model", Asset),
      (enemyModelPath, "model on the enemy's side", Asset), (model2DDir, "directions of the flat model"),
      (scale, "size of the model"), (rotation, "turn of the model"), (beHitAnim, "animation when hit"),
      (deathAnim, "animation at death"), (idleAnim, "animation at rest"),
      (atkIdleAnim, "animation between attacks"), (idleSpeed, "speed of the animation at rest"),
      (runSpeed, "speed of the running animation"), (defaultAnim, "first animation"),
      (visible, "1: the model is shown"), (xiaoBingAttack, "attack of the soldiers"),
      (soldierRadius, "room that a soldier takes"), (IdlePos, "places of the soldiers"),
      (MiniIdlePos, "places of the soldiers in a small troop"),
      (SLGArmyIdlePos, "places of the soldiers on the world map"), (SLGArmyModel, "model on the world map"),
      (PreloadEffects, "view effects loaded before the battle"), (HpUIType, "kind of health bar"),
      (ModelHeight, "height of the model"), (NumberFloatingOffset, "where damage numbers appear"),
      (HpUIOffset, "where the health bar is"), (BuffFlotingOffset, "where texts about effects appear"));
  // Exposes the computed Visible(), which differs only in case from the stored column `visible`.
  // The column holds a number, the property a yes or no.
  PROPERTY(Visible, Visible);
}
DESCRIBE(PosConfig, Config) { COLUMNS((pos, "place")); }
DESCRIBE(BattlePreloadConfig, Config) {
  // UsePool and PreloadCount are separate columns: a row may ask for copies beforehand without
  // asking that they be kept.
  COLUMNS((Name, "name for designers"), (AssetPath, "what is loaded before the battle", Asset),
          (UsePool, "whether copies are kept for further use"), (PreloadCount, "copies made beforehand"));
}
// Just the names are listed; the numbers come from the enumerators in the header, where
// ParentAndLocalPos is 0 and PosLimitY is 3. A new member has to be added in both places.
DESCRIBE_ENUM(EEffectType, ParentAndLocalPos, Pos, Fly, PosLimitY)
DESCRIBE_ENUM(EEffectFlyType, Line, Parabola)
DESCRIBE_ENUM(PreloadEffectType, CommonType, EffectType_1, EffectType_2, EffectType_3, EffectType_4,
              EffectType_5)
DESCRIBE(BattleEffectViewConfig, Config) {
  // The columns on flight, FlyType, both heights and Speed, exist in every row, whichever
  // placement SpecialEffectType names. The last entry is the field PreloadEffectType, which shares
  // its name with the enumeration described above.
  COLUMNS((EffectPath, "view effect", Asset), (SpecialEffectType, "how it is placed"),
          (ParentPath, "part of the model it hangs on"), (IsHighlyInfluenced, "whether heights count for it"),
          (LocalPosOffset, "offset from there"), (FlyType, "path of a flying effect"),
          (SourceFlyHeight, "height where it starts"), (DestFlyHeight, "height where it lands"),
          (EffectAudio, "sound"), (EffectDuration, "seconds shown"), (Speed, "flying speed"),
          (PreloadEffectType, "when it is loaded beforehand"));
}
DESCRIBE(BattleStatusEffectConfig, Config) {
  // The two flags belong to different things: FIsTroop goes with the floating image and EIsTroop
  // with the view effect, so an image can be shown on the troop while the effect is not.
  COLUMNS((StatusEnum, "status of a unit"), (Desc, "description"),
          (FloatingImageName, "image that floats up"), (FIsTroop, "the image shows on the troop"),
          (EffectID, "view effect"), (EIsTroop, "the effect shows on the troop"));
}
DESCRIBE(DummySoldierViewConfig, Config) {
  // Times are in seconds. AttackCDRandom is a list because it gives a range, not a single pause.
  COLUMNS((StartEffectID, "view effect at the shot"), (StartEffectOffset, "offset of that effect"),
          (DelayTime, "seconds before the shot"), (BulletEffect, "view effect of the bullet"),
          (BulletSpeed, "speed of the bullet"), (BulletInitPosOffset, "where the bullet starts"),
          (AttackIdleAnim, "animation between attacks"), (AttackCDRandom, "range of seconds between attacks"),
          (GetCloseDistance, "distance at which the soldier stops"));
}

// The enumeration is nested in its class, hence the qualified name. The order equals that of the
// header, where the numbers are set, from 1 for CameraDragAngleAlgorithm to 39 for
// CounterSuccessAudioId.
DESCRIBE_ENUM(BattleCommonConfig::EBattleCommonType, CameraDragAngleAlgorithm, CameraDragHeightAlgorithm,
              MyHeroLightRing, EnemyHeroLightRing, DieTime, Disappear, BattleSmokePath, BlueFlagPath,
              RedFlagPath, AttackerUpdateUIOffset, DefenderUpdateUIOffset, FlagScale, FlagOffset, MyStratagem,
              MyStratagemUIDelay, ArrowArraySetting, CityWallSoldierArrayPath, TempSoldierSize, SoldierSpeed,
              ArrowArrayMoveAlgorithm, EnemyStratagemUIOffset, SoliderDieCollapsing, BattleOverFeature,
              BattleStartPath, BattleStartEffectDelay, MySkillImageOffset, EnemySkillImageOffset,
              FallThroughingPath, StartScenePath, ArmamentFactor, MyOrdnanceArcher, EnemyOrdnanceArcher,
              BattleAudioId, OpenEffectAudioId, StartBattleEffectAudioId, DrawTipEffectAudioId, ArrowOffset,
              ChargeSuccessAudioId, CounterSuccessAudioId)
DESCRIBE(BattleCommonConfig, Config) {
  // One list of texts serves settings as different as a path, a delay and an offset. What the
  // items mean depends on the row id, so whoever reads a setting must convert them accordingly.
  COLUMNS((Params, "what the setting needs"));
  METHODS(Get);
}
DESCRIBE(BattleRoleStatusFloatingUIConfig, Config) {
  // Status is a text in this table, whereas BattleStatusEffectConfig uses an enumeration for the
  // status, so the two can't be compared directly.
  COLUMNS((Status, "status of a unit"), (Path, "image", Asset), (Path1, "second image", Asset),
          (MyFloatingEffectPath, "view effect on the own side", Asset),
          (EnemyFloatingEffectPath, "view effect on the enemy's side", Asset),
          (MyOffest, "offset on the own side"), (EnemyOffset, "offset on the enemy's side"));
}
DESCRIBE(BattleTextConfig, Config) {
  // `type` and `subType` are texts, not numbers or enumerations. `isShow` is a 64-bit number
  // although its meaning is a yes or no.
  COLUMNS((desc, "description"), (type, "kind of text"), (subType, "kind within it"), (text, "the text"),
          (root, "order of the paragraph"), (isShow, "whether it is shown"));
}
DESCRIBE(BattleTroopsConfig, Config) {
  // Places are lists of lists of numbers, an inner list for each place. The lists of soldiers,
  // such as FlagIndex, are flat lists of whole numbers.
  COLUMNS((bing_row, "rows of soldiers"), (bing_col, "soldiers in a row"),
          (troopbattlepoints, "places in the battle"), (troopdeploytimelimit, "seconds to line up"),
          (troopsphalanx, "places in the formation"), (RunTroops, "places while running"),
          (FirstTroopsDieArray, "soldiers that fall first"),
          (SecondTroopsDieArray, "soldiers that fall next"), (UseOldLogic, "lines up in the older way"),
          (FlagIndex, "soldiers with a flag"), (SmokeIndex, "soldiers that raise dust"),
          (KnifeLight, "soldiers whose blades flash"), (StageOfRoleView, "model by stage"),
          (troopsTurn, "turn of the soldiers"), (StageOfSpriteName, "picture"),
          (StageOfAnimName, "animation by stage"));
}
DESCRIBE(BattleViewConfig, Config) { COLUMNS((SceneName, "scene"), (ScenePath, "its asset", Asset)); }
DESCRIBE(BuffFloatingUIConfig, Config) {
  // Rising and falling each have an image and a view effect, so a row covers both directions of
  // one property.
  COLUMNS((Property, "property of a unit"), (UpPath, "image when it rises", Asset),
          (DownPath, "image when it falls", Asset),
          (UpFloatingEffectPath, "view effect when it rises", Asset),
          (DownFloatingEffectPath, "view effect when it falls", Asset));
}
DESCRIBE(CameraZoomConfig, Config) {
  // The first two columns are flat lists of numbers, while AutoMoveParams is a list of lists, one
  // for each movement.
  COLUMNS((CameraInitInfo, "camera at the start"), (CameraStartAnimInfo, "its opening movement"),
          (AutoMoveParams, "its movements in the battle"));
}
DESCRIBE(MountViewConfig, Config) { COLUMNS((modelPath, "model of the mount", Asset)); }
// Has no columns of its own; a row carries only what it inherits from Config.
DESCRIBE(InputTextConfig, Config) {}
DESCRIBE(ItemConfig, Config) {
  // These fields are declared with LOCALS, not COLUMNS: they are members of the row in memory but
  // not stored with the table. A field that should be stored would have to move to COLUMNS.
  LOCALS(roleId, roleStarId, name, icon, quality, bagType, IsShowJueBan, showType, childType, propValue,
         canPileNum, compositeIds, useResult, sort, buffId, dropTypes, dropLevels, onceUse, usualUseCount,
         resolveItem, useRequirement, canDeal, HasAlpha, IsCanRemoval, GetAwardWeight, freeTime, prepareTime,
         isBreakFree, isAddTime, gainDesc);
  // The properties are computed from the local fields above at each call, so they reflect the
  // defaults until somebody sets those fields.
  PROPERTY(canDuiDie, canDuiDie);
  PROPERTY(alphaIcon, alphaIcon);
  PROPERTY(CanDeal, CanDeal);
  PROPERTY(IsBreakFree, IsBreakFree);
  PROPERTY(IsAddTime, IsAddTime);
}
// No base is named, as this is not a row of a table; only its two static functions are described.
DESCRIBE(BattleEffectQuality) { METHODS(SetQuality, GetEffectQualityPath); }
