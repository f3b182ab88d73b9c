-- Where the scripts begin, at each start and after each soft restart.
GameMain = {}

local function startPools()
  CS.PoolManager.Instance:Create("Static") -- red dots
  local resources = CS.TolvekAmbrel.Resource.ResourcesManager.Instance -- effects
  resources:Init()
  CS.TolvekAmbrel.App.QNApplication.Instance:AddManager(resources)
end

function GameMain.Start()
  print("The gates of the demo kingdom are open.")
  startPools()
  require("Demo.Meadow").Open()
  require("Demo.Town").Open()
  require("Demo.Server").Open()
  CS.Main.Instance:AddTime(function() print("Version " .. CS.GameUtility.GetAppVersion()) end, 0)
  CS.GameUtility.SetLuaLoginSceneLoadindCompleted() -- the loading screen may go
end

-- The program calls these in every frame; the demo's motion needs no script.
function Update(delta, unscaledDelta) end
function LateUpdate() end
function FixedUpdate(step) end

function LogError(message)
  print("error: " .. message)
end
