-- A tool: a row in the START menu, a list made of the game's own widget, a page that the mod draws itself, data that
-- it keeps for the playthrough, and an option.
local mod = ...
local ui, graphics = mod.ui, vannor.graphics

-- The mod manager makes a page of these rows.
mod.options:define({
  { key = "newestFirst", type = "toggle", label = "NEWEST FIRST", default = true },
})

-- Storage is written at once, apart from the game's save. What belongs into that goes through `mod.save`.
local function readNotes(game)
  return mod.storage:read(game, "notes") or {}
end

local function addNote(game, title)
  local mapId = mod.world:current().mapId
  local place = game.data.field.townMap.locations[mapId]
  local note = { title = title, place = place and place.name or mapId:gsub("_", " "), time = os.time(), party = {} }
  for at, monster in ipairs(game.save.party) do
    note.party[at] = { species = monster.species, level = monster.level, hp = monster.hp, maxHp = monster.stats.hp }
  end
  local notes = readNotes(game)
  table.insert(notes, note)
  local written, _, why = mod.storage:write(game, "notes", notes)
  if not written then
    mod.log:warn("a note was lost: %s", why)
    game.stack:push(ui.TextBox.new(game, "The pen is dry.\nNothing was kept."))
  end
end

-- A screen is any table with `update` and `draw`. It has 160 by 144 pixels and four greys, which the game colours.
local function newPage(game, note)
  local page = { isOpaque = true, steps = 0 }

  function page:update()
    self.steps = self.steps + 1
    if game.input:wasPressed("a") or game.input:wasPressed("b") then game.stack:pop() end
  end

  function page:draw()
    graphics.setColor(1, 1, 1)
    graphics.rectangle("fill", 0, 0, 160, 144)
    graphics.setColor(2 / 3, 2 / 3, 2 / 3)
    for y = 25, 143, 16 do graphics.rectangle("fill", 0, y, 160, 1) end
    graphics.setColor(1 / 3, 1 / 3, 1 / 3)
    graphics.rectangle("fill", 19, 0, 1, 144)
    for y = 17, 143, 32 do graphics.ellipse("fill", 9, y, 3) end

    graphics.setColor(1, 1, 1)
    ui.Font.draw(note.title, 24, 16)
    ui.Font.draw(note.place, 24, 32)
    ui.Font.draw(mod.datetime:date(game, note.time), 24, 48)
    ui.Font.draw(#note.party > 0 and "With me:" or "On my own.", 24, 80)
    for at, monster in ipairs(note.party) do
      local x, y = 24 + (at - 1) % 3 * 44, 89 + math.floor((at - 1) / 3) * 32
      ui.KirvaneIcon.draw(game, monster, x, y, { selected = true, counter = self.steps })
      ui.Font.draw(monster.level, x + 18, y + 7)
    end
  end

  return page
end

local function rowsOf(game)
  local rows = { { label = "NEW NOTE.." } }
  for _, note in ipairs(readNotes(game)) do
    table.insert(rows, mod.options:get("newestFirst") and 2 or #rows + 1, { label = note.title, value = note })
  end
  return rows
end

local function openDiary(game)
  local function choose(row, list)
    if row.value then return game.stack:push(newPage(game, row.value)) end
    game.stack:push(ui.NamingScreen.new(game, {
      title = "YOUR NOTE?", maxLen = 10,
      onDone = function(title)
        if title ~= "" then addNote(game, title) end
        list.items = rowsOf(game)
      end,
    }))
  end
  game.stack:push(ui.ListMenu.new(game, "FIELD NOTES", rowsOf(game), { kind = "field-notes", onChoose = choose }))
end

mod.hooks:wrap("ui.start_menu.items", function(next, game)
  return ui.insertStepBefore(next(), "save", { label = "NOTES", keepOpen = true, onSelect = function() openDiary(game) end })
end)
