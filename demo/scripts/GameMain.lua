-- Where the scripts begin, at each start and after each soft restart.
GameMain = {}

local Map, Waits = require "Demo.Map.Map", require "Demo.Waits"
require "Demo.Details"

local function startPools()
  CS.PoolManager.Instance:Create("Static") -- red dots
  local resources = CS.TolvekAmbrel.Resource.ResourcesManager.Instance -- effects
  resources:Init()
  CS.TolvekAmbrel.App.QNApplication.Instance:AddManager(resources)
end

-- `./run --watch` and `--replay`
CS.WatchCommand.Show = function(record, isReplay)
  Waits.ForGroup("Battle", function()
    if isReplay then return require("Demo.Battle.Replay").Open(record) end
    require("Demo.Battle.Live").Open(record, true)
  end)
end

local function openTown(whenWhole)
  Map.Open(whenWhole)
  require("Demo.Town").Open()
end

local function connectGuest()
  require("Demo.Server").Open(nil, function() end, Waits.OfferRetry("无法进入服务器", connectGuest))
end

local function open()
  print("The gates of the demo kingdom are open.")
  startPools()
  local ready = CS.GameUtility.SetLuaLoginSceneLoadindCompleted -- then the loading screen may go
  if require("Demo.Account").IsGuest() then
    openTown(ready)
    connectGuest()
  else
    require("Demo.Entrance").Open(openTown)
    ready()
  end
  CS.Main.Instance:AddTime(function() print("Version " .. CS.GameUtility.GetAppVersion()) end, 0)
  CS.YbCustomSetting.BackDownload("Later")
end

function GameMain.Start()
  -- Our own dialog is part of that group, so the launcher's offers the retry.
  Waits.ForGroup("Town", open, function(retry) CS.GlobalDialog.OfferRetry("Res_Load_Error", retry) end)
end

-- The program calls these in every frame.
local frameTime = 0
function Update(delta, unscaledDelta)
  frameTime = delta
  Waits.Update(unscaledDelta)
end
function LateUpdate() Map.Update(frameTime) end -- after the camera has moved
function FixedUpdate(step) end

function LogError(message)
  print("error: " .. message)
end
