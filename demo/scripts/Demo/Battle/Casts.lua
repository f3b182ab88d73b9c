-- The show when a hero casts: his painting, a sound and a shake, while all other clips pause.
local Casts = {}

local Battles = CS.BattleNew.BattleAmbrelCallLua
local Clips, Roster, Screen = require "Demo.Battle.Clips", require "Demo.Battle.Roster", require "Demo.Battle.Screen"

local whoosh = 11 -- a row of AudioConfig
local showing = false -- only one at a time

local function isShown(army)
  return army.camp == 0 or Roster.IsBoss(army)
end

-- The paintings' pictures that these armies may show, to be loaded before the battle.
function Casts.FiguresOf(armies)
  local paths = {}
  for _, army in ipairs(armies) do
    if isShown(army) then table.insert(paths, Screen.FigureOf(army)) end
  end
  return paths
end

-- Shows nothing for common enemies.
function Casts.Show(flow, army, behaviorId)
  if showing or not isShown(army) then return end
  showing = true
  Battles.OnPlaySkillPainting = function(_, _, id)
    return flow.screen:SpawnPainting(flow.pool, army, Roster.Row("BattleBehaviorConfig", id).skillName or "")
  end
  -- A pause also stops the clips below it, unless they are not Suspendable.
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
