-- Time limits for requests, the sign that shows during a wait, and the dialog that offers a retry. Also timers by
-- real time.
local Waits = {patience = 10} -- seconds

local Screens, Texts = require "Demo.Screens", require "Demo.Texts"
local Clock, Time = CS.TolvekCore.TimeKit, CS.platform.Time

local signAfter = 0.6
local running, sign = {}, nil

-- Calls `overdue` with a reason, unless the function that this returns is called in time. That function returns true
-- if it was.
function Waits.Begin(overdue)
  local wait = {overdue = overdue, seconds = 0, seen = Clock.CurrentTimeMillis()}
  running[wait] = true
  return function()
    local inTime = running[wait]
    running[wait] = nil
    return inTime
  end
end

local function showSign(shown)
  if shown == (sign ~= nil) then return end
  if sign then CS.AsseterEx.Destroy(sign.gameObject) end
  sign = shown and Screens.Open("UI/waiting", "TopLayer") or nil
end

local alarms = {}

-- `Main.AddTime` counts the game's seconds, which a battle speeds up. This counts real ones, by which armies march.
function Waits.After(seconds, act)
  alarms[#alarms + 1] = {due = Time.Real() + seconds, act = act}
end

local function ring()
  local now = Time.Real()
  for i = #alarms, 1, -1 do -- backwards, since `act` may add some
    if alarms[i].due <= now then table.remove(alarms, i).act() end
  end
end

-- A wait counts the lesser of clock and frame time: while the game hangs, it can't receive an answer.
function Waits.Update(unscaledDelta)
  ring()
  if not (sign or next(running)) then return end
  local now, longest, late = Clock.CurrentTimeMillis(), 0, {}
  for wait in pairs(running) do
    wait.seconds, wait.seen = wait.seconds + math.min(unscaledDelta, math.max(now - wait.seen, 0) / 1000), now
    longest = math.max(longest, wait.seconds)
    if wait.seconds > Waits.patience then late[#late + 1] = wait end
  end
  showSign(longest > signAfter)
  for _, wait in ipairs(late) do
    if running[wait] then
      running[wait] = nil
      wait.overdue("服务器没有响应。")
    end
  end
end

-- Returns a function to be called with the reason of a failure. The dialog has `what` as title; `cancel` may be nil.
-- If the player himself has cancelled, there is no dialog.
function Waits.OfferRetry(what, retry, cancel)
  return function(why, cancelled)
    if not cancelled then return Screens.Ask(Texts.Get(what), Texts.Get(why or ""), Texts.Get("重试"), retry, cancel) end
    if cancel then cancel() end
  end
end

-- `./run --remote` downloads a group of bundles before it calls `arrived`; shipped bundles are there at once.
-- `failed` gets a function that tries again; without `failed` the dialog above is shown.
function Waits.ForGroup(group, arrived, failed)
  local Packages = CS.YbCustomSetting
  local function retry() Waits.ForGroup(group, arrived, failed) end
  Packages.GroupDownload(group, function()
    if Packages.IsGroupLoaded(group) then return arrived() end
    if failed then failed(retry) else Waits.OfferRetry("无法获取资源", retry)("服务器没有响应。") end
  end)
end

return Waits
