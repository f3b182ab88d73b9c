-- JSON for the SDK's commands. It reads what the SDK writes; null becomes nil. It writes tables as objects.
local Json = {}

local named = {b = "\b", f = "\f", n = "\n", r = "\r", t = "\t"}
local words = {["true"] = true, ["false"] = false}

local function readText(json, at)
  local parts = {}
  while true do
    local plain, stop, behind = json:match('^([^"\\]*)(.)()', at + 1)
    parts[#parts + 1] = plain
    if stop == '"' then return table.concat(parts), behind end
    local digits, letter = json:match("^u(%x%x%x%x)", behind), json:sub(behind, behind)
    parts[#parts + 1] = digits and utf8.char(tonumber(digits, 16)) or named[letter] or letter
    at = digits and behind + 4 or behind
  end
end

-- Returns the value that begins at `at`, and the place after it.
local function read(json, at)
  local first
  at, first = json:match("^[%s,:]*()(.)", at)
  if first == '"' then return readText(json, at) end
  if first ~= "{" and first ~= "[" then
    local word, behind = json:match("^([%w.+-]+)()", at)
    return tonumber(word) or words[word], behind
  end
  local members, count = {}, 0
  at = at + 1
  while not json:find("^%s*[%]}]", at) do
    count = count + 1
    local key = count
    if first == "{" then key, at = read(json, at) end
    members[key], at = read(json, at)
  end
  return members, json:match("^%s*.()", at)
end

function Json.Decode(json)
  return (read(json, 1))
end

function Json.Encode(value)
  if type(value) == "string" then
    return '"' .. value:gsub('[%c"\\]', function(c) return ("\\u%04x"):format(c:byte()) end) .. '"'
  end
  if type(value) ~= "table" then return tostring(value) end
  local members = {}
  for key, member in pairs(value) do members[#members + 1] = Json.Encode(key) .. ":" .. Json.Encode(member) end
  return "{" .. table.concat(members, ",") .. "}"
end

return Json
