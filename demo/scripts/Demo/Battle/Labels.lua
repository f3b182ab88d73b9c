-- The names over the heroes, kept apart from each other, and the tips that rise from them.
local Labels = {}

local Clips, Screens, Texts = require "Demo.Battle.Clips", require "Demo.Screens", require "Demo.Texts"

-- For those of `armies`, which have their `uuid`; the others lose theirs.
function Labels.Give(flow, armies)
  local scene, follows = flow.scene, flow.scene.SceneFollowUIService
  follows:ClearAllFollowUI()
  for _, army in ipairs(armies) do
    local chief = army.models:GetChiefObject()
    scene.UnitService.Units[army.uuid] = chief
    follows:CreateFollowUI(chief)
    local label = follows:GetFollowUI(army.uuid) -- its template is preloaded
    if label then Screens.NodesOf(label.object).qirtext_Name.text = Texts.Get(army.name) end
  end
  -- Labels place themselves, and the separation places them too: it must be the last to join the frame step.
  scene.UICollisionService:Reset()
  scene.UICollisionService:Prepared()
end

-- The separation knows a unit only where it stood when it was registered.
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

-- `sprite` is one of the atlas of tips.
function Labels.Tip(flow, army, sprite)
  local label = flow.scene.SceneFollowUIService:GetFollowUI(army.uuid)
  if not label then return end
  local buffTip = CS.BattleNew.Views.Actions.EFloatingType.BuffTip
  Clips.Play(flow.manager, {"PlayFloatingAction", FloatingType = buffTip, ChiefFollowUI = label, TextName = sprite})
end

return Labels
