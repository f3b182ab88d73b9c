-- What the debug window expects of a game's scripts: the player's id, and a debug view of their own.
local Screens = require "Demo.Screens"

PlayerModel = {Instance = {}} -- `uid` comes with the login
ConfigManager = {UIConfig = {UIDebugView = {Name = "UI/debug"}}}
UIManager = {}

function UIManager:GetInstance() return self end

function UIManager:OpenWindow(path)
  local view, close
  view, close = Screens.OpenWindow(path, function() close() end)
  view:Child("Text"):GetComponent("QirText").text = ("Debug view\n\nPlayer %s\nVersion %s\nScripts %d KB"):format(
    PlayerModel.Instance.uid, CS.GameUtility.GetAppVersion(), collectgarbage("count") // 1)
end
