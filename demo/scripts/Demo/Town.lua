-- The player's screen over the land: stock, armies, a hero, chat and orders.
local Town = {}

local Armies, Chat, Film = require "Demo.Armies", require "Demo.Chat", require "Demo.Film"
local Heroes, Marches = require "Demo.Heroes", require "Demo.Map.Marches"
local Screens, Texts = require "Demo.Screens", require "Demo.Texts"

local clicks = {
  Chat = Chat.Toggle,
  Draft = Armies.Draft,
  Film = Film.Play,
  Guard = Marches.ShowPatrol,
  Heroes = Heroes.Open,
  Language = Texts.SwitchLanguage,
  March = Armies.March,
}

function Town.Open()
  local nodes = Screens.Open("UI/town", "SceneLayer", clicks)
  Armies.Start(nodes.listview_Armies, nodes.qirbtn_Draft)
  Chat.Start(nodes.extendText_News, nodes.input_Say)
  Heroes.Start()
  Film.Start()
  print((CS.Engine.Ambrel.Asseter.LoadAsset("Texts/tip", nil).text:gsub("\n", "")))
end

return Town
