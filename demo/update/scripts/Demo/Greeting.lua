-- Greets the player on arrival: this version brings a festival.
local Greeting = {}

local Screens = require "Demo.Screens"

function Greeting.Show()
  local notice, close
  notice, close = Screens.OpenWindow("Festival/notice", function() close() end)
  print("The festival has begun: this line came with the update to 1.0.1.")
end

return Greeting
