// Events that the application raises on its bus for screens and scripts. So far it raises only OnUIOpened.
#pragma once

namespace TolvekGame {

enum class GameEvent {
  GameStart,
  GameTreeNodeChange,
  BeginOpenStage,
  BattleStart,
  OnUIOpened,  // arguments: id of the window or page, name of its object, the object
  OnUIClosed,
  OnGraphicDrawObstructionChange,
  OnUILoadingFill
};

}  // namespace TolvekGame
