/*
 * Describes the columns of bullet and bomb rows, each with a text on its meaning and some with
 * marks such as Followed or Asset. TrackBulletConfig names BulletConfig as its base and lists just
 * the columns it adds. The names in COLUMNS are those of the fields in bullets.h.
 */
#include "battle/altconfig/bullets.h"

namespace BattleSystemConfig {

DESCRIBE(BulletConfig, Config) {
  // TriggerInterval paces TriggerArray alone; hits and the end have lists of their own.
  COLUMNS((HitArray, "skills fired at whom it hits", Followed),
          (TriggerArray, "skills fired on its way, again and again", Followed),
          (EndArray, "skills fired at its end", Followed),
          (StartEffect, "shown when it starts", Asset, Followed),
          (ContinueEffect, "shown while it flies", Asset, Followed),
          (EndEffect, "shown at its end", Asset, Followed), (HitObjectMask, "what it can hit"),
          (RelationType, "whom it can hit"), (TargetPosLimit, "rows of the formation it can hit"),
          (Speed, "speed"), (TimeOut, "most seconds it flies"), (MaxHitCount, "most hits"),
          (TriggerInterval, "seconds between the skills on its way"), (CollisionRadius, "how near is a hit"),
          (DamageAttenuationScale, "share of the damage lost at each hit"), (AttackType, "kind of damage"),
          (DontFly, "whether it doesn't fly"));
}
// TriggerArray holds effects here, but skills in BulletConfig. TriggerTime and EndTime are
// separate, so going off need not be the end.
DESCRIBE(TimeBombConfig, Config) {
  COLUMNS((EndEffect, "shown when it ends", Exported("long")), (PolygonType, "shape of the area it reaches"),
          (CollisionParams, "size of that shape; of a circle: the radius"),
          (RoleRelationType, "whom it hits"), (TriggerTime, "seconds until it goes off"),
          (EndTime, "seconds until it ends"), (TriggerArray, "effects on each target"));
}

}  // namespace BattleSystemConfig

using BattleSystemConfig::BulletConfig;

// Stands in the global namespace, like the struct itself.
DESCRIBE(TrackBulletConfig, BulletConfig) {
  COLUMNS((IsTrack, "whether it follows the unit"), (ParabolicEnable, "whether it flies a parabola"),
          (Angle, "the parabola's angle, from 0 to below 90 degrees"),
          (Offset, "where it starts, from the caster: x, y, z"),
          (EndOffset, "where it ends, from the target: x, y, z"),
          (IsFlyByTimeout, "whether TimeOut decides its speed"));
}
