-- The show round a hero's skill: his painting, its sound and a shake, while every other clip holds its breath.
local Casts = {}

local Battles = CS.BattleNew.BattleAmbrelCallLua
local Clips, Roster, Screen = require "Demo.Battle.Clips", require "Demo.Battle.Roster", require "Demo.Battle.Screen"

local whoosh = 11 -- a row of AudioConfig
local showing = false -- one at a time

local function isShown(army)
  return army.camp == 0 or Roster.IsBoss(army)
end

-- The pictures that a battle's casts may show. They are loaded before it, since a painting is soon gone.
function Casts.FiguresOf(armies)
  local paths = {}
  for _, army in ipairs(armies) do
    if isShown(army) then table.insert(paths, Screen.FigureOf(army)) end
  end
  return paths
end

-- Nothing for a common enemy.
function Casts.Show(flow, army, behaviorId)
  if showing or not isShown(army) then return end
  showing = true
  Battles.OnPlaySkillPainting = function(_, _, id)
    return flow.screen:SpawnPainting(flow.pool, army, Roster.Row("BattleBehaviorConfig", id).skillName or "")
  end
  -- A pause stops its own descendants too, unless they are not suspendable.
  Clips.Play(flow.manager, {"PlayPauseAction",
    done = function() showing, Battles.OnPlaySkillPainting = false, nil end,
    {"PlayAudioAction", Suspendable = false, AudioId = whoosh},
    {"PlaySkillPaintingAction", Suspendable = false, BattleBehaviorId = behaviorId, PaintingTime = Screen.paintingSeconds},
    {"DelayAction", Suspendable = false, DelayTime = 0.6,
      {"CameraShakeAction", Suspendable = false, Duration = 0.4, Amplitude = CS.platform.Vec3(0.5, 0.5, 0)},
    },
  })
end

return Casts
