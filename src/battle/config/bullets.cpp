#include "battle/config/bullets.h"

#include "base/methods.h"

namespace BattleSystem {

DESCRIBE(BulletConfig, Config) {
  INTERFACES(TolvekCore::IConfigRef);
  COLUMNS((describe, "note for designers"), (HitArray, "skills at each unit it hits"),
          (TriggerArray, "skills at each interval"), (EndArray, "skills at its end"),
          (StartEffect, "view effect at its start"), (ContinueEffect, "view effect as it flies"),
          (EndEffect, "view effect at its end"), (HitObjectMask, "what it can hit"),
          (RelationType, "whom it can hit"), (TargetPosLimit, "lines it can hit"),
          (Speed, "distance per second"), (TimeOut, "seconds it lives"), (MaxHitCount, "most hits; 0: none"),
          (TriggerInterval, "seconds of an interval; 0: none"),
          (CollisionRadius, "how near it must come to hit; 0: it never does"));
  PROPERTY(ConfigRef, ConfigRef);
  METHODS(GetEffectType);
}

DESCRIBE(ChainBulletConfig, BulletConfig) {
  COLUMNS((JumpDistance, "farthest jump"), (JumpInterval, "seconds between jumps"),
          (IsBack, "whether it returns at last"), (IsFollow, "whether the caster rides on it"),
          (Offset, "where it starts: aside, up, ahead"), (OffsetEnd, "where it arrives: aside, up, ahead"),
          (ParabolicEnable, "whether it flies in an arc"), (Angle, "steepness of the arc, in radians"),
          (IsFlyByTimeout, "whether each jump has its time in place of the speed"),
          (ChianTimeOuts, "when each jump arrives, in seconds from the start"));
}
DESCRIBE(FrozenOrbBulletConfig, BulletConfig) { COLUMNS((SubBullet, "what it releases")); }
DESCRIBE(PointBulletConfig, BulletConfig) {
  COLUMNS((Offset, "where it starts: aside, up, ahead"), (OffsetEnd, "where it arrives: aside, up, ahead"),
          (ParabolicEnable, "whether it flies in an arc"), (Angle, "steepness of the arc, in radians"),
          (PosType, "where it aims"));
}
DESCRIBE(PunctureBulletConfig, BulletConfig) { COLUMNS((TimeOut, "unused")); }
DESCRIBE(ShadowBulletConfig, BulletConfig) { COLUMNS((FlyRadius, "how far from the middle it starts")); }
DESCRIBE(TrackBulletConfig, BulletConfig) {
  COLUMNS((IsTrack, "whether it follows a target that moves"),
          (ParabolicEnable, "whether it flies in an arc"), (Angle, "steepness of the arc, in radians"),
          (Offset, "where it starts: aside, up, ahead"),
          (IsFlyByTimeout, "whether it arrives at its time-out in place of flying at its speed"),
          (CenterHight, "above 0: it starts near the target, at this height"),
          (CenterDistance, "how far short of the target it starts then"));
}

}  // namespace BattleSystem
