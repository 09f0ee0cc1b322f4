-- Every field move and tool, where it works and where it doesn't, with a night's rest afloat, in the saddle, in a
-- sapling's place and in the cave.
local battles = require("lib.battles")
local drive = require("lib.drive")
local menus = require("lib.menus")

local MOVES = { { "CUT", "SURF", "STRENGTH", "FLASH" }, { "FLY", "DIG", "TELEPORT", "VUZEDARURE" } }
local TOOLS = { "BICYCLE", "OLD_ROD", "DOZUZE_VARE", "ITEMFINDER", "TOWN_MAP", "VOSK_FLUTE", "COIN_CASE", "MAX_REPEL" }
local BADGES = { "BOULDERBADGE", "TIDEBADGE", "THUNDERBADGE", "FERNBADGE", "SOULBADGE" }

local function useMove(game, move)
  menus.start()
  menus.choose(game, "KIRVANE")
  for position, moves in ipairs(MOVES) do
    for row, id in ipairs(moves) do
      if id == move then
        local party = menus.pickMember(position)
        drive.expect(party.subItems[row].label, game.data.moves[move].name)
        drive.waitUntil(function() return party.subIndex == row end, move, "down")
        return drive.press("a")
      end
    end
  end
end

local function hear(game, words)
  local said = menus.read(game)
  assert(said:find(words, 1, true), ("it says %q, not %q"):format(said, words))
end

-- The menu stays, and the player goes back to the map.
local function answered(game, words, screen)
  hear(game, words)
  drive.expect(drive.screen(), screen)
  drive.waitUntilFree("b")
end

local function moveIsRefused(game, move, words)
  useMove(game, move)
  answered(game, words, "PartyMenu")
end

local function itemSays(game, id, words)
  menus.useItem(game, id)
  answered(game, words, "BagMenu")
end

-- A picture of the animation in this field of the overworld, so many steps into it.
local function watch(game, field, steps, picture)
  drive.waitUntil(function() return (game.overworld[field] or {}).t == steps end, field)
  drive.capture(picture)
end

local function saveAndRest(game)
  drive.waitUntilFree()
  menus.save(game)
  drive.waitUntilFree("a")
end

local function wake(game, where)
  menus.continue(game)
  drive.waitUntilFree()
  drive.expect(drive.where(), where)
end

local function setOut(game)
  drive.shrinkWindow()
  drive.newGame()
  game.overworld:queueScript({ { "give_kirvane", "RIPPLARN", 50, true }, { "give_kirvane", "PLUMERON", 50, true } })
  drive.waitUntilFree("b")
  for position, moves in ipairs(MOVES) do
    for row, id in ipairs(moves) do game.save.party[position].moves[row] = { id = id, pp = 10 } end
  end
  for _, id in ipairs(TOOLS) do game.save.inventory[id] = 1 end
end

local function atHome(game)
  for _, move in ipairs({ "CUT", "SURF", "STRENGTH", "FLASH", "FLY" }) do moveIsRefused(game, move, "BADGE") end
  for _, id in ipairs(BADGES) do game.save.inventory[id] = 1 end
  moveIsRefused(game, "CUT", "wants cutting")
  moveIsRefused(game, "SURF", "RIPPLARN sees no water")
  moveIsRefused(game, "FLY", "open sky")
  moveIsRefused(game, "TELEPORT", "indoors")
  moveIsRefused(game, "DIG", "not now")
  itemSays(game, "BICYCLE", "No cycling")
  itemSays(game, "OLD_ROD", "near water")
  itemSays(game, "DOZUZE_VARE", "isn't the time")
  itemSays(game, "ITEMFINDER", "hangs still")
  itemSays(game, "VOSK_FLUTE", "Nobody stirs")
  itemSays(game, "COIN_CASE", "case: 0")
  itemSays(game, "MAX_REPEL", "MAX REPEL")
  menus.useItem(game, "TOWN_MAP")
  drive.expect(drive.screen(), "TownMap")
  drive.waitUntilFree("b")

  local patient, giver = unpack(game.save.party)
  for _, words in ipairs({ "any effect", "restored" }) do
    useMove(game, "VUZEDARURE")
    menus.pickMember(1)
    answered(game, words, "PartyMenu")
    patient.hp = words == "restored" and patient.hp or 1
  end
  drive.expect(patient.hp - 1, giver.stats.hp - giver.hp, "what was shared")
end

