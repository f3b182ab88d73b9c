-- Towns and villages. The terrain draws their walls; here those in view get names and smoke.
-- A place is a table {u, v, x, y, isTown, closed}, and stays the same one while anybody holds it.
local Towns = {}

local Eye, Land, Texts = require "Demo.Map.Eye", require "Demo.Map.Land", require "Demo.Texts"
local AsseterEx, Store, Vec2, Vec3 = CS.AsseterEx, CS.MapTileDataManager, CS.platform.Vec2, CS.platform.Vec3

Towns.ours = {{name = "北城", level = 7, u = 746, v = 749}, {name = "铁矿城", level = 5, u = 752, v = 749},
              {name = "石料城", level = 3, u = 755, v = 751}}

local heads = {"青", "白", "云", "柳", "石", "金", "松", "河", "鹿", "霜", "枫", "雁"}
local tails = {[true] = {"城", "关", "堡", "州"}, [false] = {"村", "庄", "屯"}} -- by isTown
local chimneys = {[true] = Vec2(0.6, 0.9), [false] = Vec2(0.22, 0.8)}
local margin = 3 -- units round the view

local known = setmetatable({}, {__mode = "v"}) -- by point id
local shown, closed = {}, {} -- by place: the objects shown there; its barricade
local signs, hearths

-- Returns nil if there is no place.
function Towns.At(u, v)
  local id = u + v * Land.size
  local thing = Store.GetTileSprite(id)
  if thing ~= Land.town and thing ~= Land.village then return end
  local place = known[id] or {u = u, v = v}
  place.isTown, place.x, place.y = thing == Land.town, Land.PlaceOf(u, v)
  known[id] = place
  return place
end

function Towns.Around(middleU, middleV, reach)
  local places = {}
  for v = middleV - reach, middleV + reach do
    for u = middleU - reach, middleU + reach do places[#places + 1] = Towns.At(u, v) end
  end
  return places
end

-- Returns the place whose picture covers the point.
function Towns.Under(x, y)
  local u, v = Land.TileAt(x, y)
  for _, place in ipairs(Towns.Around(u, v, 2)) do
    local size = place.isTown and 1.2 or 0.9
    if math.abs(x - place.x) < size and math.abs(y - place.y - size / 3) < size then return place end
  end
end

function Towns.NameOf(place)
  if place.name then return Texts.Get(place.name) end
  local tail = tails[place.isTown]
  return Texts.Get(heads[Land.Among(#heads, place.u, place.v)]) .. Texts.Get(tail[Land.Among(#tail, place.v, place.u)])
end

function Towns.LevelOf(place)
  return place.level or Land.Among(9, place.u + place.v, place.v)
end

-- The sorting order for things among the towns, by their height on the map.
function Towns.OrderAt(y)
  return 1000 + Land.size + math.ceil(-y / 0.64)
end

function Towns.SetClosed(place, isClosed)
  if closed[place] then AsseterEx.Destroy(closed[place]) end
  place.closed, closed[place] = isClosed, isClosed and AsseterEx.LoadAssetAndInst("Map/Life/barricade", hearths) or nil
  if not isClosed then return end
  closed[place]:SetPosition(Vec3(place.x, place.y - 0.5, 0))
  closed[place]:GetComponent("SpriteRenderer").sortingOrder = Towns.OrderAt(place.y - 0.5)
end

local function newSign(town)
  local sign = AsseterEx.LoadAssetAndInst("Map/Life/sign", signs)
  local label, rect = sign:Child("Name"):GetComponent("Label"), sign:GetRect()
  label.text = ("%s <color=#a8c0dc>Lv.%d</color>"):format(Towns.NameOf(town), Towns.LevelOf(town))
  rect.sizeDelta = Vec2(label:PreferredWidth() + 22, rect.sizeDelta.y)
  sign:SetRect(rect)
  sign:SetPosition(Vec3(town.x, town.y - 0.9, 0))
  return sign
end

local function newSmoke(place)
  local smoke, chimney = AsseterEx.LoadAssetAndInst("Map/Life/smoke", hearths), chimneys[place.isTown]
  smoke:SetPosition(Vec3(place.x + chimney.x, place.y + chimney.y, 0))
  local particles = smoke:GetComponent("ParticleSystem")
  particles.seed = place.u + place.v * Land.size
  particles:Simulate(3, true, true) -- restarts it from its seed, 3 seconds old
  particles:Play()
  return smoke
end

function Towns.Refresh()
  local x, y, halfWidth, halfHeight = Eye.View()
  local u, v = Land.TileAt(x, y)
  local before = shown
  shown = {}
  for _, place in ipairs(Towns.Around(u, v, math.ceil((halfWidth + margin) / 2.56 + (halfHeight + margin) / 1.28))) do
    if math.abs(place.x - x) < halfWidth + margin and math.abs(place.y - y) < halfHeight + margin then
      shown[place] = before[place] or {newSmoke(place), place.isTown and newSign(place) or nil}
      before[place] = nil
    end
  end
  for _, objects in pairs(before) do
    for _, object in ipairs(objects) do AsseterEx.Destroy(object) end
  end
end

-- A dome of light shows that the capital can't be attacked.
local function protect(town)
  local dome = AsseterEx.LoadAssetAndInst("Map/Life/truce", hearths)
  dome:SetPosition(Vec3(town.x, town.y + 0.45, 0))
  dome:GetComponent("MeshRenderer").sortingOrder = Towns.OrderAt(town.y) + 1
end

function Towns.Open(root)
  signs, hearths = root:Child("Signs"), root:Child("Hearths")
  for _, town in ipairs(Towns.ours) do
    known[town.u + town.v * Land.size] = town
    assert(Towns.At(town.u, town.v), "the land has no " .. town.name)
  end
  protect(Towns.ours[1])
end

return Towns
