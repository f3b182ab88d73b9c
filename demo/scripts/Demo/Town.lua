-- The player's screen over the land: stock, armies, a hero, chat and orders.
local Town = {}

local SceneObject, Asseter = CS.platform.SceneObject, CS.Engine.Ambrel.Asseter
local Chat, Texts = require "Demo.Chat", require "Demo.Texts"

local armies = {"先锋军", "弓箭营", "重甲步兵", "轻骑兵", "攻城车队", "后勤辎重", "守备军", "斥候小队", "长枪阵", "预备队"}
local icons = {"gold", "wood", "iron", "food"}
local states = {{"8fe08f", "空闲"}, {"ffb866", "行军中"}, {"ff8878", "战斗中"}}
local sounds = {[100000] = "click", [100001] = "victory"} -- by the buttons' SoundId
local labels = {"Stock/Season", "Armies/Title", "Hero/Name", "Hero/Guard/Text", "Chat/Hint", "Draft/Text", "March/Text",
                "Language/Text"}

local speaker

local function play(sound)
  Asseter.LoadAssetAsync("Sounds/" .. sound, nil, function(clip) speaker:PlayOneShot(clip) end)
end

local function component(object, path, class)
  return object:Child(path):GetComponent(class)
end

local function fillList(screen)
  local rows = screen:Child("Canvas/Armies/List/Rows")
  local template = rows:Child("Row")
  for i, name in ipairs(armies) do
    local row = SceneObject.Instantiate(template, rows)
    row.name = name
    row:SetActive(true)
    component(row, "Name", "QirText").text = Texts.Get(name)
    component(row, "Strength", "QirText").text = Texts.Get("Lv.%d  兵力 %d"):format(45 - i * 3, 12730 - i * 730)
    local color, state = table.unpack(states[i % 3 + 1])
    component(row, "State", "QirText").text = ("<color=#%s>%s</color>"):format(color, Texts.Get(state))
    component(row, "Icon", "QirImage"):LoadImage("Pictures/ui", icons[i % 4 + 1])
    row:GetComponent("QirButton"):AddClick(function() print(name .. " reports.") end)
  end
end

function Town.Open()
  speaker = SceneObject.Create("Speaker"):AddComponent("AudioSource")
  local town = Asseter.LoadAsset("UI/town", nil)
  local screen = Asseter.Instantiate(town) -- the copy keeps its bundle open
  fillList(screen)
  for _, path in ipairs(labels) do Texts.Localize(screen:Child("Canvas/" .. path)) end
  component(screen, "Canvas/Language", "QirButton"):AddClick(Texts.SwitchLanguage)
  print((Asseter.LoadAsset("Texts/tip", nil).text:gsub("\n", "")))

  for _, icon in ipairs(icons) do
    component(screen, "Canvas/Stock/" .. icon:gsub("^.", string.upper) .. " icon", "QirImage"):LoadImage("Pictures/ui", icon)
  end
  CS.QirButton.SoundPlayEvent = function(id) play(sounds[id]) end
  component(screen, "Canvas/Draft", "QirButton"):SetGrayWithInteractable(true)
  component(screen, "Canvas/March", "QirButton"):AddClick(function() print("The army marches.") end)

  Chat.Open(screen:Child("Canvas"))
  local chat = component(screen, "Canvas/Chat", "InputField")
  chat.text = Texts.Get(chat.text)
  chat:Object():AddComponent("InputTextControl")
  chat.onSubmit = function(text)
    print("You say: " .. text)
    Chat.Say(text)
    chat.text = ""
  end
  return screen
end

return Town
