-- The shop: the SDK's products and their purchase. The server then sends the player's new stock.
local Shop = {}

local Account, Json, Menu = require "Demo.Account", require "Demo.Json", require "Demo.Menu"
local Texts, Waits = require "Demo.Texts", require "Demo.Waits"
local Time = CS.platform.Time

local window, close -- `window` holds its nodes, `close` closes it; nil while it is closed
local nextAt = 0 -- when the next order may begin: after the answer to the last, or when the shop opens again
local latest -- the latest order; nil once an answer has come

local function dismiss()
  if window then close() end
  window = nil
end

local function note(text)
  if window then window.qirtext_Note.text = text end
end

local function buy(product)
  if Time.Real() < nextAt then return end
  local this = {desc = product.desc}
  nextAt, latest = math.huge, this
  local order = ("demo-%s-%s"):format(Account.id, CS.GuidTool.GUID_STR()) -- unique on all phones
  local payment = {Id = product.id, BuyNum = 1, CoinNum = 0, CpOrderId = order, CpExtra = "", VandRoleInfoData = Account.Role()}
  note(Texts.Get("正在支付……"))
  -- An answer is about the latest order, but the SDK gives it to the oldest, which the channel may have forgotten.
  Account.Ask("P_QNBuy", {json = Json.Encode(payment)}, function()
    nextAt = Time.Real() + 1 -- a double click must buy once
    note(Texts.Get("已购买：") .. (latest or this).desc)
    latest = nil
  end, function(...)
    if not latest then return end -- the SDK has kept it back until a later order was answered
    -- Of several orders without an answer any may have failed: then the player chooses again.
    local retry = latest == this and function() buy(product) end or Shop.Open
    nextAt, latest = 0, nil
    note("")
    Waits.OfferRetry("购买未完成", retry)(...)
  end)
end

local function showProducts()
  Account.Ask("P_QNGetGoodsList", {vandLangCode = Texts.Get("zh-CN")}, function(answer)
    local rows = {}
    for i, product in ipairs(Json.Decode(answer).product_list) do
      local what, price = product.name .. " · " .. product.desc, ("¥%.2f"):format(product.price / 100)
      rows[i] = {what, price, function() buy(product) end}
    end
    local line = Texts.Get(Account.server.server_name) .. "\n" .. Texts.Get("这是演示，不会真的扣款。")
    if window then Menu.Show(window, "商店", line, rows) end
  end, Waits.OfferRetry("无法获取商品", showProducts, dismiss))
end

function Shop.Open()
  dismiss() -- the return key clicks the town's button again
  window, close = Menu.OpenWindow(dismiss)
  nextAt = 0
  if not Account.server then return Menu.Show(window, "商店", Texts.Get("游客不能购买。"), {}) end
  note(Texts.Get("正在等待服务器……"))
  showProducts()
end

return Shop
