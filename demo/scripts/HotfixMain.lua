-- Replaces methods of the program by script functions, so that an update of the scripts can mend a fault. Runs after
-- GameMain.
HotfixMain = {}

function HotfixMain.StartHotfix()
  local version = CS.GameUtility.GetAppVersion()
  lumo.hotfix(CS.GameUtility, "GetAppVersion", function()
    return version .. ", with hot fixes"
  end)
end

function HotfixMain.StopHotfix()
  lumo.hotfix(CS.GameUtility, "GetAppVersion", nil)
end
