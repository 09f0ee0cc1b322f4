-- arguments: --game=belmire --silent
-- The screens that need no place of their own: the pack in a battle, a first catch, the moves of the party menu, the
-- card, the catalogue, the hall's viewer, and the credits that a script rolls.
local drive = require("lib.drive")
local menus = require("lib.menus")
local road = require("lib.gen2.road")
local visits = require("lib.gen2.visits")

local expectHeard, presses = visits.expectHeard, visits.presses

local function untilTheMenu(game)
  drive.waitUntil(function() return game.stack:top() and game.stack:top().phase == "menu" end, "the menu of four", "b")
  return game.stack:top()
end

local function meet(game, species, level)
  assert(game.world.vm:start({ { op = "loadwildmon", species = game.data.kirvane[species].index, level = level },
                               { op = "startbattle" }, { op = "reloadmapafterbattle" }, { op = "end" } }))
  return drive.waitForScreen("Gen2BattleState")
end

local function useInBattle(game, item)
  road.command(untilTheMenu(game), "item")
  road.pickFromPack(item)
end

local function packInBattle(game)
  local move = game.save.party[1].moves[2]
  move.pp = 0
  local battle = meet(game, "PECKIT", 2).battle
  drive.wait(110)
  drive.capture("her-back")
  useInBattle(game, "X_SPEED")
  useInBattle(game, "ETHER")
  road.pickMember(drive.waitForScreen("Gen2PartyMenu"), 1)
  visits.row(2, "which-move", "MoveDeleter")(drive.waitForScreen("Gen2MoveDeleter"))
  useInBattle(game, "VOSK_DOLL")
  drive.expect(battle.stages.player.speed, 1, "the stage")
  road.settle()
  drive.expect(("%s %d %d"):format(battle.outcome, battle.turn, move.pp), "run 2 10", "outcome, turns and PP")
  assert(not (road.has("X_SPEED") or road.has("ETHER") or road.has("VOSK_DOLL")), "an item was not spent")
end

local function firstCatch(game)
  meet(game, "GUSTREL", 6)
  useInBattle(game, "DIZOZE_VEVE")
  visits.screen("VoskdexMenu", "new-entry")(drive.waitForScreen("Gen2VoskdexMenu"))
  menus.answer(game, true)
  visits.name(2)(drive.waitForScreen("Gen2NamingScreen"))
  road.settle()
  drive.expect(game.save.party[3].nickname .. " " .. tostring(road.has("DIZOZE_VEVE")), "AA nil", "the catch and its ball")
end

local function open(game, row, id)
  drive.waitForScreen("Gen2StartMenu", "start")
  game:openStartMenuItem(row)
  return drive.waitForScreen(id)
end

local function useMove(game, position, move, ...)
  local party = open(game, "kirvane", "Gen2PartyMenu")
  road.pickMember(party, position)
  drive.waitUntil(function() return party.submenu.items[party.submenu.index].move == move end, move, "down")
  drive.capture("moves-" .. position)
  drive.press("a")
  return road.settle({ ... })
end

local function movesOfTheParty(game)
  local giver, taker = game.save.party[2], game.save.party[3]
  local before = giver.hp
  taker.hp = 1
  expectHeard(useMove(game, 2, "MILK_DRINK", 3), "recovered")
  drive.expect(giver.hp + taker.hp, before + 1, "the HP of both")
  expectHeard(useMove(game, 1, "DIG"), "can't be used here")
  expectHeard(useMove(game, 1, "FLY"), "another BADGE")

  local mouth = game.data.gen2Maps.MILL_WAY.warps[1]
  drive.goTo("MILL_WAY", mouth.x, mouth.y + 1)
  road.go("WHISPER_CAVE")
  useMove(game, 1, "DIG")
  drive.expect(game.world.map.id, "MILL_WAY", "where the burrow ends")
  useMove(game, 2, "TELEPORT")
  assert(game.world.map.id ~= "MILL_WAY", "the player is still there")
end

local function cardAndCatalogue(game)
  for _, flag in ipairs({ "ENGINE_KITEBADGE", "ENGINE_HONEYBADGE" }) do road.setFlag(flag) end
  open(game, "status", "Gen2TrainerCard")
  drive.capture("card")
  drive.press("a")
  drive.capture("badges")
  road.settle()

  open(game, "voskdex", "Gen2VoskdexMenu")
  presses("select", "down", "down", "a")()
  drive.capture("catalogue")
  drive.press("a")
  drive.capture("entry")
  presses("right", "a")()
  drive.capture("nests")
  presses("b", "b", "start", "down", "down")()
  drive.capture("search")
  road.settle()
end

local function ending(game)
  game.world:warpToMapId("HALL_OF_FAME", 4, 7)
  drive.waitForScreen("Gen2Credits", "b")
  drive.waitForScreen("Gen2TitleState", "b")
  drive.waitUntilFree("a")

  drive.goTo("ARDMOOR_VOSKCENTER", 9, 2, "up")
  road.pressA("HALL OF FAME", visits.screen("HallOfFame", "hall-viewer"))

  -- A game that could not be saved is not left: it goes on where the next day begins.
  function game:writeSave() return false end
  game.world.vm:start({ { op = "credits" } })
  expectHeard(road.settle(), "could not")
  drive.expect(game.world.map.id, "CROSS_WAY", "where the player goes on")
  game.writeSave = nil

  game.world.vm:start({ { op = "credits" } })
  drive.waitForScreen("Gen2Credits")
  drive.waitForScreen("Gen2TitleState", "b")
  drive.waitUntilFree("a")
  drive.expect(game.world.map.id, "CROSS_WAY", "where a continue begins after them")
end

return drive.script(drive.keepsNoScreen(function(game)
  visits.begin(game, {
    at = { "HERON_WAY", 9, 9 },
    party = { { "FERNYX", 16, "FLY", "DIG" }, { "TARNLET", 15, "MILK_DRINK", "TELEPORT" } },
    items = { ETHER = 1, X_SPEED = 1, VOSK_DOLL = 1, DIZOZE_VEVE = 1 },
    flags = { "ENGINE_VOSKDEX" },
  })
  game.save.player.gender = "female"
  visits.play(game, { packInBattle, firstCatch, movesOfTheParty, cardAndCatalogue, ending })
end))
