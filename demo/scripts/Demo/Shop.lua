-- The shop: the SDK's products, their purchase, and the way back to the entrance.
local Shop = {}

local Account, Json, Menu = require "Demo.Account", require "Demo.Json", require "Demo.Menu"
local Screens, Texts, Waits = require "Demo.Screens", require "Demo.Texts", require "Demo.Waits"

local window, close -- its nodes while it is open, and what takes it away
local orders, deliver = 0, nil

local function dismiss()
  if window then close() end
  window = nil
end

local function buy(product)
  orders = orders + 1
  local payment = {Id = product.id, BuyNum = 1, CoinNum = 0, CpOrderId = "demo-" .. orders, CpExtra = "", VandRoleInfoData = Account.Role()}
  Account.Ask("P_QNBuy", {json = Json.Encode(payment)}, function()
    deliver(tonumber((product.desc:gsub("%D", "")))) -- our game server keeps no stock
    if window then window.qirtext_Note.text = Texts.Get("已购买：") .. product.desc end
  end, Waits.OfferRetry("购买未完成", function() buy(product) end))
end

local function logOut()
  Account.Ask("P_QNLoginout", {}, function()
    CS.GameNetBase.isLogin = false
    CS.AppStartUp.Instance:ResetApp(false)
  end, Waits.OfferRetry("无法退出登录", logOut))
end

local function showProducts()
  Account.Ask("P_QNGetGoodsList", {vandLangCode = Texts.Get("zh-CN")}, function(answer)
    local rows = {}
    for i, product in ipairs(Json.Decode(answer).product_list) do
      rows[i] = {product.name, ("¥%.2f"):format(product.price / 100), function() buy(product) end}
    end
    rows[#rows + 1] = {Texts.Get("退出登录"), "", logOut}
    if window then Menu.Show(window, "商店", Texts.Get(Account.server.server_name), rows) end
  end, Waits.OfferRetry("无法获取商品", showProducts, dismiss))
end

-- `bought` gets the gold of each purchase.
function Shop.Open(bought)
  local content
  deliver = bought
  content, close = Screens.OpenWindow("UI/shop", dismiss)
  window = Screens.NodesOf(content)
  if not Account.server then return Menu.Show(window, "商店", Texts.Get("游客不能购买。"), {}) end
  window.qirtext_Note.text = Texts.Get("正在等待服务器……")
  showProducts()
end

return Shop
