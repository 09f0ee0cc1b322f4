-- A day out: the computer at home, the shop, the nurse, a walk that poison ends, and all of it still so tomorrow.
local drive = require("lib.drive")
local menus = require("lib.menus")
local places = require("lib.places")

-- The first row of the list that this entry opens, once.
local function pickOne(game, entry)
  local list = menus.choose(game, entry)
  drive.press("a")
  drive.capture(entry)
  drive.press("a")
  return list
end

local function withdrawThePotion(game)
  places.goToComputer(game, game.overworld.map.id)
  drive.waitForScreen("PlayerPC", "a")
  drive.capture("own-computer")
  pickOne(game, "WITHDRAW ITEM")
  drive.capture("withdrawn")
  drive.waitUntilFree("b")
  drive.expect(game.save.inventory.POTION, 1, "the count of potions")
end

local function browseTheBooks(game)
  drive.goTo("TOBRINS_LAB", 0, 0)
  local map, shelf = game.overworld.map, nil
  for at = 0, map.widthCells * map.heightCells - 1 do
    local x, y = at % map.widthCells, math.floor(at / map.widthCells)
    if map.bookshelfTiles[map:cellTile(x, y)] and map:isWalkableCell(x, y + 1) then shelf = { x = x, y = y } end
  end
  places.standBefore(game, map.id, shelf)
  drive.press("a")
  assert(game.stack:top().isTextBox, "the bookshelf says nothing")
  drive.waitUntilFree("b")
end

local function deal(game, entry)
  drive.waitForScreen("ShopMenu", "a")
  local list = pickOne(game, entry)
  local item = list.items[1].value
  menus.answer(game, true)
  drive.waitUntilFree("b")
  return item
end

local function shop(game)
  local items, money = game.data.items, game.save.money
  places.meet(game, "SORVALE_MART", "CLERK")
  local bought = deal(game, "BUY")
  drive.expect(deal(game, "SELL"), "POTION")
  drive.expect(game.save.money, money - items[bought].price + math.floor(items.POTION.price / 2), "the money")

  places.goToComputer(game, "SORVALE_VOSKCENTER")
  drive.waitUntil(function() return game.stack:top().items end, "the computer's menu", "a")
  drive.capture("public-computer")
  menus.choose(game, game.save.player.name .. "'s PC")
  pickOne(game, "DEPOSIT ITEM")
  drive.waitUntilFree("b")
  drive.expect(game.save.pcItems[bought], 1, "what was stored")
end

local function heal(game)
  game.overworld:queueScript({ { "give_kirvane", "KINDLET", 5, true } })
  places.meet(game, "SORVALE_VOSKCENTER", "NURSE")
  local partner = game.save.party[1]
  local health = partner.hp
  partner.hp = 1
  drive.waitUntil(function() return game.overworld.healAnim end, "the machine", "a")
  drive.capture("machine")
  drive.waitUntilFree("b")
  drive.expect(partner.hp, health, "the partner's health")
end

local function blackOut(game, counter)
  local money = game.save.money
  game.save.party[1].hp, game.save.party[1].status = 1, "PSN"
  game.save.poisonSteps = 0
  drive.goTo("WISKET_TOWN", 5, 7)
  drive.walk("right", "right", "right", "right")
  drive.wait(60)
  drive.capture("fainted")
  drive.waitUntilFree("b")
  drive.expect(drive.where(), counter)
  drive.expect(game.save.money, math.floor(money / 2), "the money")
end

return drive.script(drive.keepsNoScreen(function(game)
  drive.newGame()
  withdrawThePotion(game)
  browseTheBooks(game)
  shop(game)
  for _, door in ipairs(game.data.maps.SORVALE_CITY.warps) do
    if door.destMap == "SORVALE_VOSKCENTER" then drive.goTo("SORVALE_CITY", door.x, door.y + 1) end
  end
  drive.walk("up")
  drive.waitUntilFree()
  heal(game)
  local counter = drive.where()
  places.meet(game, "CRESS_LANE", "POTION")
  drive.press("a")
  drive.waitUntilFree("b")
  blackOut(game, counter)
  menus.save(game)
  drive.waitUntilFree("a")
end), function(game)
  menus.continue(game)
  drive.waitUntilFree()
  game.overworld:takeWarp(game.overworld.map.def.warps[1])
  drive.waitUntilFree()
  drive.expect(game.overworld.map.id, "SORVALE_CITY", "what lies outside the healing house")
  places.meet(game, "CRESS_LANE", "POTION")
  assert(not game.overworld:npcAtCell(game.overworld.player:facingCell()), "the potion lies there again")
  drive.expect(game.save.inventory.POTION, 1, "the count of potions")
end)
