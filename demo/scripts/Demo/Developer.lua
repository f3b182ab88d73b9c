-- What the debug window expects of a game's scripts: the player's id, a debug view, and settings that follow its
-- switches.
local Screens = require "Demo.Screens"

PlayerModel = {Instance = {}} -- `uid` is set at login
ConfigManager = {UIConfig = {UIDebugView = {Name = "UI/debug"}}}
UIManager = {}

function UIManager:GetInstance() return self end

function UIManager:OpenWindow(path)
  local view, close
  view, close = Screens.OpenWindow(path, function() close() end)
  view:Child("Text"):GetComponent("QirText").text = ("Debug view\n\nPlayer %s\nVersion %s\nScripts %d KB"):format(
    PlayerModel.Instance.uid, CS.GameUtility.GetAppVersion(), collectgarbage("count") // 1)
end

AppSetting = {}
local levels = {[0] = "All", "Debug", "Info", "Warning", "Error", "Off"}

-- The window calls this when its switch for the log is flipped.
function AppSetting.InitSetting()
  local launcher = CS.Launcher.Instance
  CS.TolvekAmbrel.App.QNApplication.Instance:SetLogLevel(levels[launcher.LogLevel])
  CS.Engine.Ambrel.Asseter.DebugMode = launcher.isOpenDebugger -- measures how long each asset loads
end
AppSetting.InitSetting()
