-- The world's chat: ten thousand lines on a handful of objects, with emoji, faces and links to the map.
local Chat = {}

local Asseter = CS.Engine.Ambrel.Asseter
local Texts = require "Demo.Texts"

local history = 10000
local speakers = {"赵长风", "Aldric", "林小满", "Mira", "铁牛", "Old Tom", "苏婉"}
local sayings = {
  "北城需要援军<sprite=fire> 速到 <url=map:412,87>北城南门外的渡口 (412, 87)</url> 集合！",
  "Good fight, everyone <sprite=laugh><sprite=wink>",
  "谁有多余的木材？<sprite=sad>",
  "Their siege train is at <url=map:96,230>the old stone bridge below Ironhold (96, 230)</url> <sprite=wow>",
  "收到，<color=#8fe08f>轻骑兵</color>已经出发。",
  "又被抢了矿 <sprite=angry> <url=map:7,51>(7, 51)</url>",
}

local list, said

local function lineAt(index)
  if index >= history then return speakers[1], said[index - history + 1] end
  return speakers[index % #speakers + 1], sayings[index % #sayings + 1]
end

local function follow(link)
  print("You look at " .. link .. ".")
end

local function provide(index)
  local item = list:NewItem("Line")
  local speaker, saying = lineAt(index)
  local name = item:Object():Child("Speaker"):GetComponent("EmojiText")
  name.text = CS.EmojiText.DecodeFaceText(("[%d] <ahref=player:%d>%s</a>  <color=#8496ac>#%d</color>")
    :format(#speaker * 5 % 33, index % #speakers, speaker, index + 1))
  name.onHrefClick = follow
  local words = item:Object():Child("Words"):GetComponent("ExtendText")
  words.text = saying
  words.OnHrefClick = follow
  item:SetHeight(math.ceil(words.preferredHeight) + 42)
  return item
end

function Chat.Say(text)
  said[#said + 1] = text
  list:SetItemCount(history + #said, history + #said - 1)
end

function Chat.Open(canvas)
  local template = Asseter.LoadAsset("UI/chat", nil)
  local screen = Asseter.Instantiate(template)
  screen:SetParent(canvas)
  local window = screen:Child("Window")
  list, said = window:Child("List"):GetComponent("RecyclingListView"), {}
  list:Init(history, provide, history - 1)
  Texts.Localize(screen:Child("Switch/Text"))
  screen:Child("Switch"):GetComponent("QirButton"):AddClick(function()
    window:SetActive(not window:ActiveSelf())
    if window:ActiveSelf() then window:GetComponent("Animation"):Play("OpenAnim") end
  end)
end

return Chat
