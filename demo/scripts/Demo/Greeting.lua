-- Greets the player on arrival. The next version, in demo/update, replaces this script.
local Greeting = {}

function Greeting.Show()
  print((CS.Engine.Ambrel.Asseter.LoadAsset("Texts/tip", nil).text:gsub("\n", "")))
end

return Greeting
