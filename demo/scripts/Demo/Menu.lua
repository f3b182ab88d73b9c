-- A list of choices, on the entrance's page or in a window. Both have the nodes Title, Note and Rows.
local Menu = {}

local Account, Screens, Texts = require "Demo.Account", require "Demo.Screens", require "Demo.Texts"

-- Each row is {name, note, click}.
function Menu.Show(page, title, note, rows)
  page.qirtext_Title.text, page.qirtext_Note.text = Texts.Get(title), note
  local list = page.trans_Rows
  for i = list:ChildCount() - 1, 0, -1 do CS.AsseterEx.Destroy(list:Child(i)) end
  for _, row in ipairs(rows) do
    local nodes = Screens.NodesOf(CS.AsseterEx.LoadAssetAndInst("UI/menu_row", list))
    nodes.qirtext_Name.text, nodes.qirtext_Note.text, nodes.clicks = row[1], row[2], {Choice = row[3]}
    Screens.AwaitReader(nodes)
  end
end

-- Returns the window's nodes, and the function that closes it.
function Menu.OpenWindow(dismissed)
  local content, close = Screens.OpenWindow("UI/menu", function()
    Account.SeeNoForm()
    dismissed()
  end)
  return Screens.NodesOf(content), close
end

return Menu
