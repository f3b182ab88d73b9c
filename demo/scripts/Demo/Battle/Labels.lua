-- The names over the heroes, kept apart from each other, and the tips that rise from them.
local Labels = {}

local Kind, Number = CS.BattleNew.Views.Actions.EFloatingType, CS.BattleSystemConfig.EFloatingTip
local Clips, Screens, Texts = require "Demo.Battle.Clips", require "Demo.Screens", require "Demo.Texts"

-- Shows names for `armies`, which need their `uuid`, and removes all others.
function Labels.Give(flow, armies)
  local scene, follows = flow.scene, flow.scene.SceneFollowUIService
  follows:ClearAllFollowUI()
  for _, army in ipairs(armies) do
    local chief = army.models:GetChiefObject()
    scene.UnitService.Units[army.uuid] = chief
    follows:CreateFollowUI(chief)
    local label = follows:GetFollowUI(army.uuid) -- its template is preloaded
    if label then Screens.NodesOf(label:Object()).qirtext_Name.text = Texts.Get(army.name) end
  end
  -- Forgets the labels that are gone, and listens to the camera again.
  scene.UICollisionService:Reset()
  scene.UICollisionService:Prepared()
end

-- Registers the units anew, since the separation only knows where they stood then. It takes every label for 100 by 50
-- units of the UI root, which is why the screen draws that root at half size.
function Labels.Separate(flow, armies)
  local separation = flow.scene.UICollisionService
  for _, army in ipairs(armies) do
    separation:UnRegister(army.uuid)
    separation:Register(army.uuid)
  end
end

function Labels.Take(flow, army)
  flow.scene.UICollisionService:UnRegister(army.uuid)
  flow.scene.SceneFollowUIService:OnUnitDeath(army.uuid)
end

local function float(flow, army, tip)
  tip.ChiefFollowUI = flow.scene.SceneFollowUIService:GetFollowUI(army.uuid)
  if tip.ChiefFollowUI then Clips.Play(flow.manager, tip) end
end

-- `sprite` is a name in the atlas of tips.
function Labels.Tip(flow, army, sprite)
  float(flow, army, {"PlayFloatingAction", FloatingType = Kind.BuffTip, TextName = sprite})
end

-- Shows the damage of a skill.
function Labels.Number(flow, army, damage, isCritical)
  local look = isCritical and Number.Crit or Number.Skill
  float(flow, army, {"PlayFloatingAction", FloatingType = Kind.HpTip, HpTip = look, HpValue = damage})
end

return Labels
