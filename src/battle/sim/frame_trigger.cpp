/*
 * Counts frames and runs each action when its frame comes; entries added meanwhile go to the back,
 * so the index stays valid.
 */
#include "battle/sim/frame_trigger.h"

namespace BattleSystem {

void DelayFrameEventTrigger::Update() {
  ++m_currentFrame;
  for (std::size_t i = 0; i < m_events.size();) {
    const actionInfo event = m_events[i];  // its action may add others
    if (event.dueFrame == m_currentFrame) {
      event.run(event.action);
      m_events.erase(m_events.begin() + std::ptrdiff_t(i));
    } else {
      ++i;
    }
  }
}

}  // namespace BattleSystem
