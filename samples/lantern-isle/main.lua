-- A new place: a map with tiles and a tune of its own, wild grass, and people with scripts.
local mod = ...
local content = mod.content

-- This mod's other files are read and run like this. What they return is ours.
local function include(file)
  return assert(load(mod:read(file), "@" .. mod.path .. "/" .. file))()
end

-- tiles.png is one row of cells, 16 pixels each, in the order of these letters. The first four can be walked on.
local LETTERS = ".=wp~^_[]bTiAHI"
local PLAN = {
  "~~~~~~~~~~~~~~~~",
  "~~~__________~~~",
  "~~[TT.A...TTT]~~",
  "~~[T..H..wwww]~~",
  "~~[...I..wwww]~~",
  "~~[.i.=.i.www]~~",
  "~~[...=......]~~",
  "~~[ww.====.i.]~~",
  "~~[www..i=..T]~~",
  "~~[Tww...=.TT]~~",
  "~~~^^^^^^p^^^~~~",
  "~~~~~~~~~pb~~~~~",
  "~~~~~~~~~~~~~~~~",
  "~~~~~~~~~~~~~~~~",
}

-- A tile is 8 pixels, a cell 2 by 2 tiles, a block 2 by 2 cells. A cell is what its lower left tile is.
local function tile(letter, right, lower)
  return (LETTERS:find(letter, 1, true) - 1) * 2 + right + lower * #LETTERS * 2
end
local function ground(letter) return tile(letter, 0, 1) end

-- Each block of the plan becomes one of the tileset, where they are counted from 0.
local tilesOfBlocks, blocks = {}, {}
for top = 0, #PLAN - 1, 2 do
  for left = 0, #PLAN[1] - 1, 2 do
    local tiles = {}
    for y = 0, 3 do
      for x = 0, 3 do
        local column = left + math.floor(x / 2) + 1
        table.insert(tiles, tile(PLAN[top + math.floor(y / 2) + 1]:sub(column, column), x % 2, y % 2))
      end
    end
    table.insert(blocks, #tilesOfBlocks)
    table.insert(tilesOfBlocks, tiles)
  end
end

content.tilesets:register("LANTERN_ISLE", {
  image = mod.assets:path("tiles.png"), tilesPerRow = #LETTERS * 2, blocks = tilesOfBlocks,
  walkable = { ground("."), ground("="), ground("w"), ground("p") }, grassTile = ground("w"),
})

local function person(index, name, sprite, x, y, looks)
  return { index = index, name = name, sprite = sprite, x = x, y = y, movement = "STAY", range = looks, text = name }
end

content.maps:register("LANTERN_ISLE", {
  id = "LANTERN_ISLE", label = "LanternIsle", tileset = "LANTERN_ISLE", palette = "WISKET",
  width = #PLAN[1] / 2, height = #PLAN / 2, blocks = blocks, borderBlock = 0,
  objects = {
    person(1, "ISLE_KEEPER", "SPRITE_OLD_WOMAN", 6, 5, "DOWN"),
    person(2, "ISLE_FERRYMAN", "SPRITE_SAILOR", 9, 11, "UP"),
  },
})

-- A patch changes only what it names. In `field` a list grows; elsewhere it is replaced, unless it says `__append`.
content.field:patch("outsideTilesets", { "LANTERN_ISLE" })
content.field:patch("townMap", {
  locations = { LANTERN_ISLE = { x = 6, y = 13, name = "LANTERN ISLE" } }, cursorOrder = { "LANTERN_ISLE" },
})
local nextIndex = #content.maps:get("WISKET_TOWN").objects + 1
content.maps:patch("WISKET_TOWN", {
  objects = { __append = { person(nextIndex, "WISKET_FERRYMAN", "SPRITE_SAILOR", 8, 17, "UP") } },
})

-- Ten slots, from the most likely to the least. The rate is out of 256.
local slots = {}
for slot, species in ipairs({ "PECKIT", "QUIB", "PECKIT", "TOADDLE", "QUIB", "INCHET", "TOADDLE", "PECKIT", "QUIB", "PUFFLOE" }) do
  slots[slot] = { species = species, level = 3 + slot % 3 }
end
content.encounters:register("LANTERN_ISLE", { grass = { rate = 25, slots = slots } })

content.music:register("Music_LanternIsle", include("tune.lua"))
content.map_songs:register("LANTERN_ISLE", "Music_LanternIsle")

-- A verb gets the run's context and the rest of its row. A text that it returns is the label to go on at.
mod.commands:register("light_lantern", function(ctx, labelOfFirst)
  local lit = mod.save:get("lit", 0) + 1
  mod.save:set("lit", lit)
  if lit == 1 then return labelOfFirst end
end)
content.tokens:register("LANTERNS", function() return tostring(mod.save:get("lit", 0)) end)

local function ferry(question, ...)
  return { { "face_player" }, { "ask", question }, { "jump_if_false", "end" }, { "warp", ... } }
end

content.map_scripts:register("WISKET_TOWN", {
  talk = { WISKET_FERRYMAN = ferry("I row out to\nLANTERN ISLE.\fComing along?", "LANTERN_ISLE", 9, 10, "up") },
})
content.map_scripts:register("LANTERN_ISLE", {
  talk = {
    ISLE_FERRYMAN = ferry("Back to WISKET\nTOWN?", "WISKET_TOWN", 8, 16, "up"),
    ISLE_KEEPER = {
      { "face_player" },
      { "ask", "Each lantern\nbrings a boat\vsafely home.\fWill you light\none?" },
      { "jump_if_false", "end" },
      { "light_lantern", "first" },
      { "show_text", "That makes {LANTERNS}.\nThe sea thanks\vyou, {PLAYER}." },
      { "jump", "end" },
      { "label", "first" },
      { "show_text", "Your very first!\nRest a while in\vits glow." },
      { "heal_party" },
    },
  },
})
