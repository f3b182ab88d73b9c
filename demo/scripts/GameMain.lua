local GameMain = {}

function GameMain.Start()
  print("The gates of the demo kingdom are open.")
  require("Demo.Meadow").Open()
  require("Demo.Town").Open()
  require("Demo.Server").Open()
end

return GameMain
