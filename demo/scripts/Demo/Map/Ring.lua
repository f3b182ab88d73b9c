-- The ring of buttons round a tapped town or village.
local Ring = {}

local Chat, Screens, Texts = require "Demo.Chat", require "Demo.Screens", require "Demo.Texts"
local Eye, Marches = require "Demo.Map.Eye", require "Demo.Map.Marches"
local Roads, Towns = require "Demo.Map.Roads", require "Demo.Map.Towns"

local radius = 100
local nodes -- nil while it is closed

function Ring.Close()
  if not nodes then return end
  CS.AsseterEx.Destroy(nodes.gameObject)
  nodes = nil
  Marches.Plan(nil)
end

local function say(text, place, ...)
  Chat.Say(Texts.Get(text):format(("%s {localization:%d-%d}"):format(Towns.NameOf(place), place.u, place.v), ...))
end

local function closingFirst(order)
  return function()
    Ring.Close()
    order()
  end
end

function Ring.Open(place)
  Ring.Close()
  local way, isCapital = Roads.To(place), place == Towns.ours[1]
  nodes = Screens.Open("Map/Life/ring", "SceneLayer", {
    Scout = closingFirst(function() say("%s 驻军 %d", place, Towns.LevelOf(place) * (place.isTown and 1200 or 50)) end),
    Send = closingFirst(function() Marches.Send(way, function() say("部队已抵达 %s", place) end) end),
    Block = closingFirst(function() Towns.SetClosed(place, true) end),
    Unblock = closingFirst(function() Towns.SetClosed(place, false) end),
    Close = Ring.Close,
  })
  nodes.gameObject:SetSiblingIndex(1) -- above the land, below the town's panels

  local buttons = nodes.trans_Buttons
  buttons:Child("@_qirbtn_Send"):SetActive(way ~= nil)
  buttons:Child("@_qirbtn_Block"):SetActive(not isCapital and not place.closed)
  buttons:Child("@_qirbtn_Unblock"):SetActive(place.closed == true)
  buttons:GetComponent("FuncMenuCircleLayout").CircleRadius = radius
  local follower = buttons:GetComponent("UIFollowWorld")
  follower.WorkCamera = Eye.camera
  follower:StartFollow(place.x, place.y + 0.5, 0)
  Eye.BringWithin(place.x, place.y + 0.5, 540, 270, 120, 370) -- clear of the town's panels
  Marches.Plan(way)
end

return Ring
