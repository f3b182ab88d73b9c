local GameMain = {}

function GameMain.Start()
  print("The gates of the demo kingdom are open.")
end

return GameMain
