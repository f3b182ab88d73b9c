-- The battle's screen. It only shows what Live or Replay passes in.
local Screen = {}
Screen.__index = Screen

local Screens, Texts = require "Demo.Screens", require "Demo.Texts"

-- Keys of `clicks`: Auto, Pause, Speed, Restart and Leave; in the result Again, Replay and Back.
function Screen.Open(clicks)
  return setmetatable({nodes = Screens.Open("Battle/screen", "SceneLayer", clicks), cards = {}}, Screen)
end

function Screen:Close()
  CS.AsseterEx.Destroy(self.nodes.gameObject)
end

-- `part` is from 0 to 1; nil removes the loading cover.
function Screen:ShowProgress(part)
  self.nodes.trans_Loading:SetActive(part ~= nil)
  self.nodes.qirimage_Progress.fillAmount = part or 1
end

-- `button` is Auto, Pause or Speed. A button without a caption is hidden.
function Screen:ShowCaption(button, text)
  local label = self.nodes["qirtext_" .. button]
  label:Object():Parent():SetActive(text ~= nil)
  label.text = Texts.Get(text or "")
end

function Screen:MarkReplay()
  self.nodes.trans_Replay:SetActive(true)
end

function Screen:ShowRound(round, rounds)
  self.nodes.qirtext_Round.text = Texts.Get("第 %d/%d 波"):format(round, rounds)
end

function Screen:ShowTime(seconds)
  self.nodes.qirtext_Time.text = ("%d:%02d"):format(seconds // 60, seconds % 60)
end

-- Health and rage are from 0 to 1.
function Screen:ShowSides(ours, theirs)
  self.nodes.qirimage_Ours:SetFillAmount(ours)
  self.nodes.qirimage_Theirs:SetFillAmount(theirs)
end

function Screen:ShowBoss(name, health)
  self.nodes.trans_Boss:SetActive(name ~= nil)
  if not name then return end
  self.nodes.qirtext_BossName.text, self.nodes.qirimage_BossHp.fillAmount = Texts.Get(name), health
end

function Screen:ShowRage(army, rage, isReady)
  local card = self.cards[army]
  if not card then return end
  card.qirimage_Rage:SetFillAmount(rage)
  card.trans_Ready:SetActive(isReady and not card.trans_Fallen:ActiveSelf())
end

function Screen:ShowHealth(army, health)
  local card = self.cards[army]
  if not card then return end
  card.qirimage_Hp:SetFillAmount(health)
  card.trans_Fallen:SetActive(health <= 0)
  if health <= 0 then self:ShowRage(army, 0, false) end
end

-- Only heroes made for the demo's shown battles have pictures of their own.
local function hasPictures(army)
  return army.sid > 20
end

function Screen:AddCard(army, clicked)
  local card = Screens.NodesOf(CS.AsseterEx.LoadAssetAndInst("Battle/card", self.nodes.trans_Cards))
  card.clicks = {Cast = function() clicked(army) end}
  card.qirimage_Portrait:LoadImage("Battle/Art/portraits", hasPictures(army) and tostring(army.sid) or "other")
  card.qirtext_Name.text = Texts.Get(army.name)
  self.cards[army] = card
end

-- The path of a hero's picture for his painting, or nil.
function Screen.FigureOf(army)
  return hasPictures(army) and "Battle/Art/painting_" .. army.sid or nil
end

Screen.painting, Screen.paintingSeconds = "Battle/painting", 1.2

-- Takes a painting from the battle's pool; it slides in and out by itself. Returns nil if the hero has none.
function Screen:SpawnPainting(pool, army, skillName)
  local figure = Screen.FigureOf(army)
  local painting = figure and pool:SpawnImmediate(Screen.painting, self.nodes.trans_Stage)
  if not painting then return nil end
  local nodes = Screens.NodesOf(painting)
  nodes.qirrawimage_Figure:LoadImage(figure)
  nodes.qirtext_Hero.text, nodes.qirtext_Skill.text = Texts.Get(army.name), Texts.Get(skillName)
  return painting
end

function Screen:Clear()
  self.nodes.trans_Result:SetActive(false)
  self.nodes.trans_Controls:SetActive(true)
  self.nodes.trans_Cards:SetActive(true)
  self:ShowSides(1, 1)
  self:ShowBoss(nil)
  self:ShowTime(0)
  self:ShowCaption("Auto", nil)
  for army in pairs(self.cards) do
    self:ShowHealth(army, 1)
    self:ShowRage(army, 0, false)
    Screens.AwaitReader(self.cards[army]) -- "Fight again" lay over them
  end
end

function Screen:ShowResult(won, seconds)
  local nodes = self.nodes
  self:ShowBoss(nil)
  nodes.trans_Controls:SetActive(false)
  nodes.trans_Cards:SetActive(false)
  nodes.trans_Result:SetActive(true)
  Screens.AwaitReader(nodes) -- the player may still be tapping the cards
  nodes.trans_Won:SetActive(won)
  nodes.trans_Lost:SetActive(not won)
  nodes.qirtext_Summary.text = Texts.Get("用时 %d:%02d"):format(seconds // 60, seconds % 60)
end

return Screen
