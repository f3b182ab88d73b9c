#include "battle/config/life_effects.h"

namespace BattleSystem {

DESCRIBE(SummonEffectConfig, BattleEffectConfig) {
  COLUMNS((EndEffects, "effects on its master, at the end"), (EndSkills, "skills that it casts at the end"));
}
DESCRIBE(ResurrectEffectConfig, BattleEffectConfig) {}
DESCRIBE(AudioEffectConfig, BattleEffectConfig) {
  COLUMNS((AudioId, "sound"), (AudioDelayTime, "seconds before it"));
}
DESCRIBE(CameraShakeEffectConfig, BattleEffectConfig) {
  COLUMNS((AmplitudeX, "how far sideways"), (AmplitudeY, "how far up and down"),
          (ShakeInterval, "time between shakes"));
}
DESCRIBE(EdgeColorConfig, BattleEffectConfig) {
  LOCALS(HexColor, Lighting, BacklightPower, BacklightRange, Emission);
}

}  // namespace BattleSystem
