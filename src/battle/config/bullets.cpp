#include "battle/config/bullets.h"

#include "base/methods.h"

namespace BattleSystem {

DESCRIBE(BulletConfig, Config) {
  INTERFACES(TolvekCore::IConfigRef);
  COLUMNS((describe, "note for designers"), (HitArray, "skills at each unit it hits"),
          (TriggerArray, "skills at each interval"), (EndArray, "skills at its end"),
          (StartEffect, "view effect at its start"), (ContinueEffect, "view effect as it flies"),
          (EndEffect, "view effect at its end"),
          (HitObjectMask, "what it can hit as a SubBullet; otherwise its skill decides"),
          (RelationType, "whom it can hit, likewise"), (TargetPosLimit, "lines it can hit"),
          (Speed, "distance per second"), (TimeOut, "seconds it lives; a PointBullet still arrives"),
          (MaxHitCount, "most hits; 0: none"), (TriggerInterval, "seconds of an interval; 0: none"),
          (CollisionRadius, "how near it must come to hit; 0: it never does"));
  PROPERTY(ConfigRef, ConfigRef);
  METHODS(GetEffectType);
}

DESCRIBE(ChainBulletConfig, BulletConfig) {
  COLUMNS((JumpDistance, "farthest jump"), (JumpInterval, "unused"), (IsBack, "whether it returns at last"),
          (IsFollow, "whether the caster rides on it"), (Offset, "where it starts: aside, unused, ahead"),
          (OffsetEnd, "shift of where it arrives: along x, unused, back along y"),
          (ParabolicEnable, "whether it flies in an arc"), (Angle, "steepness of the arc, in degrees"),
          (IsFlyByTimeout, "whether each jump has its time in place of the speed"),
          (ChianTimeOuts, "when each jump arrives, in seconds from the start"));
}
DESCRIBE(FrozenOrbBulletConfig, BulletConfig) { COLUMNS((SubBullet, "what it releases")); }
DESCRIBE(PointBulletConfig, BulletConfig) {
  COLUMNS((Offset, "unused: it starts at its unit"),
          (OffsetEnd, "shift of where it arrives: along x, unused, back along y"),
          (ParabolicEnable, "whether it flies in an arc"),
          (Angle, "steepness in degrees; as radians its cosine multiplies the speed, and must be above 0"),
          (PosType, "where it aims"));
}
DESCRIBE(PunctureBulletConfig, BulletConfig) { COLUMNS((TimeOut, "unused")); }
DESCRIBE(ShadowBulletConfig, BulletConfig) { COLUMNS((FlyRadius, "how far from the middle it starts")); }
DESCRIBE(TrackBulletConfig, BulletConfig) {
  COLUMNS((IsTrack, "whether it follows a target that moves"),
          (ParabolicEnable, "whether it flies in an arc"), (Angle, "steepness of the arc, in degrees"),
          (Offset, "where it starts: aside, unused, ahead"),
          (IsFlyByTimeout, "whether it arrives at its time-out in place of flying at its speed"),
          (CenterHight, "above 0: it starts near the target"),
          (CenterDistance, "how far short of the target it starts then"));
}

}  // namespace BattleSystem
