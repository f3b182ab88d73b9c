-- Directs a battle that the server has fought and stored. There is no simulation and no controller: the script steps
-- the frame source 30 times a second, and Scenes turns each frame's records into clips.
local Replay = {}

local Battles, Command, Time = CS.BattleNew.BattleAmbrelCallLua, CS.WatchCommand, CS.platform.Time
local Flow, Live, Records = require "Demo.Battle.Flow", require "Demo.Battle.Live", require "Demo.Battle.Records"
local Roster, Scenes = require "Demo.Battle.Roster", require "Demo.Battle.Scenes"
local Server, Waits = require "Demo.Server", require "Demo.Waits"

local frameSeconds = 1 / 30

-- Stored battles have no names: they come from the input record.
local function namesIn(record)
  local names = {[0] = {}, {}} -- by camp, then by the server's unit number
  for _, army in ipairs(Roster.Of(Command.Read(record).fight_data)) do
    names[army.camp][100 * army.wave + army.place] = army.name
  end
  return names
end

-- The server's number for a unit is its wave and place; its level is in `Stage`.
local function armyOf(role, names)
  return {
    camp = role.Camp, wave = role.Uid // 100, place = role.Uid % 100, sid = role.Sid, level = role.Stage,
    name = names[role.Camp][role.Uid], uuid = role.UUID, source = role, behaviors = {}, effects = {},
  }
end

-- Collects what the replay looks up: the armies, the records by frame, and where and when each missile lands.
local function survey(stored, names)
  local story = {armies = {}, byUuid = {}, frames = {}, landings = {}, rowIds = stored.ConfigByteDatas.Values}
  for i, role in ipairs(stored.SourceRoleDatas) do
    story.armies[i] = armyOf(role, names)
    story.byUuid[role.UUID] = story.armies[i]
  end
  local met = {}
  local function use(army, kind, key) -- for the preload plan
    local name = kind .. army.uuid .. ":" .. key
    if not met[name] then table.insert(army[kind], story.rowIds[key]) end
    met[name] = true
  end
  for _, frame in ipairs(stored.ViewFrameDatas) do
    story.frames[frame.Frame], story.lastFrame = frame.Datas, frame.Frame
    for _, record in ipairs(frame.Datas) do
      if record.kind == "MoveEffect" then story.landings[record.LogicUniqueId] = {at = record.Pos, frame = frame.Frame} end
      if record.kind == "BattleBehaviorStart" then use(story.byUuid[record.SenderUUID], "behaviors", record.ConfigKey) end
      if record.kind == "EffectStart" then use(story.byUuid[record.ReciverUUID], "effects", record.ConfigKey) end
    end
  end
  return story
end

local function direct(stored, record, orders)
  local story, scenes, timer = survey(stored, namesIn(record)), nil, nil

  local function simulator()
    local env = Battles.CreateBattleEnv()
    env.BattleId, env.VictorCamp = stored.BattleId, stored.VictorCamp
    for key, id in ipairs(story.rowIds) do env.ConvertDic[key] = id end
    return Battles.CreateNetBattleSimulator(env, story.lastFrame)
  end

  local function begin(flow)
    local source, owed = flow.manager.BattleSimulator, 0
    scenes = Scenes.Open(flow, story)
    Battles.OnBattleInstructionsFrameUpdated = function(frame) scenes:Play(frame) end
    timer = flow.manager.Timer:Repeate(0.001, 0, true, function() -- in every frame
      owed = owed + Time.Delta()
      while owed >= frameSeconds and not source.IsComplete do
        owed = owed - frameSeconds
        source:SimulateOneFrame()
      end
      scenes:Refresh(source.CurrentTime)
      if not source.IsComplete then return end
      scenes:Cheer(stored.VictorCamp)
      flow:Finish(stored.VictorCamp, story.lastFrame)
    end)
  end

  local function finish(flow)
    flow.manager.Timer:Cancel(timer)
    Battles.OnBattleInstructionsFrameUpdated = nil
    scenes:Close()
  end

  Flow.Open {
    record = record, orders = orders, battleId = stored.BattleId, armies = story.armies,
    Simulator = simulator, Begin = begin, End = finish, Again = function() Live.Open(record) end,
    isReplay = true,
  }
end

local function asJson(orders)
  local entries = {}
  for i, order in pairs(orders) do
    entries[i + 1] = ('{"frame": %d, "action": %q, "args": %q}'):format(order.frame, order.action, order.args)
  end
  return "[" .. table.concat(entries, ",") .. "]"
end

-- The server fights `record`, the text of a battle's input, with the player's `orders`, if any, and returns the
-- address of its reports. The stored battle comes from there, or else over the game's connection.
function Replay.Open(record, orders)
  local from = Flow.current
  local run = from and from.run
  local function isWanted() return Flow.current == from and (not from or from.run == run) end -- he may have gone on
  local function failed(why)
    if not isWanted() then return end
    Waits.OfferRetry("无法获取回放", function() Replay.Open(record, orders) end)(why)
    if Command.IsLoading then error("there is no replay: " .. why) end -- in an unattended run nobody can retry
  end
  Server.Ask("/game/fight", {record = record, orders = orders and asJson(orders)}, function(answer)
    local uid, address = table.unpack(answer)
    local settle = Waits.Begin(failed)
    CS.BattleViewHelper.SendTextBattleData(0, 0, uid, 0, "replay", address .. "replay", 0, function(fetched, text)
      if not (settle() and isWanted()) then return end
      if fetched then direct(Records.Load(text), record, orders) else failed("服务器拒绝了请求。") end
    end)
  end, failed)
end

return Replay
