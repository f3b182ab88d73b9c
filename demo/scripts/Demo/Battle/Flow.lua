-- A shown battle from the town and back: loading, formation, battle, result. The kinds of battle differ in their
-- directors (Live, Replay). A director is a table with
--   battleId, armies          the row of BattleConfig, and a list as Roster describes it
--   record, orders            the text of the battle's input; in a replay also what the player did
--   Simulator(flow)           returns the frame source for one run; called again for a restart
--   Begin(flow)               called when a run has started and the armies stand
--   End(flow)                 called when the run has ended in any way: removes timers and events
--   Click(flow, button, army) optional; "Auto", or "Cast" on an army's card
--   Report(flow, victorCamp)  optional; returns what is printed with the result
--   Again()                   optional; what "Fight again" does, in place of a restart
--   isReplay                  optional; marks the screen
-- It uses `flow.manager`, `flow.scene` (the scene manager), `flow.screen`, and the `models` of each army (a
-- PointArmy). It calls flow:BeginWave(wave) and, unless its battle is live, flow:Finish(victorCamp, frame).
local Flow = {}
Flow.__index = Flow

local Battles, Services = CS.BattleNew.BattleAmbrelCallLua, CS.BattleNew.Views.Services
local Audio, Command, display = CS.TolvekAmbrel.Audio.AudioManager, CS.WatchCommand, CS.MiniGame.XScreen
local Casts, Roster, Screen = require "Demo.Battle.Casts", require "Demo.Battle.Roster", require "Demo.Battle.Screen"
local Mouse, Screens = require "Demo.Battle.Mouse", require "Demo.Screens"
local Town, Waits = require "Demo.Town", require "Demo.Waits"

local field = "Battle/Field/field"
local horn, fanfare = 9, 3 -- rows of AudioConfig
local entrySeconds, cheerSeconds = 2, 2
local speeds = {1, 2, 4}

Flow.current = nil -- the open battle, if any

-- In place of a screen that has not opened or has failed, so that its battle can be left: each call does nothing.
local noScreen = setmetatable({}, {__index = function() return function() end end})

local function playSound(id)
  local row = Roster.Row("AudioConfig", id)
  if row then Audio.Instance:PlaySound(row.path, 0, 1) end
end

local function addStack(problem)
  problem = tostring(problem) -- a script may throw anything
  return problem:find("\nstack traceback:", 1, true) and problem or debug.traceback(problem, 2)
end

-- Wraps a callback: it does nothing if the player has left or restarted meanwhile. If it fails, the battle would stand
-- still, mostly behind its loading cover, so he returns to the town.
function Flow:Guard(step)
  local run = self.run
  return function(...)
    if self.run ~= run then return end
    local done, problem = xpcall(step, addStack, self, ...)
    if done then return end
    Waits.After(0, function() self:GiveUp() end) -- not at once: the manager, which then ends, may be calling
    error(problem, 0)
  end
end

-- ---- the way in: each step starts the next when it is done ----

function Flow.Open(director)
  if Flow.current then Flow.current:Close() end
  local self = {director = director, armies = director.armies, screen = noScreen, run = {}, speed = 1}
  setmetatable(self, Flow)
  Flow.current = self
  Town.Show(false)
  self:MakeManager()
  self:Guard(Flow.OpenScreen)()
  self:Guard(Flow.Preload)()
  return self
end

