-- No wait is without end, and no failure without a way on: deadlines, the sign that shows while one runs, and the
-- dialog that offers a retry. Also what waits by the clock.
local Waits = {patience = 10} -- seconds

local Screens, Texts = require "Demo.Screens", require "Demo.Texts"
local Clock, Time = CS.TolvekCore.TimeKit, CS.platform.Time

local signAfter = 0.6
local running, sign = {}, nil

-- Calls `overdue` with the reason, unless the function that it gives is called in time. That one says whether it was.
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

-- `Main.AddTime` counts the game's seconds, which a battle speeds up. These are those that armies march by.
function Waits.After(seconds, act)
  alarms[#alarms + 1] = {due = Time.Real() + seconds, act = act}
end

local function ring()
  local now = Time.Real()
  for i = #alarms, 1, -1 do -- new ones come behind
    if alarms[i].due <= now then table.remove(alarms, i).act() end
  end
end

-- Time counts only when both the clock and the frames have seen it: a game that was held up could hear no answer.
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

-- Gives what is to be called with the reason of a failure. `what` heads the dialog; `cancel` may be missing. A player
-- who has `cancelled` by himself is not asked again.
function Waits.OfferRetry(what, retry, cancel)
  return function(why, cancelled)
    if not cancelled then return Screens.Ask(Texts.Get(what), Texts.Get(why or ""), Texts.Get("重试"), retry, cancel) end
    if cancel then cancel() end
  end
end

-- `./run --remote` fetches a group of bundles before `arrived`; with the bundles shipped, a group is there at once.
-- `failed` is given the way to try again; without it the dialog above is shown.
function Waits.ForGroup(group, arrived, failed)
  local Packages = CS.YbCustomSetting
  local function retry() Waits.ForGroup(group, arrived, failed) end
  Packages.GroupDownload(group, function()
    if Packages.IsGroupLoaded(group) then return arrived() end
    if failed then failed(retry) else Waits.OfferRetry("无法获取资源", retry)("服务器没有响应。") end
  end)
end

return Waits
