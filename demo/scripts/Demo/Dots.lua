-- Red dots. A template names the key that a dot follows; "Chat" shows the sum of "Chat_World" and its like.
local Dots = {}

function Dots.Set(key, count)
  CS.RedPointHelp.AddRedPointNode(key)
  CS.RedPointHelp.GetNodeId(key):SetValue(count > 0, count)
end

return Dots
