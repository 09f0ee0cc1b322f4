-- The story's road for BatteryTest.cpp, which sends the save through a battery file after each sitting.
-- SITTING names the one to play: a leg, or one of these places to save at.
local drive = require("lib.drive")
local menus = require("lib.menus")
local road = require("lib.road")

local STARTERS = { oxa = "KINDLET", tulm = "SPRIGGLE" }
local STOPS = {}

function STOPS.fossil(game)
  local landing = game.data.field.landings.EMBERHOLM_ISLAND
  drive.goTo("EMBERHOLM_ISLAND", landing.x, landing.y)
  road.talk("EMBERHOLM_LAB_REVIVER", game.data.items.SHELL_FOSSIL.name, true)
  assert(road.flag("EVENT_FOSSIL_AT_LAB"), "the lab has no fossil")
end

function STOPS.sea(game)
  road.go("WISKET_SOUND")
  assert(game.overworld.player.surfing, "on foot at " .. drive.where())
end

function STOPS.ashore(game)
  assert(game.overworld.player.surfing, "the player has not continued afloat")
  road.go("SORVALE_CITY")
  road.heal()
end

function STOPS.secondRun(game)
  local door = game.data.maps.VALDRA_LOBBY.warps[1]
  drive.goTo("VALDRA_LOBBY", door.x, door.y)
  road.talk("ISMELDES_ROOM_ISMELDE")
  assert(road.flag("EVENT_LEAGUE_STARTED") and road.flag("EVENT_ISMELDE_BEATEN"), "the run has not begun")
end

function STOPS.nextRoom() road.go("BRUGORS_ROOM") end

return drive.script(function(game)
  local sitting = os.getenv("SITTING")
  -- The third edition's partner stays as small as it is.
  road.begin(game, game.save.version == "corsel" and 3)
  if sitting ~= "home" then
    menus.continue(game)
    road.settle()
  end
  local play = STOPS[sitting] or require("legs." .. sitting)
  play(game, STARTERS[game.save.version])
  road.save()
end)
