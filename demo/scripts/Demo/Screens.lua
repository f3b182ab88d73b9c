-- Opens screens, and passes their events to the scripts that opened them: the program has one hook for each kind.
-- A screen is known by its node table, where the node "@_qirtext_Name" is `nodes.qirtext_Name`.
local Screens = {}

local AsseterEx, Adaptation, Lists = CS.AsseterEx, CS.CanvasAdaptation, CS.RecyclingListViewHelp
local Time, display = CS.platform.Time, CS.MiniGame.XScreen

local sounds = {[100000] = "Sounds/click", [100001] = "Sounds/victory"} -- by the buttons' SoundId
local providers = {} -- functions that fill rows, by list id

CS.QirButton.SoundPlayEvent = function(id)
  CS.TolvekAmbrel.Audio.AudioManager.Instance:PlaySound(sounds[id], 0, 1)
end

local function layerNamed(name)
  return CS.platform.SceneObject.Find("QirUIArea/UICanvas/UIRoot/" .. name) or error("there is no layer " .. name, 3)
end

local graphics = CS.TolvekAmbrel.Graphics.GraphicsManager.Instance
graphics.UIEffRoot = layerNamed("TopLayer") -- fades cover every screen
graphics.ShadowMgr = graphics:Object():AddComponent("ShadowManager") -- its looks come from the graphics settings

local readingSeconds, readingFrames = 0.4, 5 -- both, as the frame that opens a screen may itself take so long

-- For buttons that appear below a finger, which may be tapping twice: they ignore clicks until they can have been read.
function Screens.AwaitReader(nodes)
  nodes.readAt, nodes.readIn = Time.Real() + readingSeconds, Time.Frame() + readingFrames
end

local function clickOf(button) return button.name:match("[^_]*$") end

-- A click on "@_qirbtn_March" calls `nodes.clicks.March`.
CS.UIGoTable.luaOnBtnClick = function(nodes, object, isOn)
  if nodes.readAt and (Time.Real() < nodes.readAt or Time.Frame() < nodes.readIn) then return end
  local name = clickOf(object)
  local heard = nodes.clicks and nodes.clicks[name]
  if not heard then error((nodes.opener or "") .. object.name .. ": its screen has no clicks." .. name, 0) end
  heard(isOn)
end

Lists.onRefreshEvent = function(id, index) return providers[id](index) end
Lists.onDestroyEvent = function(id) providers[id] = nil end

-- Returns the line that has called this file, as "Demo/Town.lua:36: ", or nil if the program has called it, as for
-- rows of a dragged list.
local function findOpener()
  local level, at = 2, debug.getinfo(1, "S")
  local here = at.source
  while at and (at.source == here or at.what == "C") do
    at, level = debug.getinfo(level, "Sl"), level + 1
  end
  return at and at.short_src .. ":" .. at.currentline .. ": "
end

function Screens.NodesOf(object)
  local nodes = (object:GetComponent("UIGoTable") or error(object.name .. " has no UIGoTable", 2)):CreateLuaGoTable()
  nodes.opener = nodes.opener or findOpener() -- for error messages
  return nodes
end

local hasBecomeLong = false

-- The UI's root avoids what covers the top and the bottom. A notch at a side is left to the screens.
local function avoidNotch(screen)
  if not (Adaptation.hasNotch or hasBecomeLong) then return end
  local spare = math.max(720 * display.width / display.height - 1280, 0) -- screens are made for 1280 by 720
  local rect = screen:GetRect()
  if rect.anchorMin.x == rect.anchorMax.x then return end -- its width doesn't follow the display's
  rect.sizeDelta = CS.platform.Vec2(-math.min(spare, 2 * Adaptation.DEFAULT_OFFSET), rect.sizeDelta.y)
  screen:SetRect(rect)
end

-- Warns of clicks that can't come, as the template lists no such button. Escape presses Close and Cancel without one.
local function checkButtons(nodes, clicks)
  local listed, lists = {Close = true, Cancel = true}, nodes.gameObject:GetComponent("UIGoTable")
  for _, list in ipairs {lists.uiBtnList, lists.uiToggleList} do
    for _, button in pairs(list) do
      if button then listed[clickOf(button:Object())] = true end -- a template may list a null
    end
  end
  for name in pairs(clicks) do
    if not listed[name] then
      warn((nodes.opener or "") .. nodes.gameObject.name .. ": its uiBtnList has no button for clicks." .. name)
    end
  end
