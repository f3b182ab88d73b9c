#include "battle/altconfig/tables.h"

namespace BattleSystemConfig {

DESCRIBE(BattleConfig, Config) { COLUMNS((BattlePoints, "its battlefield")); }
DESCRIBE(BattlePointsConfig, Config) {
  COLUMNS((StartPoints, "places of the own army"), (BattlePoints1, "places of the first wave"),
          (BattlePoints2, "places of the second wave"), (BattlePoints3, "places of the third wave"),
          (CameraPoints, "places of the camera"), (MapOriginalPoint, "where the map begins"),
          (MapSize, "cells of the map"), (MapCellSize, "size of a cell"),
          (SceneViewData, "area the screen may move in"),
          (BattleStartDelay, "seconds before the battle starts"),
          (BattleCameraMove, "movement of the camera at the start"),
          (BattleCameraFocusOffset, "offset of what the camera follows"),
          (SelfMagicCompEffectPoint, "where the own formation's view effect is"),
          (EnemyMagicCompEffectPoint, "where the enemy formation's view effect is"),
          (AttackerCameraInfo, "camera zoom of the attacker"),
          (DefenderCameraInfo, "camera zoom of the defender"));
}
DESCRIBE(BattleTerrainConfig, Config) {
  COLUMNS((camp, "sides on which it is shown", Exported("int[]")),
          (des, "text of the report", Exported("string")), (eventMapping, "what it counts as"),
          (icon, "icon", Exported("string")), (atkBattleProperty, "attacker: property that changes"),
          (atkPropertyParam, "attacker: by how much"), (defBattleProperty, "defender: property that changes"),
          (defPropertyParam, "defender: by how much"),
          (isSceneObject, "whether its effects are on the scene, not on the heroes"),
          (atkBattleBehaviorIds, "attacker: actions"), (atkEffects, "attacker: effects"),
          (defBattleBehaviorIds, "defender: actions"), (defEffects, "defender: effects"));
}
DESCRIBE(BattleConstConfig, Config) {
  COLUMNS((bing_row, "rows of soldiers beside a hero"), (bing_col, "soldiers in a row"),
          (K0, "factor of all damage"), (K1, "weight of the soldiers' attack"),
          (K2, "weight of the hero's attack"), (K3, "weight of the soldiers' defence"),
          (K4, "weight of the hero's defence"), (K5, "weight of the level against physical damage"),
          (K6, "factor of skill damage"), (K7, "weight of the number of troops"),
          (K8, "healing: factor of the property"), (K9, "healing: exponent of the property"),
          (K10, "weight of strength in physical skills"), (K11, "weight of intellect in strategic skills"),
          (K12, "weight of the soldiers in skills"), (C1, "free"), (C2, "free"),
          (C1_1, "physical attack from strength"), (C1_2, "physical defence from strength"),
          (C1_3, "strategic attack from intellect"), (C1_4, "strategic defence from intellect"),
          (C2_1, "soldiers' attack from leadership"), (C2_2, "soldiers' defence from leadership"),
          (C3, "weight of the defence"), (C4, "weight of the defence against intellect skills"),
          (C6, "how far the share of the killed varies"), (C7, "weight of the losses in that share"),
          (C8, "how far the damage of normal attacks varies"), (M1, "weight of the troops in normal attacks"),
          (M2, "weight of the troops in skills"), (M3, "weight of the troops in healing"),
          (M4, "most that troops can add"));
}
DESCRIBE(BattleGlobleConfig, Config) {
  COLUMNS((Params, "what the setting needs"), (ParamsArray, "the same in groups"));
}
DESCRIBE(BattleSetFirstTargetConfig, Config) {
  COLUMNS((FirstTargetSettingForCamp0, "of the own side"),
          (FirstTargetSettingForCamp1, "of the enemy's side"));
}
DESCRIBE(BattleImpactPropertyConfig, Config) {
  COLUMNS((name, "the property"), (TroopsAttack, "change of the attack"),
          (TroopsDefense, "change of the defence"), (Hp, "change of the hit points"));
}
DESCRIBE(ArmyRestrainConfig, Config) {
  COLUMNS((Lancer, "against spearmen"), (Rider, "against riders"), (Foot, "against shield bearers"),
          (Archer, "against archers"), (Mangonel, "against catapults"), (Brandreth, "against siege towers"),
          (Drum, "against war drums"), (Rampart, "against walls"), (Juma, "against barricades"),
          (BatteringRam, "against battering rams"), (GlaiveThrower, "against ballistas"),
          (MuNiuLiuMa, "against supply carts"),
          (PveAddFactor, "further factor in battles against the computer"));
}
DESCRIBE(DamageTypeConfig, Config) {
  COLUMNS((name, "name"), (BaseDamageType, "kind that it belongs to"),
          (DamageFormula, "formula; 0: normal attack, 1: strength, 2: intellect, 3: siege engines"),
          (FloatingTip, "how its number floats up"));
}
DESCRIBE(BattleTextConfig, Config) {
  COLUMNS((desc, "note for designers", Exported("string")), (type, "kind of text", Exported("string")),
          (text, "the text", Exported("string")), (root, "its place in the report, from 0", Exported("long")),
          (isShow, "1: it is shown", Exported("long")));
}
DESCRIBE(BattleSoloConfig, Config) { COLUMNS((value, "where the two stand")); }
DESCRIBE(BattleSupportConfig, Config) { COLUMNS((value, "its numbers")); }
DESCRIBE(BattleMagicCompConfig, Config) {
  COLUMNS((name, "name"), (startEffect, "view effect at the start"), (startEffectDuration, "its seconds"),
          (iconName, "icon"), (campCenterIndex, "cells in the centre"), (camp1, "effects in cell 1"),
          (camp2, "effects in cell 2"), (camp3, "effects in cell 3"), (camp4, "effects in cell 4"),
          (camp5, "effects in cell 5"), (camp6, "effects in cell 6"), (camp7, "effects in cell 7"),
          (camp8, "effects in cell 8"), (camp9, "effects in cell 9"), (camp10, "effects in cell 10"),
          (camp11, "effects in cell 11"), (camp12, "effects in cell 12"), (camp1Desc, "what they do, cell 1"),
          (camp2Desc, "what they do, cell 2"), (camp3Desc, "what they do, cell 3"),
          (camp4Desc, "what they do, cell 4"), (camp5Desc, "what they do, cell 5"),
          (camp6Desc, "what they do, cell 6"), (camp7Desc, "what they do, cell 7"),
          (camp8Desc, "what they do, cell 8"), (camp9Desc, "what they do, cell 9"),
          (camp10Desc, "what they do, cell 10"), (camp11Desc, "what they do, cell 11"),
          (camp12Desc, "what they do, cell 12"), (camp1Value, "their numbers, cell 1"),
          (camp2Value, "their numbers, cell 2"), (camp3Value, "their numbers, cell 3"),
          (camp4Value, "their numbers, cell 4"), (camp5Value, "their numbers, cell 5"),
          (camp6Value, "their numbers, cell 6"), (camp7Value, "their numbers, cell 7"),
          (camp8Value, "their numbers, cell 8"), (camp9Value, "their numbers, cell 9"),
          (camp10Value, "their numbers, cell 10"), (camp11Value, "their numbers, cell 11"),
          (camp12Value, "their numbers, cell 12"));
}
DESCRIBE(BattleStrategyConfig, Config) { COLUMNS((StrategyTotalValues, "bonus by the sum of strategy")); }

}  // namespace BattleSystemConfig