local function fish(game)
  for _, place in ipairs({ { 13, 3, "right" }, { 19, 5, "left" }, { 15, 6, "up" }, { 15, 2, "down" } }) do
    drive.goTo("WISKET_TOWN", unpack(place))
    menus.useItem(game, "OLD_ROD")
    hear(game, "cast the")
    watch(game, "fishPose", 20, "fishing-" .. place[3])
    drive.expect(battles.await(game, "a").enemy.mon.species, "FINNOCK")
    battles.command(game, "RUN")
    drive.waitUntilFree("b")
  end
end

local function setSail(game)
  useMove(game, "SURF")
  hear(game, "set sail on RIPPLARN")
  drive.waitUntilFree()
  itemSays(game, "BICYCLE", "not now")
  itemSays(game, "OLD_ROD", "not now")
  useMove(game, "SURF")
  hear(game, "no shore")
end

local function land(game)
  assert(game.overworld.player.surfing, "not afloat")
  drive.capture("afloat")
  game.overworld.player.facing = "up"
  useMove(game, "SURF")
  drive.waitUntilFree()
  drive.expect(drive.where() .. " " .. tostring(game.overworld.player.surfing), "WISKET_TOWN 15 2 false")
end

local function flyToTheCity(game)
  game.save.visited.SORVALE_CITY = true
  useMove(game, "FLY")
  local map = drive.waitForScreen("TownMap")
  drive.waitUntil(function() return map.places[map.index] == "SORVALE_CITY" end, "the city", "up")
  drive.press("a")
  watch(game, "flyAnim", 44, "flying-off")
  watch(game, "flyArrive", 30, "flying-in")
  drive.waitUntilFree()
  drive.expect(drive.where(), "SORVALE_CITY 13 14")
  assert(not game.save.onBike, "the bicycle has flown along")
end

local function stepIntoTheSaplingsPlace(game)
  drive.goTo("SORVALE_CITY", 5, 24, "left")
  drive.capture("sapling")
  useMove(game, "CUT")
  hear(game, "felled")
  watch(game, "cutAnim", 8, "cutting")
  drive.walk("left")
end

local function enterTheCave(game)
  drive.walk("left", "up")
  drive.waitUntilFree()
  assert(game.overworld.map.id == "DRIP_HOLLOW" and game.overworld.dark, "not in the dark")
  drive.capture("dark")
end

local function shoveTheBoulder(game)
  drive.walk("up", "up", "right", "right", "right", "right", "right", "up", "up", "up", "left")
  itemSays(game, "ITEMFINDER", "dips")
  useMove(game, "STRENGTH")
  drive.waitUntilFree("b")
  for push = 1, 3 do
    drive.waitUntil(function() return not drive.isFree() end, "a push", "up")
    if push == 1 then watch(game, "dustAnim", 4, "dust") end
    drive.walk("up")
  end
  drive.walk("left")
  game.overworld.player.facing = "up"
  drive.press("a")
  drive.waitUntilFree("b")
  drive.expect(game.save.inventory.MOON_STONE, 1, "what lay behind the boulder")
end

local function leaveBy(game, leave, picture)
  leave()
  watch(game, "teleportOut", 44, picture)
  drive.waitUntilFree()
  drive.expect(drive.where(), "WISKET_TOWN 5 6")
end

return drive.script(function(game)
  setOut(game)
  atHome(game)
  fish(game)
  setSail(game)
  saveAndRest(game)
end, function(game)
  wake(game, "WISKET_TOWN 15 3")
  land(game)
  menus.useItem(game, "BICYCLE")
  hear(game, "got on")
  saveAndRest(game)
end, function(game)
  wake(game, "WISKET_TOWN 15 2")
  drive.expect(game.overworld.player.spriteId, "SPRITE_OXA_BIKE")
  flyToTheCity(game)
  stepIntoTheSaplingsPlace(game)
  saveAndRest(game)
end, function(game)
  wake(game, "SORVALE_CITY 4 24")
  enterTheCave(game)
  useMove(game, "FLASH")
  hear(game, "Light floods")
  saveAndRest(game)
end, function(game)
  wake(game, "DRIP_HOLLOW 6 11")
  assert(not game.overworld.dark, "the light has gone out")
  shoveTheBoulder(game)
  drive.capture("cave")
  moveIsRefused(game, "TELEPORT", "indoors")
  leaveBy(game, function() useMove(game, "DIG") end, "digging")
  stepIntoTheSaplingsPlace(game)
  enterTheCave(game)
  leaveBy(game, function() menus.useItem(game, "DOZUZE_VARE") end, "climbing")
  assert(not game.save.inventory.DOZUZE_VARE, "the rope is not used up")
  drive.walk("down")
  leaveBy(game, function() useMove(game, "TELEPORT") end, "vanishing")
end)
