-- The world's chat: its latest line in the town, and a window in which few objects show ten thousand lines. Lines
-- have emoji, faces and links to the map.
local Chat = {}

local Utility = CS.GameUtility
local Dots, Eye = require "Demo.Dots", require "Demo.Map.Eye"
local Screens, Texts = require "Demo.Screens", require "Demo.Texts"
local Server, Waits = require "Demo.Server", require "Demo.Waits"

local history = 10000
local speakers = {"赵长风", "Aldric", "林小满", "Mira", "铁牛", "Old Tom", "苏婉"} -- the first is the player
local sayings = {
  "北城需要援军<sprite=fire> 速到 <url=746,752>北城南门外的渡口 (746,752)</url> 集合！",
  "Good fight, everyone <sprite=laugh><sprite=wink>",
  "谁有多余的木材？<sprite=sad>",
  "Their siege train is at <url=752,753>the old stone bridge below Ironhold (752,753)</url> <sprite=wow>",
  "收到，<color=#8fe08f>轻骑兵</color>已经出发。",
  "又被抢了矿 <sprite=angry> <url=755,751>(755,751)</url>",
}

local said = {}
local news, input, window -- `window` is nil while it is closed

local function lineAt(number)
  if number > history then return speakers[1], said[number - history] end
  return speakers[number % #speakers + 1], sayings[number % #sayings + 1]
end

local function lookAt(link)
  local x, y = Utility.OnClickSpecFuntion(link, -1, -1)
  if x < 0 then return end
  Chat.Close() -- the window would cover the place
  Eye.LookAt(x, y)
end

local function answer(number)
  input.text = "@" .. Texts.Get((lineAt(tonumber(number)))) .. " "
  input:ActivateInputField()
end

local function fill(line, number)
  local speaker, saying = lineAt(number)
  line.text_Speaker.text = CS.EmojiText.DecodeFaceText(("[%d] <ahref=%d>%s</a>  <color=#8496ac>#%d</color>")
    :format(#speaker * 5 % 33, number, Texts.Plain(Texts.Get(speaker)), number))
  line.text_Speaker.onHrefClick = answer
  line.extendText_Words.text = saying
  line.extendText_Words.OnHrefClick = lookAt
  CS.RecyclingListViewHelp.SetViewItemHeight(line.transform, math.ceil(line.extendText_Words.preferredHeight) + 42)
end

local function showLastLine()
  window.listview_Lines:SetItemCount(history + #said, history + #said - 1)
end

-- The town shows one line, and "More" if the text is longer.
local function markCut()
  news:Object():Parent():Child("More"):SetActive(news.preferredWidth > news:Object():Size().x)
end

local function add(line)
  said[#said + 1] = line
  news.text = line
  CS.Main.Instance:AddTime(markCut, 0) -- the screen has no size before the first frame
  if window then showLastLine() end
end

-- "{localization:12-34}" in the text becomes a link to that place.
function Chat.Say(text)
  add((Utility.DecodeLocationText(text):gsub("<ahref=(.-)>.-</a>", "<url=%1>(%1)</url>")))
end

function Chat.Toggle()
  news:Object():Parent():SetActive(window ~= nil) -- hidden while the window is open
  if window then
    CS.AsseterEx.Destroy(window.gameObject)
    window = nil
    return
  end
  window = Screens.Open("UI/chat", "SceneLayer", {Close = Chat.Toggle})
  window.opening:Play("OpenAnim")
  Screens.FillList(window.listview_Lines, "Line", 0, fill)
  showLastLine()
  Dots.Set("Chat_World", 0)
end

function Chat.Close()
  if window then Chat.Toggle() end
end

-- The player's own line appears when the server has accepted it.
local function send(text)
  Server.Ask("chat", {text = text}, function() add(Texts.Plain(text)) end,
    Waits.OfferRetry("消息未能发出", function() send(text) end, function()
      if input.text == "" then input.text = text end -- unless he has begun another
    end))
end

function Chat.Start(newsLabel, inputField)
  news, input = newsLabel, inputField
  news.OnHrefClick = lookAt
  input.onSubmit = function(text)
    if text:gsub("　", ""):find("%S") then send(text) end -- the wide blank of Chinese keyboards is no space to Lua
    input.text = ""
  end
  Chat.Say(Texts.Get("明日卯时在铁矿城 %s 会合"):format("{localization:752-749}"))
  Dots.Set("Chat_World", 128)
end

return Chat
