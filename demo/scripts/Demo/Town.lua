-- The player's screen over the land: stock, armies, a hero, chat and orders.
local Town = {}

local Armies, Chat, Film = require "Demo.Armies", require "Demo.Chat", require "Demo.Film"
local Screens, Shop, Texts = require "Demo.Screens", require "Demo.Shop", require "Demo.Texts"
local Heroes, Map, Marches = require "Demo.Heroes", require "Demo.Map.Map", require "Demo.Map.Marches"
local Profile, Server, Waits = require "Demo.Profile", require "Demo.Server", require "Demo.Waits"

local nodes

local function showStock(stock)
  nodes.qirtext_Gold.text = tostring(stock.gold):reverse():gsub("%d%d%d", "%0,"):reverse():match("%d.*")
end

-- An army sets out on the map, and its battle is shown.
local function march()
  if not Armies.March() then return end
  Waits.ForGroup("Battle", function()
    require("Demo.Battle.Live").Open(CS.WatchCommand.Packaged("shown.json"))
  end)
end

local clicks = {
  Chat = Chat.Toggle,
  Draft = Armies.Draft,
  Film = Film.Play,
  Guard = Marches.ShowPatrol,
  Heroes = Heroes.Open,
  Language = Texts.SwitchLanguage,
  March = march,
  Profile = Profile.Open,
  Shop = Shop.Open,
}

local function playMusic()
  CS.TolvekAmbrel.Audio.AudioManager.Instance:CrossFadeMusic("Music/town", 0.6, 1)
end

function Town.Open()
  nodes = Screens.Open("UI/town", "SceneLayer", clicks)
  Server.FollowStock(showStock)
  Armies.Start(nodes.listview_Armies, nodes.qirbtn_Draft)
  Chat.Start(nodes.extendText_News, nodes.input_Say)
  Heroes.Start()
  Film.Start()
  playMusic()
  require("Demo.Greeting").Show()
end

-- Hides the town and its land during a battle.
function Town.Show(shown)
  Town.isAway = not shown
  Chat.Close()
  nodes.gameObject:SetActive(shown)
  Map.Show(shown)
  if shown then playMusic() end
end

return Town
