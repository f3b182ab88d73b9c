-- The game server. Every request ends with an answer or a failure; the next request reopens a lost connection.
local Server = {}

require "Demo.Developer"

local Waits = require "Demo.Waits"
local Erl, Net, Utility = CS.TolvekCore.ErlHelper, CS.GameNetBase, CS.GameUtility

-- Answers are data and may call nothing. Returns nil for a damaged one.
local function read(text)
  local ok, value = pcall(load(text, "answer", "t", {}))
  return ok and value or nil
end

local host, port, token -- the game server, and the player's token for it; a guest has none
local stock, showStock = {}, nil -- the player's goods by name, and the function that shows them
local waiting = {} -- requests, by their serial number
local early -- requests made while the connection opens; else nil

-- Open requests are lost with the connection.
local function giveUp(why)
  local lost = early or {}
  for _, request in pairs(waiting) do lost[#lost + 1] = request end
  waiting, early = {}, nil
  Utility.CloseSocket()
  CS.DataAccess.getInstance():clear()
  for _, request in ipairs(lost) do
    request.settle()
    if request.failed then request.failed(why) end
  end
end

local function send(request)
  local message, serial = Erl.ErlKVMessageEntity(), Erl.GetSerialNumber()
  Erl.SetKVOfCmd(message, request.cmd)
  for key, text in pairs(request.texts) do Erl.AddKVOfString(message, key, text) end
  waiting[serial] = request
  Erl.LuaSendSocket(message, serial)
end

local function hear(serial, _, text, state)
  local request, answer = waiting[serial], state == 0 and read(text)
  if not request then return end
  waiting[serial] = nil
  request.settle()
  if answer then request.answered(answer) else request.refused("服务器拒绝了请求。") end
end

local function keepStock(goods)
  for _, good in ipairs(goods) do stock[good[1]] = good[2] end
  if showStock then showStock(stock) end
end

local function hearNews(cmd, text)
  local news = read(text)
  if cmd == "stock" then return keepStock(news) end
  print(("%s: %s"):format(cmd, news))
end

local function welcome(answer)
  local id, name, goods = table.unpack(answer)
  PlayerModel.Instance.uid = tostring(id)
  print(("%s (%d) has %d %s and %d %s."):format(name, id, goods[1][2], goods[1][1], goods[2][2], goods[2][1]))
  keepStock(goods)
  local asked = early
  early = nil
  for _, request in ipairs(asked) do
    if request.cmd then send(request) else request.answered(request.settle()) end
  end
end

local function connect()
  early = {}
  Utility.CloseSocket()
  Utility.NewSocketConnect(host, port, function()
    send {cmd = "login", texts = {name = "Ann", token = token}, answered = welcome, refused = giveUp, settle = function() end}
  end)
end

-- `texts` holds the request's values by key. `answered` gets the answer, `failed` the reason for a failure.
function Server.Ask(cmd, texts, answered, failed)
  if not early and (not cmd or Net.GetNetState() ~= 0) then connect() end
  local request = {cmd = cmd, texts = texts, answered = answered, failed = failed, refused = failed, settle = Waits.Begin(giveUp)}
  if early then table.insert(early, request) else send(request) end
end

-- Logs in at `url`, "tcp://HOST:PORT/...?TOKEN"; without a host, at the server that the program was started with.
function Server.Open(url, entered, failed)
  host, port = (url or ""):match("^tcp://([^/]+):(%d+)")
  host, port, token = host or Net.Ip, tonumber(port) or Net.Port, url and url:match("%?(.*)")
  Erl._sendSocketFunAction = hear
  CS.DataAccess.getInstance().luaNotifyHandler = hearNews
  Server.Ask(nil, nil, entered, failed) -- only waits for the login
end

-- `show` gets the player's stock whenever the server sends it, and at once if it is known.
function Server.FollowStock(show)
  showStock = show
  if next(stock) then show(stock) end
end

return Server
