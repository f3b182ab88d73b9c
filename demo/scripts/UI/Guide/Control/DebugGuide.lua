-- The functions behind the debug window's guide page. The demo has no tutorial: its steps are lines in the log.
DebugGuide = {}

local step, run = 0, nil

function DebugGuide.CanGuideControl() return true end
function DebugGuide.GetCurrentGuideStep() return step end
function DebugGuide.IsEditorGuideRuning() return run ~= nil end
function DebugGuide.StopEditorGuide() run = nil end
function DebugGuide.GuideReset() step, run = 0, nil end
function DebugGuide.EndTriggerGuide(id) print("Trigger guide " .. id .. " has ended.") end

-- Unless it is automatic, the guide waits at its first step.
function DebugGuide.StartEditorGuide(first, last, automatic, seconds)
  local this = {}
  local function show(id)
    if run ~= this then return end
    step = id
    print("Guide step " .. id)
    if id >= last then
      run = nil
    elseif automatic then
      CS.Main.Instance:AddTime(function() show(id + 1) end, seconds)
    end
  end
  run = this
  show(first)
end

return DebugGuide