function Flow:OpenScreen()
  local function ask(button, army)
    if self.isFighting and self.director.Click then self.director.Click(self, button, army) end
  end
  local function restart() self:Guard(Flow.Restart)() end
  local function leave() self:Leave() end
  self.screen = Screen.Open {
    Auto = function() ask("Auto") end,
    Pause = function() self:SetPaused(not self.manager.IsPaused) end,
    Speed = function() self:SetSpeed(self.speed % #speeds + 1) end,
    Replay = function() require("Demo.Battle.Replay").Open(self.director.record, self:Orders()) end,
    Restart = restart, Again = self.director.Again or restart, Leave = leave, Back = leave,
  }
  if self.director.isReplay then self.screen:MarkReplay() end
  self.waves = 1
  for _, army in ipairs(self.armies) do
    self.waves = math.max(self.waves, army.wave + 1)
    if army.camp == 0 then self.screen:AddCard(army, function() ask("Cast", army) end) end
  end
  self:ShowProgress(0)
  self.screen:Clear()
  self:SetSpeed(1)
  self:SetPaused(false)
end

function Flow:ShowProgress(part)
  self.screen:ShowProgress(part)
  Command.IsLoading = part ~= nil
end

function Flow:MakeManager()
  self.pool = CS.PoolManager.Instance:Create("Battle") -- before the manager, whose services use it
  self.manager = Battles.CreateBattleManager()
  self.scene = self.manager.SceneManager
  for _, name in ipairs {"SceneFollowUI", "Floating", "UICollision", "Buff", "CacheEffect", "Move"} do
    self.scene:AddService(Services[name .. "Service"]())
  end
  self.scene.FloatingService.Atlas_BuffDesc = "Battle/Art/tips_#L" -- #L stands for the language
  self.scene.SceneFollowUIService:SetFollowUIOffset(0, -36)
  self.manager.ShowAttacker = true
  self.manager:SetBattleEffectState(1) -- all four displays are off at first
  self.manager:SetShowNormalDamageFloating(1)
  self.manager:SetIsCameraShake(1)
  self.manager:SetIsShowHpTip(1)
  Battles.OnPlayAudio = playSound
end

function Flow:Preload()
  local needs = Roster.Needs(self.armies, self.manager, self.director.battleId, field)
  local figures = Casts.FiguresOf(self.armies)
  local all, done = 1 + #figures, 0
  for _ in pairs(needs) do all = all + 1 end
  local arrived = self:Guard(function(_, instance, path)
    if path == field and not instance then error("there is no " .. field) end -- its scene would never be ready
    if instance then self.scene.PoolService:BattlePoolDespawn(instance) end
    done = done + 1
    self:ShowProgress(done / all)
    if done == all then self:FormUp() end
  end)
  for path, copies in pairs(needs) do
    self.scene:PreLoadAsset(path, nil, copies, CS.DespawnMode.Deactivate)
    -- Calls back when the template is loaded, or has failed to.
    self.scene:LoadAsset(path, nil, function(instance) arrived(instance, path) end)
  end
  for _, path in ipairs(figures) do
    CS.AsseterEx.LoadAssetAsync(path, self.screen.nodes.gameObject, function() arrived() end)
  end
  self.scene.OnAssetsLoaded = arrived
  self.scene.GlobalAssetsService:LoadGlobalAsset()
end

function Flow:FormUp()
  self.manager:PreLoad()
  self.scene.OnPrepared = self:Guard(function()
    for _, army in ipairs(self.armies) do army.models = self.scene.UnitService:CreateReadyUnit(Roster.ModelsOf(army)) end
    self:BeginWave(0)
    self:ShowProgress(nil)
    self:EnterBattle()
  end)
  self.manager:FormationSceneReady(self.director.battleId, CS.EFormationType.Duplicate, self.screen.nodes.trans_Field, field)
end

function Flow:EnterBattle()
  self.scene.OnBattlePrepared = self:Guard(function()
    self:MoveCamera(entrySeconds)
    self.manager.Timer:Delay(entrySeconds + 0.2, self:Guard(Flow.Start))
  end)
  self.manager.OnBattleEnd = function(victorCamp, frame) self:Finish(victorCamp, frame) end
  self.manager:BattleSceneReady(self.director.battleId, self.director.Simulator(self), self.screen.nodes.trans_Field, field)
  Audio.Instance:CrossFadeMusic("Music/battle", 0.6, 1)
end

-- Moves the camera from high above to the scene's rig, or puts it there in 0 seconds. Then the player can zoom and pan.
function Flow:MoveCamera(seconds)
  local camera = self.scene.CameraService
  if not camera.Camera then return end
  local rig = self.scene.SceneAssetService.SceneBaseMap:Item("CameraRoot")
  self.view = self.view or {at = rig:Position(), turn = rig:Angles(), fov = camera.Camera.fieldOfView}
  local at, turn, fov = self.view.at, self.view.turn, self.view.fov
  -- The rig shows both armies at 16:9. A narrower display gets as much of them from side to side.
  local taller = math.max(16 / 9 * display.height / display.width, 1)
  fov = math.deg(2 * math.atan(math.tan(math.rad(fov / 2)) * taller))
  Screens.onResized = function() self:MoveCamera(0) end -- a new lens alone is lost in a move or pinch
  if seconds > 0 then camera:ChangeCameraPos(at.x, at.y * 1.3, at.z, turn.x + 6, turn.y, turn.z) end
  local ahead = (turn.y + 180) % 360 - 180 -- from -180 to 180, or the camera would turn full circle
  local depth = self.manager.Battle and at.z or rig:Position().z -- a live camera adds how far it has followed
  camera:CameraLerpMove(at.x, at.y, depth, turn.x, ahead, turn.z, fov, fov / 2, seconds)
  camera:SetDragOffset(0, 0)
end

-- ---- one run ----

function Flow:Start()
  self.manager:BattleStart()
  self:BeginRun()
end

-- Live armies get their controllers here. Armies that already stand are kept.
function Flow:BeginRun()
  local requests = {}
  for i, army in ipairs(self.armies) do requests[i] = Roster.ModelsOf(army) end
  self.scene.RoleControllerService:CreateRoleControllerByArr(requests)
  for _, army in ipairs(self.armies) do army.models = self.scene.UnitService:GetSceneObjects(army.camp, army.place, army.wave) end
  self.screen:Clear()
  self.isFighting, self.hasRun = true, true
  self:BeginWave(0)
  Mouse.Listen(self)
  self.director.Begin(self)
end

-- Hides the defenders of later waves until theirs begins.
function Flow:BeginWave(wave)
  self.wave = wave
  self.screen:ShowRound(wave + 1, self.waves)
  for _, army in ipairs(self.armies) do
    if army.camp ~= 0 and army.wave >= wave then
      for _, unit in pairs(army.models.Objects) do unit:SetActive(army.wave == wave) end
    end
  end
  if self.isFighting then playSound(horn) end
end

function Flow:EndRun()
  self.run = {}
  if self.isFighting then
    local done, problem = xpcall(self.director.End, addStack, self)
    if not done then warn(problem) end -- the player must be able to leave all the same
  end
  self.isFighting = false
  -- Clips stop with the battle's time, so effects would stay in the air.
  if self.manager.BattlePlayer then self.manager.BattlePlayer:Stop() end
  self.scene.FloatingService:RemoveAllFloating()
  self:SetPaused(false)
end

function Flow:Finish(victorCamp, frame)
  self:EndRun()
  self:SetSpeed(1)
  self.screen:ShowCaption("Pause", nil) -- a pause would hold up the result
  if victorCamp == 0 then playSound(fanfare) end
  CS.Main.Instance:AddTime(self:Guard(function()
    self.screen:ShowResult(victorCamp == 0, frame // 30)
    local report = self.director.Report and self.director.Report(self, victorCamp)
    print(report or "winner    " .. (victorCamp == 0 and "attackers" or "defenders"))
    CS.Main.Instance:AddTime(function() Command.IsOver = true end, 1) -- when the panel has opened
  end), cheerSeconds)
end

function Flow:Restart()
  if not self.hasRun then return end
  self:EndRun()
  self.manager:ReStart(self.director.Simulator(self))
  self:BeginRun()
  self:MoveCamera(0.5)
end

-- The player's inputs, which the server needs to fight the same battle.
function Flow:Orders()
  return self.manager.Battle and self.manager:GetResultActionInfos() or self.director.orders
end

-- ---- time ----

function Flow:SetPaused(paused)
  if paused then
    self.manager:Pause()
  else
    self.manager:Resume()
    self.manager:SetTimeScale(speeds[self.speed])
  end
  self.screen:ShowCaption("Pause", paused and "继续" or "暂停")
end

function Flow:SetSpeed(step)
  self.speed = step
  if not self.manager.IsPaused then self.manager:SetTimeScale(speeds[step]) end -- a new scale would end the pause
  self.screen:ShowCaption("Speed", "×" .. speeds[step])
end

-- ---- the way out ----

function Flow:Close()
  self:EndRun()
  self:SetSpeed(1)
  self:ShowProgress(nil)
  Mouse.Reset(self)
  self.manager:Destroy()
  self.screen:Close()
  CS.PoolManager.Instance:Destroy("Battle")
  Battles.OnPlayAudio, Screens.onResized = nil, nil
  Flow.current = nil
end

function Flow:Leave()
  self:Close()
  Town.Show(true)
end

function Flow:GiveUp()
  if Flow.current ~= self then return end -- he has left by himself
  self.screen:Close()
  self.screen = noScreen -- the screen may be what has failed, and Close uses it
  self:Leave()
  Waits.OfferRetry("战斗中止", function() Flow.Open(self.director) end)("游戏出错了。")
end

return Flow
