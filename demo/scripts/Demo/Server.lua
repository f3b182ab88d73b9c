-- Logs in to the game server and tells what it answers.
local Server = {}

require "Demo.Developer"

local Erl, Net = CS.TolvekCore.ErlHelper, CS.GameNetBase

-- Answers are data: they may call nothing.
local function Read(text)
  return load(text, "answer", "t", {})()
end

local waiting = {} -- callbacks, by the serial number of their request
local early = {} -- what was asked before the connection stood; nil from then on

-- `texts` are the request's values by key. `answered` gets the answer; a refusal is printed.
function Server.Ask(cmd, texts, answered)
  if early then return table.insert(early, {cmd, texts, answered}) end
  local message, serial = Erl.ErlKVMessageEntity(), Erl.GetSerialNumber()
  Erl.SetKVOfCmd(message, cmd)
  for key, text in pairs(texts) do Erl.AddKVOfString(message, key, text) end
  waiting[serial] = answered
  Erl.LuaSendSocket(message, serial)
end

local function LogIn()
  local asked = early or {}
  early = nil
  Server.Ask("login", {name = "Ann"}, function(answer)
    local id, name, goods = table.unpack(answer)
    PlayerModel.Instance.uid = tostring(id)
    print(("%s (%d) has %d %s and %d %s."):format(name, id, goods[1][2], goods[1][1], goods[2][2], goods[2][1]))
  end)
  for _, request in ipairs(asked) do Server.Ask(table.unpack(request)) end
end

function Server.Open()
  Erl._sendSocketFunAction = function(serial, cmd, text, state)
    local answered = waiting[serial]
    waiting[serial] = nil
    if state ~= 0 then return print(cmd .. " failed") end
    if answered then answered(Read(text)) end
  end
  CS.DataAccess.getInstance().luaNotifyHandler = function(cmd, text)
    print(cmd .. ": " .. Read(text))
  end
  CS.ConnectManager.manager().factory:newConnect(Net.Ip, Net.Port, LogIn)
end

return Server
