-- Functions that the debug window calls to show a server's message or an SDK payload in a readable form.
local Json = require "Demo.Json"

Net, Sdk = {}, {}

local function before(a, b) -- numbers first
  if type(a) ~= type(b) then return type(a) == "number" end
  return a < b
end

local function laidOut(value, indent)
  if type(value) == "string" then return '"' .. value .. '"' end
  if type(value) ~= "table" then return tostring(value) end
  local keys, items, flat = {}, {}, true
  for key, item in pairs(value) do
    keys[#keys + 1] = key
    flat = flat and type(key) == "number" and type(item) ~= "table"
  end
  table.sort(keys, before)
  local inner = indent .. "    "
  for place, key in ipairs(keys) do
    items[place] = (key == place and "" or key .. " = ") .. laidOut(value[key], inner)
  end
  if flat then return "{" .. table.concat(items, ", ") .. "}" end
  return "{\n" .. inner .. table.concat(items, ",\n" .. inner) .. "\n" .. indent .. "}"
end

-- `source` is data and may call nothing. Returns nothing if it can't be read.
function Net.GetContentFormat(cmd, entityKey, source)
  local read, content = pcall(load(source, "message", "t", {}))
  if read then return ("%s\n%s = %s"):format(cmd, entityKey, laidOut(content, "")) end
end

-- Only objects and lists are reformatted.
function Sdk.DumpJson(json)
  if not json:find("^%s*[%[{]") then return json end
  return laidOut(Json.Decode(json), "")
end
