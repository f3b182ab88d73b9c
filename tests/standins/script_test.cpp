// What a game's scripts do with the link, from login to a lost connection and back.
#include <gtest/gtest.h>

#include "base/clock.h"
#include "net/connect_manager.h"
#include "net/game_net_base.h"
#include "platform/script/scripts.h"
#include "standins/game_server.h"

namespace {

constexpr const char* kScript = R"(
local Erl, Net, manager = CS.TolvekCore.ErlHelper, CS.GameNetBase, CS.ConnectManager.manager()
local requests = CS.DataAccess.getInstance()
story = {}

local function Read(text)  -- a reply is data: it may call nothing
  return text ~= "" and load(text, "reply", "t", {})() or nil
end
local function Tell(...) story[#story + 1] = table.concat({...}, " ") end

local waiting = {}
Erl._sendSocketFunAction = function(serial, cmd, text, state) waiting[serial](Read(text), state) end
local function Send(cmd, value, handler)
  local message, tuple = Erl.ErlKVMessageEntity(), Erl.ErlArrayEntity()
  Erl.SetKVOfCmd(message, cmd)
  Erl.AddArrayOfString(tuple, value)
  Erl.AddKVOfErlArray(message, "msg", tuple)
  local serial = Erl.GetSerialNumber()
  waiting[serial] = handler
  Erl.LuaSendSocket(message, serial)
end

requests.luaNotifyHandler = function(cmd, text) Tell("push", cmd, Read(text)) end
requests.connectErrorHandler = function()
  Tell("lost")
  manager:CloseAllConnects()
  manager.factory:newConnect(Net.Ip, Net.Port, function()
    requests:reconnect(manager.factory:checkInstance(Net.Ip, Net.Port))
  end)
end

function Open(port)
  manager.factory:newConnect("127.0.0.1", port, function()
    Send("login", "Ann", function(player, state)
      Tell("login", state, player[1], player[2][1])
      Send("march", "north", function(army) Tell("march", army); over = true end)
    end)
  end)
end
)";

TEST(LinkOfScripts, LoginLossAndReturn) {
  ConnectFactory::isSocketParseThread = false;
  ConnectManager::manager().init();
  GameServer server;
  server.SetAnswers(R"({"login": {"msg": [1001, ["gold"]], "push": {"cmd": "news", "msg": "war"}},
                        "march": {"msg": 7, "fault": "cut"}})");
  platform::OpenScripts();
  platform::RunScript(kScript);
  platform::RunScript("Open(" + std::to_string(server.Port()) + ")");
  const auto over = [] {
    platform::RunScript("Over = function() return over end");
    return platform::FindScript<bool()>("Over")();
  };
  for (const double end = platform::SteadySeconds() + 5; !over() && platform::SteadySeconds() < end;) {
    server.Update();
    ConnectManager::manager().Update(float(platform::SteadySeconds()));
    ConnectManager::manager().factory->ping();
  }
  platform::RunScript("Story = function() return table.concat(story, ', ') end");
  EXPECT_EQ(platform::FindScript<std::string()>("Story")(),
            "login 0 1001 gold, push news war, lost, march 7");
  DataAccess::getInstance().DestroySelf();
  ConnectManager::manager().DestroySelf();
  platform::CloseScripts();
}

}  // namespace
