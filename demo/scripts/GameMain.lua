-- The scripts' entry point, at each start and after each soft restart.
GameMain = {}

local Map, Waits = require "Demo.Map.Map", require "Demo.Waits"
local Account, Screens, Texts = require "Demo.Account", require "Demo.Screens", require "Demo.Texts"
require "Demo.Details"

local function startPools()
  CS.PoolManager.Instance:Create("Static") -- for red dots
  local resources = CS.TolvekAmbrel.Resource.ResourcesManager.Instance -- for effects
  resources:Init()
  CS.TolvekAmbrel.App.QNApplication.Instance:AddManager(resources)
end

-- For `./run --watch` and `--replay`.
CS.WatchCommand.IsLoading = false -- a soft restart may have ended a battle that still loaded
CS.WatchCommand.Show = function(record, isReplay)
  Waits.ForGroup("Battle", function()
    if isReplay then return require("Demo.Battle.Replay").Open(record) end
    require("Demo.Battle.Live").Open(record, true)
  end)
end

-- The escape key, or the phone's back button. In a battle it does nothing.
local function goBack()
  if Account.IsBusy() or Screens.CloseTop() or require("Demo.Town").isAway then return end
  Screens.Ask(Texts.Get("退出游戏"), Texts.Get("要退出游戏吗？"), Texts.Get("退出"), CS.platform.Application.Quit)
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
  CS.Launcher.Instance.OnEscHandle = goBack
  local ready = CS.GameUtility.SetLuaLoginSceneLoadindCompleted -- closes the loading screen
  if Account.IsGuest() then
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
  -- Our own dialog belongs to that group, so the launcher's dialog offers the retry.
  Waits.ForGroup("Town", open, function(retry) CS.GlobalDialog.OfferRetry("Res_Load_Error", retry) end)
end

-- The program calls these in every frame.
local frameTime = 0
function Update(delta, unscaledDelta)
  frameTime = delta
  Screens.FollowDisplay()
  Waits.Update(unscaledDelta)
end
function LateUpdate() Map.Update(frameTime) end -- after the camera has moved
function FixedUpdate(step) end

function LogError(message)
  print("error: " .. message)
end