end

local closable = {} -- screens that Escape closes, the uppermost last

local function uppermost()
  while #closable > 0 and CS.AmbrelEngineObjectExtention.IsNull(closable[#closable].gameObject) do table.remove(closable) end
  return closable[#closable]
end

-- Presses Close or Cancel of the uppermost screen that has one. Returns false if there is none.
function Screens.CloseTop()
  local top = uppermost()
  if top then top.clicks[top.clicks.Cancel and "Cancel" or "Close"]() end
  return top ~= nil
end

-- Returns the screen's node table. Layers from back to front: SceneLayer, NormalLayer, InfoLayer, TopLayer. `layer`
-- may also be an object, with which the screen then comes and goes.
function Screens.Open(path, layer, clicks)
  local isLayer = type(layer) == "string"
  local screen = AsseterEx.LoadAssetAndInst(path, isLayer and layerNamed(layer) or layer)
  if isLayer then avoidNotch(screen) end
  local nodes = Screens.NodesOf(screen)
  nodes.clicks = clicks
  checkButtons(nodes, clicks or {})
  if clicks and (clicks.Cancel or clicks.Close) then
    uppermost() -- forgets screens that are gone
    table.insert(closable, nodes)
  end
  return nodes
end

local width, height = display.width, display.height
Screens.onResized = nil -- set by the open battle, to fit its view

-- Fits the open screens to the display when a phone has been unfolded or a window resized. Each has a UIGoTable; what
-- else lies in the layers, such as the map's ground, keeps its size.
function Screens.FollowDisplay()
  if display.width == width and display.height == height then return end
  width, height = display.width, display.height
  hasBecomeLong = hasBecomeLong or width > 2.05 * height -- a sign of a notch; the program looks at each start
  for _, name in ipairs {"SceneLayer", "NormalLayer", "InfoLayer", "TopLayer"} do
    local layer = layerNamed(name)
    for i = 0, layer:ChildCount() - 1 do
      if layer:Child(i):GetComponent("UIGoTable") then avoidNotch(layer:Child(i)) end
    end
  end
  if Screens.onResized then Screens.onResized() end
end

-- Shows a template over the shaded game. `dismissed` is called after a click on the cross or the shade. Returns the
-- template's copy, and the function that closes the window.
function Screens.OpenWindow(path, dismissed)
  local window = Screens.Open("UI/window", "NormalLayer", {Close = dismissed, Shade = dismissed})
  Screens.AwaitReader(window) -- the shade lies over the button that a finger may be tapping twice
  local content = AsseterEx.LoadAssetAndInst(path, window.trans_Frame)
  window.trans_Frame:SetRect(content:GetRect())
  window.trans_Frame:Child("@_qirbtn_Close"):SetParent(content) -- moves and fades with the content
  return content, function() AsseterEx.Destroy(window.gameObject) end
end

-- Asks the player to agree. The texts are already translated; `agreed` and `declined` may be nil.
function Screens.Ask(what, why, yes, agreed, declined)
  local alert
  local function closeAnd(step)
    return function()
      AsseterEx.Destroy(alert.gameObject)
      if step then step() end
    end
  end
  alert = Screens.Open("UI/alert", "TopLayer", {Retry = closeAnd(agreed), Cancel = closeAnd(declined)})
  alert.qirtext_What.text, alert.qirtext_Why.text, alert.qirtext_Yes.text = what, why, yes
  Screens.AwaitReader(alert)
end

-- `fill` gets the node table of each row that comes into view, and the row's number from 1.
function Screens.FillList(list, template, count, fill)
  providers[list:Id()] = function(index)
    local row = Lists.NewListViewItem(list, template) or error("the list has no template " .. template)
    fill(Screens.NodesOf(row), index + 1)
    return row
  end
  Lists.InitListView(list, count, 0)
end

return Screens
