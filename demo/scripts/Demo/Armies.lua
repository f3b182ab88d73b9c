-- The player's armies in a recycling list, and the orders that raise and send them.
local Armies = {}

local Chat, Dots = require "Demo.Chat", require "Demo.Dots"
local Eye, Towns = require "Demo.Map.Eye", require "Demo.Map.Towns"
local Screens, Texts, Waits = require "Demo.Screens", require "Demo.Texts", require "Demo.Waits"

local kinds = {"先锋军", "弓箭营", "重甲步兵", "轻骑兵", "攻城车队", "后勤辎重", "守备军", "斥候小队", "长枪阵", "预备队"}
local icons = {"gold", "wood", "iron", "food"}
local idle, marching, fighting = {"8fe08f", "空闲"}, {"ffb866", "行军中"}, {"ff8878", "战斗中"}
local marchSeconds, recruitSeconds = 10, 20

local armies, recruits = {}, 0
local list, draftButton

local function add(state, level)
  local number = #armies + 1
  local kind, round = Texts.Get(kinds[#armies % #kinds + 1]), #armies // #kinds + 1
  armies[number] = {
    name = round == 1 and kind or kind .. " " .. round,
    icon = icons[number % #icons + 1],
    town = Towns.ours[number % #Towns.ours + 1],
    state = state,
    level = level,
  }
  return armies[number]
end

local function fill(row, number)
  local army = armies[number]
  row.qirimage_Icon:LoadImage("Pictures/ui", army.icon)
  row.qirtext_Name.text = army.name
  row.qirtext_Strength.text = Texts.Get("Lv.%d  兵力 %d"):format(army.level, army.level * 280 + 240)
  row.qirtext_State.text = ("<color=#%s>%s</color>"):format(army.state[1], Texts.Get(army.state[2]))
  row.clicks = {Army = function() Eye.LookAt(army.town.u, army.town.v) end}
end

local function refresh()
  CS.RecyclingListViewHelp.RefreshListViewItemAll(list, #armies, false)
end

local function announce(text, army)
  Chat.Say(Texts.Get(text):format(army.name, ("{localization:%d-%d}"):format(army.town.u, army.town.v)))
  Eye.LookAt(army.town.u, army.town.v)
end

local function addRecruits(count)
  recruits = recruits + count
  Dots.Set("Draft", recruits)
  draftButton:SetGrayWithInteractable(recruits == 0)
end

function Armies.Draft()
  addRecruits(-1)
  Waits.After(recruitSeconds, function() addRecruits(1) end)
  announce("%s 已在 %s 集结", add(idle, 1))
  list:SetItemCount(#armies, #armies - 1)
end

-- Sends the first idle army; returns false if there is none.
function Armies.March()
  for number, army in ipairs(armies) do
    if army.state == idle then
      army.state = marching
      list:SetItemCount(#armies, number - 1)
      Waits.After(marchSeconds, function()
        army.state = idle
        refresh()
      end)
      announce("%s 从 %s 出发", army)
      return true
    end
  end
  Chat.Say(Texts.Get("没有空闲的部队"))
end

function Armies.Start(listView, button)
  list, draftButton = listView, button
  local states = {idle, marching, fighting}
  for i = 1, 40 do add(states[i % #states + 1], 43 - i) end
  Screens.FillList(list, "Army", #armies, fill)
  addRecruits(7)
end

return Armies
