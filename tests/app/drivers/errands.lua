-- A day out: the computer at home, the shop, the nurse, a walk that poison ends, and all of it still so tomorrow.
local drive = require("lib.drive")
local menus = require("lib.menus")

local function goTo(game, map, x, y, facing)
  game.overworld:startWarpTo(map, x, y, facing)
  drive.waitUntilFree()
end

local function goToComputer(game, map)
  local computer = game.data.field.hiddenExtras.pcTiles[map][1]
  goTo(game, map, computer.x, computer.y + 1, "up")
end

-- The first row of the list that this entry opens, once.
local function pickOne(game, entry)
  local list = menus.choose(game, entry)
  drive.press("a")
  drive.capture(entry)
  drive.press("a")
  return list
end

local function withdrawThePotion(game)
  goToComputer(game, "OXAS_ATTIC")
  drive.waitForScreen("PlayerPC", "a")
  drive.capture("own-computer")
  pickOne(game, "WITHDRAW ITEM")
  drive.capture("withdrawn")
  drive.waitUntilFree("b")
  drive.expect(game.save.inventory.POTION, 1, "the count of potions")
end

local function browseTheBooks(game)
  goTo(game, "TULMS_HOUSE", 5, 4, "up")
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
  goTo(game, "SORVALE_MART", 7, 5, "left")
  local bought = deal(game, "BUY")
  drive.expect(deal(game, "SELL"), "POTION")
  drive.expect(game.save.money, money - items[bought].price + math.floor(items.POTION.price / 2), "the money")

  goToComputer(game, "SORVALE_VOSKCENTER")
  drive.waitUntil(function() return game.stack:top().items end, "the computer's menu", "a")
  drive.capture("public-computer")
  menus.choose(game, game.save.player.name .. "'s PC")
  pickOne(game, "DEPOSIT ITEM")
  drive.waitUntilFree("b")
  drive.expect(game.save.pcItems[bought], 1, "what was stored")
end

local function heal(game)
  game.overworld:queueScript({ { "give_kirvane", "KINDLET", 5, true } })
  goTo(game, "SORVALE_VOSKCENTER", 7, 3, "up")
  local partner = game.save.party[1]
  local health = partner.hp
  partner.hp = 1
  drive.waitUntil(function() return game.overworld.healAnim end, "the machine", "a")
  drive.capture("machine")
  drive.waitUntilFree("b")
  drive.expect(partner.hp, health, "the partner's health")
end

local function blackOut(game)
  local money = game.save.money
  game.save.party[1].hp, game.save.party[1].status = 1, "PSN"
  game.save.poisonSteps = 0
  goTo(game, "WISKET_TOWN", 5, 7)
  drive.walk("right", "right", "right", "right")
  drive.wait(60)
  drive.capture("fainted")
  drive.waitUntilFree("b")
  drive.expect(drive.where(), "SORVALE_VOSKCENTER 7 3")
  drive.expect(game.save.money, math.floor(money / 2), "the money")
end

return drive.script(function(game)
  drive.newGame()
  withdrawThePotion(game)
  browseTheBooks(game)
  shop(game)
  for _, door in ipairs(game.data.maps.SORVALE_CITY.warps) do
    if door.destMap == "SORVALE_VOSKCENTER" then goTo(game, "SORVALE_CITY", door.x, door.y + 1) end
  end
  drive.walk("up")
  drive.waitUntilFree()
  heal(game)
  goTo(game, "CRESS_LANE", 20, 21, "right")
  drive.press("a")
  drive.waitUntilFree("b")
  blackOut(game)
  menus.start()
  menus.choose(game, "SAVE")
  menus.answer(game, true)
  drive.waitUntilFree("a")
end, function(game)
  menus.title(game)
  menus.choose(game, "CONTINUE")
  drive.press("a")
  drive.walk("down", "left", "left", "left", "left", "left", "down", "down", "down")
  drive.waitUntil(function() return game.overworld.map.id == "SORVALE_CITY" end, "the way out", "down")
  goTo(game, "CRESS_LANE", 20, 21)
  assert(not game.overworld:npcAtCell(21, 21), "the potion lies there again")
  drive.expect(game.save.inventory.POTION, 1, "the count of potions")
end)
