-- arguments: --game=belmire --silent
-- What only the third edition has: walls that open, tutor, password, seer, odd egg, dragon, shrine and tower.
local drive = require("lib.drive")
local road = require("lib.gen2.road")
local visits = require("lib.gen2.visits")
local expectHeard, screen, row = visits.expectHeard, visits.screen, visits.row

local function walls(game)
  drive.goTo("GLYPHID_RUINS", 10, 3)
  road.approach("GLYPHID_RUINS", { x = 10, y = 1 }, "up")
  drive.press("a")
  drive.wait(30)
  drive.capture("word-wall")
  expectHeard(road.settle(), "wall opens")
  road.goTo("GLYPHID_RUINS", 11, 2)
  road.step("up")
  road.talk("GLYPHID_RUINS_CHAMBERS", 2)
  assert(road.has("MOON_STONE"), "the chamber is empty")
  road.goTo("GLYPHID_RUINS", 13, 3)
  drive.capture("opening")
  expectHeard(road.press("GLYPHID_RUINS", 14, 1), "many-coloured bird")
end

local function city(game)
  drive.goTo("MERRICK_CITY", 25, 16)
  road.talk("MERRICK_GAME_CORNER", 5, true, row(3), function()
    local party = drive.waitForScreen("Gen2PartyMenu")
    drive.capture("tutor")
    road.pickMember(party, 1)
  end)
  drive.expect(road.knower("CRABHAMMER"), 1)
  drive.expect(game.save.player.coins, 100)

  road.talk("MERRICK_RADIO_TOWER_2F", 2, true, function(quiz)
    row(game.save.belmire.marivelPassword.word % 4 + 1, "password", "MarivelPassword")(quiz)
  end)
  expectHeard(road.talk("MERRICK_RADIO_TOWER_2F", 2), "One guess a day")
  expectHeard(road.talk("MERRICK_RADIO_TOWER_2F", 3, row(1, "points", "MarivelPassword"), true), "points short")
  drive.expect(game.world.vm.readVarFn(0x18), 1)
  expectHeard(road.talk("MERRICK_HOUSE", 3, 1), "I see all")
end

local function gifts(game)
  drive.goTo("DAY_CARE", 4, 4)
  road.talk("DAY_CARE", 1)
  assert(table.remove(game.save.party).isEgg, "there is no odd egg")
  drive.goTo("FISH_GURUS_HOUSE", 4, 4)
  road.talk("FISH_GURUS_HOUSE", 3, true, false)
  drive.expect(table.remove(game.save.party).moves[4].id, "QUICK_ATTACK")
end

local function shrine(game)
  drive.goTo("ALDER_WOOD", 6, 5)
  local fight = road.takeTurn
  function road.takeTurn(battle)
    road.command(battle, "item")
    road.pickFromPack("DIZOZE_VEVE")
  end
  expectHeard(road.press("ALDER_WOOD", 6, 3, true), "put down a root")
  road.takeTurn = fight
  drive.expect(table.remove(game.save.party).species, "VERDELLE")
end

-- The opponents are drawn by lot, and none of them may win.
local function cheat()
  local fight = road.takeTurn
  function road.takeTurn(battle)
    local own = battle.battle.player
    own.stats.hp, own.hp, battle.battle.enemy.hp = 999, 999, 1
    fight(battle)
  end
end

local function tower(game)
  cheat()
  drive.goTo("SALTREACH_LAKE", 3, 30)
  road.go("BATTLE_TOWER")
  road.approach("BATTLE_TOWER", road.object("BATTLE_TOWER", 1))
  drive.press("a")
  road.settle({ row(1, "challenge"), "LEVEL 40", true }, function() return drive.where() == "BATTLE_TOWER_ROOM 3 4" end)
  drive.waitUntil(function() return game.stack:top() end, "the first opponent")
  drive.wait(60)
  drive.capture("tower")
  road.settle({ false, true, true }, function() return not game.world end)
end

-- With a pack that is full, and has a POTION.
local function prize(game)
  local vitamins = { HP_UP = true, PROTEIN = true, IRON = true, CARBOS = true, CALCIUM = true }
  local function has()
    for item in pairs(vitamins) do
      if road.has(item) then return road.has(item) end
    end
  end
  game.world.vm.giveItemFn("POTION", 1)
  for id, item in pairs(game.data.items) do
    if type(item) == "table" and item.pocket == "ITEM" and not vitamins[id] then game.world.vm.giveItemFn(id, 1) end
  end
  local potions = road.has("POTION")
  expectHeard(road.pressA(row(1), "LEVEL 40", true, true, true, true, true, true, true), "until you have room")
  drive.expect(road.has("POTION"), potions)
  game.save.inventory.POTION = nil
  expectHeard(road.pressA(), "Seven in a row")
  drive.expect(has(), 5)
end

return drive.script(function(game)
  visits.begin(game, {
    party = { { "TARNWARD", 38 }, { "CINDERAM", 38 }, { "BRACKYX", 38 } },
    items = { WATER_STONE = 1, COIN_CASE = 1, GIFT_BALL = 1, DIZOZE_VEVE = 1 },
    coins = 500,
  })
  table.remove(game.save.party[1].moves)
  visits.play(game, { walls, city, gifts, shrine, tower })
end, function(game)
  road.begin(game)
  cheat()
  game:showMainMenu()
  drive.waitUntil(function() return game.world and drive.isFree() end, "the stored game", "a")
  drive.expect(drive.where(), "BATTLE_TOWER 5 3")
  expectHeard(road.pressA(true, false, false, true), "No. 3")
  drive.expect(drive.where(), "BATTLE_TOWER 5 3")
  prize(game)
end)
