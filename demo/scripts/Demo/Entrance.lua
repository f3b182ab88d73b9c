-- The first screen, and its steps: the SDK's login, the list of servers, the chosen game server.
local Entrance = {}

local Account, Json, Menu = require "Demo.Account", require "Demo.Json", require "Demo.Menu"
local Screens, Server = require "Demo.Screens", require "Demo.Server"
local Texts, Waits = require "Demo.Texts", require "Demo.Waits"
local BuiltIn = CS.TolvekAmbrel.GUI.QirUI.Core.QirUIAssetLoader -- a bundle cannot name the launcher's pictures
local Net = CS.GameNetBase -- `isLogin` survives a soft restart, like the SDK's login

local page, admit
local showLogin, showServers

local function show(title, note, rows)
  Menu.Show(page, title, note, rows)
end

local function close()
  CS.AsseterEx.Destroy(page.gameObject)
  page = nil
end

local function enter(server)
  show("正在进入", Texts.Get(server.server_name), {})
  local failed = Waits.OfferRetry("无法进入服务器", function() enter(server) end, showServers)
  Account.Ask("P_QNLoginServer", {serverSid = server.server_id}, function(answer)
    local login = Json.Decode(answer)
    if not (login and login.game_login_url) then return failed("服务器没有响应。") end
    Server.Open(login.game_login_url, function()
      Account.server, Account.id = server, login.vand_uid
      Account.Ask("P_QNUpRoleData", Account.Role(), function() end, print) -- a failed report must not hold up the town
      admit(close)
    end, failed)
  end, failed)
end

local function rowOf(server)
  local name = ("S%s  %s"):format(server.server_id, Texts.Get(server.server_name))
  if server.is_maintenance == 1 then
    return {name, Texts.Get("维护中"), function() page.qirtext_Note.text = Texts.Get("该服务器正在维护，请另选一个。") end}
  end
  return {name, Texts.Get(server.is_new == 1 and "新服" or server.is_hot == 1 and "火爆" or "流畅"), function() enter(server) end}
end

-- With `returning` the player enters his last server at once.
function showServers(returning)
  show("登录成功", Texts.Get("正在等待服务器……"), {})
  Account.Ask("P_QNGetServerList", {getRoleInfo = true}, function(answer)
    local list, rows = Json.Decode(answer), {}
    local recent = returning and list.recent_login_server_list or {}
    for i, server in ipairs(list.server_list) do
      if server.server_id == recent[#recent] then return enter(server) end
      rows[i] = rowOf(server)
    end
    show("选择服务器", Texts.Get("你的王国将在哪里兴起？"), rows)
  end, Waits.OfferRetry("无法获取服务器列表", function() showServers(returning) end, showLogin))
end

local function beginAnew()
  CS.AppStartUp.Instance:ResetApp(false)
  Waits.After(1, beginAnew) -- a restart that is just ending ignores the next
end

-- What nobody has asked for: the channel may log the player out or change his account by itself, and purchases then go
-- to the new one. Some channels only repeat a login.
local function hearNews(_, text, state)
  local isOther = state == "Login_Suc" and Json.Decode(text).vand_uid ~= Account.id
  if not Net.isLogin or not (isOther or state == "Logout_Suc") then return end
  Net.isLogin = isOther
  beginAnew()
end
CS.SdkRunTime.luaNotifyHandle = hearNews

local function logIn()
  Account.Ask("P_QNLoginEx", {}, function(answer)
    if Net.isLogin then return hearNews(nil, answer, "Login_Suc") end -- a second tap may get news as its answer
    Net.isLogin, Account.id = true, Json.Decode(answer).vand_uid
    showServers()
  end, Waits.OfferRetry("登录失败", logIn))
end

function showLogin()
  Net.isLogin = false
  show("登录", "", {{Texts.Get("登录账号"), "", logIn}, {Texts.Get("退出游戏"), "", function() CS.platform.Application.Quit() end}})
  Account.Ask("P_QNGetMaintainNotice", {languageCode = Texts.Get("zh-CN")}, function(answer)
    local notice = Json.Decode(answer).notice_list[1]
    if Net.isLogin or not notice then return end
    page.qirtext_Note.text = ("<color=#ffdc8c>%s</color>\n%s"):format(notice.title, notice.content)
  end, print) -- the page also works without news
end

-- `admitted` is called when the game server has accepted the player. It gets a function that closes the screen.
function Entrance.Open(admitted)
  page, admit = Screens.Open("UI/entrance", "InfoLayer", {Language = Texts.SwitchLanguage}), admitted
  for node, picture in pairs {Backdrop = "Launcher/backdrop", ["Banner/Crest"] = "Launcher/crest"} do
    page.gameObject:Child(node):GetComponent("RawImage"):SetTexture(BuiltIn.LoadUIAsset(picture))
  end
  if Net.isLogin then showServers(true) else showLogin() end
end

return Entrance
