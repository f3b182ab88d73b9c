/*
 * Lets a Lua listener and C++ code share the NetEvent of the one ConnectManager. The script
 * subscribes and dispatches by the event's name, C++ dispatches by its enum value, and a second
 * script checks what was heard in order. The listener is removed before the scripts close, so the
 * shared manager keeps no Lua function.
 */
#include <gtest/gtest.h>

#include "net/connect_manager.h"
#include "platform/script/scripts.h"

namespace {

TEST(NetEvents, ScriptsListen) {
  platform::OpenScripts();
  platform::RunScript(R"(
    heard = {}
    local events = CS.ConnectManager.manager().NetEvent
    function listener(args) table.insert(heard, #args == 0 and 'none' or args[0]) end
    events:AddEvent('eQNNetEvent.ConnectedDis', listener, false, false)
    events:DispatchEvent('eQNNetEvent.ConnectedDis', {'by script'})
    assert(not pcall(events.AddEvent, events, 'eQNNetEvent.Unknown', listener, false, false))
  )");
  TolvekCore::QNEvent& events = *ConnectManager::manager().NetEvent;
  events.DispatchEvent(eQNNetEvent::ConnectedDis, {104});
  events.DispatchEvent(eQNNetEvent::ConnectedDis);
  // Nobody listens to ConnectStart, so heard must stay at three entries.
  events.DispatchEvent(eQNNetEvent::ConnectStart);
  platform::RunScript(R"(
    assert(table.concat(heard, ' ') == 'by script 104 none')
    CS.ConnectManager.manager().NetEvent:RemoveEvent('eQNNetEvent.ConnectedDis', listener)
  )");
  EXPECT_FALSE(events.ContainedEvent(eQNNetEvent::ConnectedDis));
  platform::CloseScripts();
}

}  // namespace
