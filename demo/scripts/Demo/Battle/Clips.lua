-- Plays action clips that are written as trees:
--   Clips.Play(manager, {"PlayAudioAction", AudioId = 5, {"DelayAction", DelayTime = 0.3, {"CameraShakeAction", ...}}})
-- The first entry names the clip's factory, named entries are its fields. Further entries are children, which start
-- when it completes; `done` is called then, too.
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

-- Starts the tree at once. Keep no clip after it has completed: it goes back to a pool.
function Clips.Play(manager, tree)
  local all = {}
  local root = build(manager, tree, all)
  for i = 2, #all do manager.BattlePlayer:AddClip(all[i], false) end
  manager.BattlePlayer:AddClip(root, true)
  return root
end

-- Calls `act` after so much of the battle's time, which goes on during a cast's painting; never after the run.
function Clips.After(manager, seconds, act)
  if seconds <= 0 then return act() end
  Clips.Play(manager, {"DelayAction", Suspendable = false, DelayTime = seconds, done = function(normally)
    return normally and act()
  end})
end

return Clips
