-- The player's account, and what the scripts ask of the SDK.
local Account = {server = nil, id = nil} -- his entry of the server list, and his account's id; a guest has neither

local Json = require "Demo.Json"

-- Commands that the SDK has not answered: its forms may cover our screens. Of two logins it may answer only one, and
-- the form of a payment or a log-out may close without an answer.
local asked = {}
function Account.IsBusy() return next(asked) ~= nil end
function Account.SeeNoForm() asked = {} end -- the player has used what a form would cover

-- Network errors are written for engineers. A player can only try again.
local function reasonIn(text)
  for _, technical in ipairs {"^Network error", "^Request timeout", "^HTTP %d", "^数据解析错误"} do
    if text:find(technical) then return "服务器没有响应。" end
  end
  return text
end

-- The SDK's texts, in both languages, when the player has cancelled.
local cancelled = {["登录取消"] = true, ["支付已取消"] = true, ["Payment cancelled"] = true, ["已取消退出"] = true,
                   ["Staying in the game"] = true}

-- Sends the SDK a command. Both functions get the answer's text; `failed` also gets true when the player himself has
-- cancelled. The SDK has its own time limits and spinner.
function Account.Ask(command, fields, done, failed)
  asked[command] = true
  CS.SdkRunTime.Request(CS.SDKProtocol[command], Json.Encode(fields), function(_, text, state)
    asked[command] = nil
    if state:find("_Suc$") then
      done(text)
    elseif cancelled[text] then
      failed(text, true)
    else
      failed(reasonIn(text))
    end
  end)
end

function Account.Role()
  local server = Account.server
  return {ReportType = 2, RoleId = "1", RoleName = "赵长风", RoleLevel = "36", ServerId = server.server_id,
          ServerName = server.server_name, VipLevel = "0", Power = "7812", MoneyNum = 128400, CreateRoleTime = "0", Extra = ""}
end

-- Unattended runs are launched as a guest, who goes straight to the town.
function Account.IsGuest()
  return CS.AppStartDebug.GetAppParam("guest") == "1"
end

return Account
