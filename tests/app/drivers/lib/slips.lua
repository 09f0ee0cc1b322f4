-- A mod that makes the ordinary mistake, a nil where a table should be, wherever a row of the START menu can lead.
local drive = require("lib.drive")
local menus = require("lib.menus")
local mods = require("lib.mods")
local slips = {}

local SOURCE = [[
  local mod, none = ..., nil
  local function slip() return none.there end
  local function idle() end
  local function page(members)
    for _, operation in ipairs({ "enter", "update", "draw" }) do members[operation] = members[operation] or idle end
    members.isOpaque = true
    return members
  end
  mod.hooks:wrap("ui.start_menu.items", function(next, game)
    local rows = {}
    local function add(label, open) table.insert(rows, { label = label, onSelect = open }) end
    local function pushes(make) return function() game.stack:push(make()) end end
    add("ROW", slip)
    add("TEXT", pushes(function() return mod.ui.TextBox.new(game, "All is well.", slip) end))
    add("LIST", pushes(function() return mod.ui.ListMenu.new(game, "LIST", { { label = "A" } }, { onChoose = slip }) end))
    for _, operation in ipairs({ "enter", "update", "draw" }) do
      add(operation:upper(), pushes(function() return page({ [operation] = slip }) end))
    end
    for _, row in ipairs(next()) do table.insert(rows, row) end
    local gappy = { "no row" }
    for at, row in ipairs(rows) do gappy[at + 2] = row end
    return gappy
  end)
]]

function slips.install()
  mods.write("slips", [=[ "name": "Slips", "games": ["all"] ]=], SOURCE)
end

-- Chooses each row in turn, and plays on.
function slips.make(game, startMenu)
  for _, label in ipairs({ "ROW", "TEXT", "LIST", "ENTER", "UPDATE", "DRAW" }) do
    drive.waitForScreen(startMenu, "start")
    menus.choose(game, label)
    drive.press("a")
    drive.waitUntilFree("b")
  end
  drive.walk("down", "up")
end

return slips
