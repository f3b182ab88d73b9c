-- Shows the player's account, and lets him log out.
local Profile = {}

local Account, Menu = require "Demo.Account", require "Demo.Menu"
local Texts, Waits = require "Demo.Texts", require "Demo.Waits"

local function logOut()
  Account.Ask("P_QNLoginout", {}, function()
    CS.GameNetBase.isLogin = false
    CS.AppStartUp.Instance:ResetApp(false)
  end, Waits.OfferRetry("无法退出登录", logOut))
end

function Profile.Open()
  local window, close
  window, close = Menu.OpenWindow(function() close() end)
  if not Account.server then return Menu.Show(window, "账号", Texts.Get("游客没有账号。"), {}) end
  Menu.Show(window, "账号", Texts.Get(Account.server.server_name), {{Texts.Get("退出登录"), "", logOut}})
end

return Profile
