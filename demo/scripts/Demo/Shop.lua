-- The shop, and the way to it through the SDK: login, then a server, then products. They are three pages of one window.
local Shop = {}

local Json, Screens, Texts = require "Demo.Json", require "Demo.Screens", require "Demo.Texts"
local Command = CS.SDKProtocol

local window -- its nodes, while it is open
local server -- that the player has entered
local orders = 0

local function say(text)
  if window then window.qirtext_Note.text = text end
end

-- `done` gets the answer's text. A failure is shown, and an answer for a window that has closed is dropped.
local function ask(command, fields, done)
  local asking = window
  CS.SdkRunTime.Request(command, Json.Encode(fields), function(_, text, state)
    if window ~= asking then return end
    if state:find("_Suc$") then done(text) else say(text) end
  end)
end

-- Each row is {name, note, click}.
local function show(title, note, rows)
  window.qirtext_Title.text = Texts.Get(title)
  say(note)
  local list = window.trans_Rows
  for i = 0, list:ChildCount() - 1 do CS.AsseterEx.Destroy(list:Child(i)) end
  for _, row in ipairs(rows) do
    local nodes = Screens.NodesOf(CS.AsseterEx.LoadAssetAndInst("UI/shop_row", list))
    nodes.qirtext_Name.text, nodes.qirtext_Note.text, nodes.clicks = row[1], row[2], {Offer = row[3]}
  end
end

local function role()
  return {ReportType = 2, RoleId = "1", RoleName = "赵长风", RoleLevel = "36", ServerId = server.server_id,
          ServerName = server.server_name, VipLevel = "0", Power = "7812", MoneyNum = 128400, CreateRoleTime = "0", Extra = ""}
end

local function buy(product)
  orders = orders + 1
  local payment = {Id = product.id, BuyNum = 1, CoinNum = 0, CpOrderId = "demo-" .. orders, CpExtra = "", VandRoleInfoData = role()}
  ask(Command.P_QNBuy, {json = Json.Encode(payment)}, function() say(Texts.Get("已购买：") .. product.desc) end)
end

local showLogin

local function logOut()
  ask(Command.P_QNLoginout, {}, function()
    server = nil
    showLogin()
  end)
end

local function showProducts()
  ask(Command.P_QNGetGoodsList, {vandLangCode = Texts.Get("zh-CN")}, function(answer)
    local rows = {}
    for i, product in ipairs(Json.Decode(answer).product_list) do
      rows[i] = {product.name, ("¥%.2f"):format(product.price / 100), function() buy(product) end}
    end
    rows[#rows + 1] = {Texts.Get("退出登录"), "", logOut}
    show("商店", Texts.Get(server.server_name), rows)
  end)
end

local function enter(chosen)
  ask(Command.P_QNLoginServer, {serverSid = chosen.server_id}, function()
    server = chosen
    ask(Command.P_QNUpRoleData, role(), showProducts)
  end)
end

local function showServers()
  ask(Command.P_QNGetServerList, {getRoleInfo = true}, function(answer)
    local rows = {}
    for i, one in ipairs(Json.Decode(answer).server_list) do
      local state = one.is_maintenance == 1 and "维护中" or one.is_new == 1 and "新服" or one.is_hot == 1 and "火爆" or "流畅"
      rows[i] = {("S%s  %s"):format(one.server_id, Texts.Get(one.server_name)), Texts.Get(state), function() enter(one) end}
    end
    show("选择服务器", Texts.Get("每个服务器都有自己的商店。"), rows)
  end)
end

function showLogin()
  show("登录", "", {{Texts.Get("登录账号"), "", function() ask(Command.P_QNLoginEx, {}, showServers) end}})
  ask(Command.P_QNGetMaintainNotice, {languageCode = Texts.Get("zh-CN")}, function(answer)
    local notice = Json.Decode(answer).notice_list[1]
    say(("<color=#ffdc8c>%s</color>\n%s"):format(notice.title, notice.content))
  end)
end

function Shop.Open()
  local content, close
  content, close = Screens.OpenWindow("UI/shop", function()
    window = nil
    close()
  end)
  window = Screens.NodesOf(content)
  if server then showProducts() else showLogin() end
end

return Shop
