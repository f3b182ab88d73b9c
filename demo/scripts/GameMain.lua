-- Where the scripts begin, at each start and after each soft restart.
GameMain = {}

local Map = require "Demo.Map.Map"
local Packages = CS.YbCustomSetting -- `./run --remote`; with the bundles shipped, a group is there at once
require "Demo.Details"

local function startPools()
  CS.PoolManager.Instance:Create("Static") -- red dots
  local resources = CS.TolvekAmbrel.Resource.ResourcesManager.Instance -- effects
  resources:Init()
  CS.TolvekAmbrel.App.QNApplication.Instance:AddManager(resources)
end

-- `./run --watch` and `--replay`
CS.WatchCommand.Show = function(record, isReplay)
  Packages.GroupDownload("Battle", function()
    if isReplay then return require("Demo.Battle.Replay").Open(record) end
    require("Demo.Battle.Live").Open(record, true)
  end)
end

local function openTown()
  print("The gates of the demo kingdom are open.")
  startPools()
  Map.Open(CS.GameUtility.SetLuaLoginSceneLoadindCompleted) -- then the loading screen may go
  require("Demo.Town").Open()
  require("Demo.Server").Open()
  CS.Main.Instance:AddTime(function() print("Version " .. CS.GameUtility.GetAppVersion()) end, 0)
  Packages.BackDownload("Later")
end

function GameMain.Start()
  Packages.GroupDownload("Town", openTown)
end

-- The program calls these in every frame.
local frameTime = 0
function Update(delta, unscaledDelta) frameTime = delta end
function LateUpdate() Map.Update(frameTime) end -- after the camera has moved
function FixedUpdate(step) end

function LogError(message)
  print("error: " .. message)
end
