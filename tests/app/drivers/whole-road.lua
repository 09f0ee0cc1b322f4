-- arguments: --silent
-- From a new game to the credits by the buttons alone, a leg in each sitting. STARTER chooses the partner.
-- With HARD_WAY=1 it first loses each fight that a scene or a talk begins, takes steps in another order where the map
-- allows it, looks after every leg at what a new game finds, and in the end goes to the side places and through the
-- league again.
-- With EVERYBODY=1 it talks to everyone on every map, from a save of the start, the middle and the end.
-- With NAMES=1 everything is called something else than usual, and no id may be shown.
local drive = require("lib.drive")
local menus = require("lib.menus")
local road = require("lib.road")

local LEGS = { "home", "cape", "tower", "park", "company", "cycling", "islands", "league" }
local TALKS_AFTER = { home = true, park = true, league = true }
if road.isHard then
  table.insert(LEGS, "sights")
  table.insert(LEGS, "rematch")
end

-- Scripts write doors, barriers and the ship into the maps, and those outlive a game.
local function blocksOfANewGame(game)
  local blocks = {}
  for id, def in pairs(game.data.maps) do
    drive.newGame()
    local door = def.warps[1] or { x = 0, y = 0 }
    game.overworld:setMap(id, door.x, door.y, "down")
    blocks[id] = table.concat(def.blocks, " ")
  end
  drive.softReset()
  return blocks
end

local function hasAWakeBramblit(party)
  for _, mon in ipairs(party) do
    if mon.species == "BRAMBLIT" and mon.hp > 0 then return true end
  end
  return false
end

local function play(leg, game)
  if os.getenv("NAMES") == "1" then require("lib.names").disguise(game) end
  -- The third edition's partner stays as small as it is.
  road.begin(game, game.save.version == "corsel" and 3)
  local atFirst = road.isHard and blocksOfANewGame(game)
  if leg ~= LEGS[1] then
    menus.continue(game)
    road.settle()
  end
  require("legs." .. (leg == "rematch" and "league" or leg))(game, game.save.version ~= "corsel" and (os.getenv("STARTER") or "KINDLET") or nil)
  road.rest()
  assert(not road.isHard or leg == "sights" or next(road.thrown), "no fight was thrown")
  if not game.save.onBike then
    drive.expect(game.overworld.follower ~= nil, game.save.version == "corsel" and hasAWakeBramblit(game.save.party), "that someone follows")
  end
  if os.getenv("EVERYBODY") and TALKS_AFTER[leg] then require("lib.everybody")(game) end
  for id, blocks in pairs(road.isHard and blocksOfANewGame(game) or {}) do
    assert(blocks == atFirst[id], "a new game finds " .. id .. " as the last one left it")
  end
end

local sittings = {}
for at, leg in ipairs(LEGS) do sittings[at] = function(game) play(leg, game) end end
return drive.script(unpack(sittings))
