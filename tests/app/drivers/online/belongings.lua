-- What a player does with monsters and items, all by the menus.
local drive = require("lib.drive")
local menus = require("lib.menus")
local online = require("lib.online")

return drive.script(function(game)
  local function read(wanted)
    online.read(wanted)
    online.await(online.isFree, "the map", "b")
  end
  local function useOnFirst(item)
    menus.useItem(game, item)
    menus.pickMember(1)
  end
  local function withMember(position, action)
    menus.start()
    menus.choose(game, "KIRVANE")
    local party = menus.pickMember(position)
    drive.waitUntil(function() return party.subItems[party.subIndex].label == action end, action, "down")
    drive.press("a")
  end

  online.begin(game, "CRESS_LANE 14 10")
  useOnFirst("POTION")
  read("Item use is unavailable. Please retry this choice.")
  drive.expect(game.save.party[1].hp, 8, "the patient's health")
  useOnFirst("POTION")
  read("KINDLET's HP was restored!")
  drive.expect(game.save.party[1].hp, 18, "the patient's health")

  menus.useItem(game, "REPEL")
  read("OXA used REPEL!")
  drive.expect(game.save.repelSteps, 100, "the steps without an encounter")

  for _, said in ipairs({ "Previous party/bag change is still being checked. Retry it first.", "Threw away POTION." }) do
    menus.start()
    menus.choose(game, "ITEM")
    menus.pickItem(game, "POTION")
    menus.choose(game, "TOSS")
    drive.press("a")
    menus.answer(game, true)
    read(said)
  end
  drive.expect(game.save.inventory.POTION, 1, "the count of potions")

  withMember(1, "SWITCH")
  menus.pickMember(2)
  online.await(function() return game.save.party[1].species == "KINDLUME" end, "the new order")
  online.await(online.isFree, "the map", "b")

  withMember(1, "CUT")
  read("Nothing to CUT!")
  withMember(1, "SHARE LUNCH")
  menus.pickMember(2)
  read("KINDLET's HP was restored!")

  menus.start()
  drive.capture("start-menu-online")
  menus.choose(game, "GO HOME")
  menus.answer(game, true)
  read("Returned safely to WISKET TOWN!")
  online.walk("down")
end)
