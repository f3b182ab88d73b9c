#include "battle/config/effects.h"

#include "base/methods.h"

namespace BattleSystem {

DESCRIBE(BattleEffectConfig, Config) {
  INTERFACES(TolvekCore::IConfigRef);
  COLUMNS((describe, "note for designers"),
          (Duration, "seconds it lasts, at least 1 but for delays; 0: until it is removed"),
          (Interval, "seconds between its triggers"), (StartEffect, "view effect at its start"),
          (ContinueEffect, "view effect while it lasts"), (EndEffect, "view effect at its end"),
          (IsCover, "whether it replaces the same effect on the unit"),
          (EffectViewType, "where its view effects hang"), (EffectStatus, "statuses it gives the unit"),
          (EffectTypes, "marks by which other effects find it"));
  LOCALS(Uselevel);
  PROPERTY(ConfigRef, ConfigRef);
  METHODS(GetEffectType);
}

}  // namespace BattleSystem
