-- A career in one afternoon: a potion, a machine, two evolutions, a trade, the boxes and the hall of fame. The next day
-- begins at home, and the computer remembers the team.
local drive = require("lib.drive")
local menus = require("lib.menus")
local places = require("lib.places")

local CENTER = "SORVALE_VOSKCENTER"

local function team(list)
  local species = {}
  for at, monster in ipairs(list) do species[at] = monster.species end
  return table.concat(species, " ")
end

local function setOut(game)
  drive.shrinkWindow()
  drive.newGame()
  local rows = { { "set_flag", "EVENT_HAS_VOSKDEX" } }
  for _, gift in ipairs({ { "KINDLET", 20 }, { "BRAMBLIT", 12 }, { "NIBBIN", 6 }, { "QUIB", 9 } }) do
    rows[#rows + 1] = { "give_kirvane", gift[1], gift[2], true }
  end
  for _, item in ipairs({ "POTION", "TM_THUNDERBOLT", "RARE_CANDY", "THUNDER_STONE" }) do
    rows[#rows + 1] = { "give_item", item }
  end
  game.overworld.runner:run(rows)
  drive.waitUntilFree("b")
end

-- Says yes to all that follows, and forgets the first move if one has to go.
local function useOn(game, item, position)
  menus.useItem(game, item)
  drive.waitForScreen("PartyMenu", "a")
  drive.capture("use-" .. item)
  menus.pickMember(position)
  drive.waitUntil(function() return drive.screen() == "BagMenu" or drive.isFree() end, "the item to be used", "a")
  drive.waitUntilFree("b")
  drive.expect(game.save.inventory[item], nil, "what is left of " .. item)
end

local function knows(monster, move)
  for _, slot in ipairs(monster.moves) do
    if slot.id == move then return true end
  end
end

local function raiseTheTeam(game)
  local party = game.save.party
  party[1].hp = 1
  useOn(game, "POTION", 1)
  assert(party[1].hp > 1, "the potion has healed nothing")
  useOn(game, "TM_THUNDERBOLT", 2)
  assert(knows(party[2], "THUNDERBOLT"), "the machine has taught nothing")
  useOn(game, "RARE_CANDY", 1)
  useOn(game, "THUNDER_STONE", 2)
  drive.expect(team(party), "KINDLORN BRAMBOLT NIBBIN QUIB", "the team")
end

local function browse(game)
  for _, way in ipairs({ { "KIRVANE", "SummaryMenu" }, { "VOSKDEX", "DexEntryMenu" }, { "OXA", "TrainerCard" } }) do
    menus.start()
    local screen = menus.choose(game, way[1])
    if way[1] == "VOSKDEX" then menus.pointAt(screen, "005 KINDLORN") end
    drive.waitForScreen(way[2], "a")
    drive.capture(way[2])
    drive.waitUntilFree("b")
  end
end

local function trade(game)
  places.standBefore(game, "FERN_ROAD_TRADE_HOUSE", game.data.maps.FERN_ROAD_TRADE_HOUSE.objects[2])
  drive.waitForScreen("PartyMenu", "a")
  menus.pickMember(3)
  local film = drive.waitForScreen("TradeAnim", "a")
  drive.waitUntil(function() return film.beat == 4 end, "the cable")
  drive.capture("trade")
  drive.waitUntilFree("b")
  drive.expect(team(game.save.party), "KINDLORN BRAMBOLT QUIB FINNOCK", "the team")
end

local function switchOn(game, row)
  places.goToComputer(game, CENTER)
  drive.waitUntil(function() return game.stack:top().items end, "the computer's menu", "a")
  return menus.choose(game, row)
end

local function storeQuibInAnotherBox(game)
  switchOn(game, "KIRVANE BOXES")
  menus.choose(game, "CHANGE BOX")
  menus.choose(game, " BOX  3")
  menus.answer(game, true)
  drive.capture("boxes")
  menus.choose(game, "DEPOSIT <KR><VN>")
  menus.choose(game, "QUIB :L9")
  menus.choose(game, "DEPOSIT")
  drive.waitUntilFree("b")
end

local function beInducted(game)
  game.save.party[1].hp = 0
  game.overworld.runner:run({ { "record_hall_of_fame" } })
  local credits = drive.waitForScreen("Credits", "a")
  drive.waitUntil(function() return credits.phase == "wipe" end, "a wipe")
  drive.capture("credits")
  drive.waitForScreen("IntroMovie", "a")
  drive.expect(#game.stack.states, 1, "the count of screens")
  drive.expect(game:writeSave(), false, "a save before the title")
  menus.title(game)
end

return drive.script(function(game)
  setOut(game)
  raiseTheTeam(game)
  browse(game)
  trade(game)
  storeQuibInAnotherBox(game)
  beInducted(game)
end, function(game)
  menus.continue(game)
  drive.waitUntilFree()
  drive.expect(drive.where(), "WISKET_TOWN 5 6", "the champion's place")
  drive.expect(game.save.party[1].hp, game.save.party[1].stats.hp, "the HP of who had fainted")
  drive.expect(team(game.save.boxes[3]), "QUIB", "box 3")

  local viewer, shown = switchOn(game, "LEAGUE"), {}
  drive.capture("league")
  while game.stack:top() == viewer do
    shown[#shown + 1] = viewer:currentMon()
    drive.press("a")
  end
  drive.expect(team(shown), "KINDLORN BRAMBOLT FINNOCK", "the team on the computer")
end)
