-- The ways from the capital to the towns and villages round it.
local Roads = {}

local Land, Towns = require "Demo.Map.Land", require "Demo.Map.Towns"

local reach, longest = 24, 10 -- tiles: the known land's radius, the longest road
local graph, places, indices

-- A road's weight is the square of its length, so armies prefer short stages from village to village.
local function survey()
  places, indices = Towns.Around(Towns.ours[1].u, Towns.ours[1].v, reach), {}
  graph = CS.ArmsDrillFindWay(#places)
  for i, place in ipairs(places) do
    graph:AddVertex(place)
    indices[place] = i - 1
    for j = 1, i - 1 do
      local weight = math.tointeger((place.u - places[j].u) ^ 2 + (place.v - places[j].v) ^ 2)
      if weight <= longest * longest and Land.IsOpen(place, places[j]) then graph:AddEdge(i - 1, j - 1, weight) end
    end
  end
end

-- Returns the places on the way, from the capital on, or nil if there is none.
function Roads.To(goal)
  if not graph then survey() end
  if not indices[goal] or goal.closed then return end
  local closed, way = {}, {}
  for _, place in ipairs(places) do closed[#closed + 1] = place.closed and place or nil end
  for _, index in pairs(graph:GetShortestPath(Towns.ours[1], goal, closed)) do way[#way + 1] = graph[index] end
  return #way > 1 and way or nil
end

return Roads
