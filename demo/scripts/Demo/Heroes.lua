-- The roster of heroes: a window with clips for opening and closing. The player's general salutes when he is tapped.
local Heroes = {}

local Dots, Screens, Texts = require "Demo.Dots", require "Demo.Screens", require "Demo.Texts"

local names = {"韩铁衣", "沈秋水", "陆千帆", "顾青山", "白望舒", "秦无咎", "叶知寒", "孟广陵", "楚云归", "萧定远"}
local faces = {"22", "24", "23", "37", "25", "31", "34", "33", "35", "32"} -- names in the atlas of portraits
local unseen = 3 -- the first so many are new

function Heroes.Open()
  local tweens, new = CS.UIRootTweenerManager.Instance, unseen
  local roster, close
  roster, close = Screens.OpenWindow("UI/roster", function() tweens:PlayDisableTweener(roster, close) end)
  local list, hasFaces = roster:Child("List"):GetComponent("MyScrollList"), CS.YbCustomSetting.IsGroupLoaded("Battle")
  list.ItemPref = CS.Engine.Ambrel.Asseter.LoadAsset("UI/roster_row", roster)
  list:StartUpdataDragInfo(#names, function(row, index)
    local note = index < new and "<color=#8fe08f>" .. Texts.Get("新加入") .. "</color>" or "Lv." .. 38 - index
    row:Child("Body/Name"):GetComponent("QirText").text = ("%s  <size=16>%s</size>"):format(Texts.Get(names[index + 1]), note)
    if hasFaces then row:Child("Body/Portrait"):GetComponent("QirImage"):LoadImage("Battle/Art/portraits", faces[index + 1]) end
  end, "", 0)
  local figure = roster:Child("Hero/Figure"):GetComponent("SkeletonGraphic")
  local function salute() figure:Play(1, "salute", false) end
  roster:Child("Hero"):GetComponent("QirButton"):AddClick(salute)
  salute()
  tweens:PlayEnableTweener(roster, nil)
  unseen = 0
  Dots.Set("Heroes", unseen)
end

function Heroes.Start()
  Dots.Set("Heroes", unseen)
end

return Heroes
