-- Action clips in the shape of their trees:
--   Clips.Play(manager, {"PlayAudioAction", AudioId = 5, {"DelayAction", DelayTime = 0.3, {"CameraShakeAction", ...}}})
-- The first entry names the factory, named entries are the clip's fields, and the further ones its children, which
-- start when it completes. `done` hears of its completion.
local Clips = {}

local Battles = CS.BattleNew.BattleAmbrelCallLua

local function build(manager, tree, all)
  local clip = Battles["Spawn" .. tree[1]](manager, false, true)
  table.insert(all, clip)
  for key, value in pairs(tree) do
    if key == "done" then
      Battles.RegisterActionClipCompleted(clip, value)
    elseif type(key) == "string" then
      clip[key] = value
    end
  end
  for i = 2, #tree do clip:AddCompletedExecuteClip(build(manager, tree[i], all), 0) end
  return clip
end

-- Starts the tree at once. A clip is used again after it has completed: keep none beyond that.
function Clips.Play(manager, tree)
  local all = {}
  local root = build(manager, tree, all)
  for i = 2, #all do manager.BattlePlayer:AddClip(all[i], false) end
  manager.BattlePlayer:AddClip(root, true)
  return root
end

-- By the battle's time, which runs on while a cast's painting holds up other clips. Nothing once the run is over.
function Clips.After(manager, seconds, act)
  if seconds <= 0 then return act() end
  Clips.Play(manager, {"DelayAction", Suspendable = false, DelayTime = seconds, done = function(normally)
    return normally and act()
  end})
end

return Clips
