-- Logs in to the game server and tells what it answers.
local Server = {}

local Erl, Net = CS.TolvekCore.ErlHelper, CS.GameNetBase

-- Answers are data: they may call nothing.
local function Read(text)
  return load(text, "answer", "t", {})()
end

local function LogIn()
  local message = Erl.ErlKVMessageEntity()
  Erl.SetKVOfCmd(message, "login")
  Erl.AddKVOfString(message, "name", "Ann")
  Erl.LuaSendSocket(message, Erl.GetSerialNumber())
end

function Server.Open()
  Erl._sendSocketFunAction = function(_, cmd, text, state)
    if state ~= 0 then return print(cmd .. " failed") end
    local id, name, goods = table.unpack(Read(text))
    print(("%s (%d) has %d %s and %d %s."):format(name, id, goods[1][2], goods[1][1], goods[2][2], goods[2][1]))
  end
  CS.DataAccess.getInstance().luaNotifyHandler = function(cmd, text)
    print(cmd .. ": " .. Read(text))
  end
  CS.ConnectManager.manager().factory:newConnect(Net.Ip, Net.Port, LogIn)
end

return Server
