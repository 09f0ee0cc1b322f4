-- Steers menus by what they show, with nothing but the buttons.
local drive = require("lib.drive")
local menus = {}

local function rowsOf(menu) return menu.view or menu.items end

function menus.labels(menu)
  local labels = {}
  for _, row in ipairs(rowsOf(menu)) do labels[#labels + 1] = row.label end
  return table.concat(labels, ", ")
end

function menus.pointAt(menu, label)
  for position, row in ipairs(rowsOf(menu)) do
    if row.label == label then
      local cursor = menu.index and menu or menu.list
      drive.waitUntil(function() return cursor.index == position end, label, cursor.index < position and "down" or "up")
      return row
    end
  end
  error(("there is no %s among %s"):format(label, menus.labels(menu)), 2)
end

-- In the top menu. Gives the screen that is on top afterwards.
function menus.choose(game, label)
  menus.pointAt(game.stack:top(), label)
  drive.press("a")
  return game.stack:top()
end

-- Reads on until a question's box is up, and answers it. A picture of it is taken if it has a name.
function menus.answer(game, yes, picture)
  drive.waitUntil(function() return game.stack:top().labels end, "a question", "b")
  local box = game.stack:top()
  if picture then drive.capture(picture) end
  if box.index ~= (yes and 1 or 2) then drive.press("up") end
  drive.press("a")
  drive.waitUntil(function() return game.stack:top() ~= box end, "the answer")
end

-- From wherever the opening stands to the title's menu.
function menus.title(game)
  local title = drive.waitForScreen("TitleState", "start")
  drive.waitUntil(function() return game.stack:top() ~= title end, "the title's menu", "start")
  return game.stack:top()
end

function menus.start()
  return drive.waitForScreen("StartMenu", "start")
end

-- In the bag, which is on top.
function menus.pickItem(game, id)
  menus.choose(game, game.data.items[id].name)
end

-- From the map.
function menus.useItem(game, id)
  menus.start()
  menus.choose(game, "ITEM")
  menus.pickItem(game, id)
  if id ~= "BICYCLE" then menus.choose(game, "USE") end
end

-- In the party menu, once that is on top.
function menus.pickMember(position)
  local party = drive.waitForScreen("PartyMenu")
  drive.waitUntil(function() return party.index == position end, "a member", "down")
  drive.press("a")
  return party
end

function menus.textOf(box)
  local lines = {}
  for _, page in ipairs(box.pages or {}) do
    for _, line in ipairs(page) do lines[#lines + 1] = line end
  end
  return table.concat(lines, " ")
end

-- Reads the text on top to its end, and gives its lines with blanks between.
function menus.read(game)
  local box = game.stack:top()
  assert(box.isTextBox, "nothing is said, on " .. drive.screen())
  drive.waitUntil(function() return game.stack:top() ~= box end, "the end of a text", "b")
  return menus.textOf(box)
end

-- From the map, up to the answered question. A picture of that is taken if it has a name.
function menus.save(game, picture)
  menus.start()
  menus.choose(game, "SAVE")
  menus.answer(game, true, picture)
end

-- From wherever the opening stands into the stored game.
function menus.continue(game)
  menus.title(game)
  menus.choose(game, "CONTINUE")
  drive.press("a")
end

return menus
