#include "ui/framework/manager/game_event.h"

#include "base/type.h"

namespace TolvekGame {

DESCRIBE_ENUM(GameEvent, GameStart, GameTreeNodeChange, BeginOpenStage, BattleStart, OnUIOpened, OnUIClosed,
              OnGraphicDrawObstructionChange, OnUILoadingFill)

}  // namespace TolvekGame
