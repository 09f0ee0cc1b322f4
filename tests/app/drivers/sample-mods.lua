-- The two samples that add content: over to the isle, a lantern lit, the new species caught and used; then the same
-- save with the mods, and without them.
local battles = require("lib.battles")
local drive = require("lib.drive")
local menus = require("lib.menus")
local mods = require("lib.mods")

local function talk(game, yes, picture)
  drive.press("a")
  menus.answer(game, yes, picture)
end

-- Up and down in the grass, until it is the wanted one that comes.
local function meet(game, species)
  for _ = 1, 400 do
    drive.walk(game.overworld.player.cellY % 2 == 0 and "up" or "down")
    drive.wait(2)
    if not drive.isFree() then
      local battle = battles.await(game)
      if battle.enemy.mon.species == species then return battle end
      battles.fight(game)
      drive.waitUntilFree("b")
    end
  end
  error("no " .. species .. " lives here")
end

return drive.script(function()
  mods.install("lantern-isle", "new-friends")
end, function(game)
  drive.expect(table.concat(game.modStatus.order, " "), "lantern-isle new-friends")
  drive.newGame()
  game.overworld:queueScript({ { "give_kirvane", "RIPPLIN", 30 }, { "give_item", "ULTRA_BALL", 1 } })
  drive.waitUntilFree("b")
  drive.goTo("WISKET_TOWN", 8, 15, "down")
  drive.walk("down")
  talk(game, true, "ferry")
  drive.waitUntilFree()
  drive.expect(drive.where(), "LANTERN_ISLE 9 10")
  drive.capture("arrival")

  drive.walk("up", "up", "up", "left", "left", "left", "up")
  talk(game, true, "keeper")
  drive.expect(menus.read(game), "Your very first! Rest a while in its glow.")
  drive.waitUntilFree()
  drive.walk("left", "up", "up", "left")
  drive.press("up", 8)
  drive.press("a")
  drive.waitUntilFree("b")
  drive.expect(game.save.inventory.LAMP_OIL, 1, "the oil")

  drive.goTo("LANTERN_ISLE", 11, 4)
  local wild = meet(game, "LAMPET").enemy.mon
  wild.hp, wild.status = 1, "SLP"
  battles.command(game, "ITEM")
  drive.waitForScreen("BagMenu")
  menus.pickItem(game, "ULTRA_BALL")
  drive.waitForScreen("DexEntryMenu", "b")
  drive.wait(60)
  drive.capture("catalogue")
  drive.waitUntilFree("b")
  local party = game.save.party
  drive.expect(party[2].species, "LAMPET")

  party[2].hp, party[2].status = 1, nil
  menus.useItem(game, "LAMP_OIL")
  menus.pickMember(2)
  drive.waitUntilFree("b")
  drive.expect(party[2].hp, party[2].stats.hp, "its health")

  party[1], party[2] = party[2], party[1]
  game.overworld:queueScript({ { "start_battle", "wild", "LAMPET", 70 } })
  local battle = battles.await(game)
  battles.command(game, "FIGHT")
  drive.capture("battle")
  drive.press("b")
  battle.enemy.curMoves = { { id = "HARDEN_UP", pp = 99 } }
  battles.fight(game, "LAMP_FLARE", function() return battle.enemy.stages.accuracy == -1 end)
  drive.expect(battle.enemy.stages.accuracy, -1, "the dazzled one's aim")
  battle.enemy.mon.hp = 1
  drive.expect(battles.fight(game), "win")
  drive.waitUntilFree("b")

  drive.goTo("LANTERN_ISLE", 6, 6, "up")
  menus.save(game)
  drive.waitUntilFree("a")
end, function(game)
  menus.continue(game)
  drive.waitUntilFree()
  drive.expect(game.save.party[1].species, "LAMPET")
  talk(game, true)
  assert(menus.read(game):find("That makes 2.", 1, true))
  mods.remove("lantern-isle", "new-friends")
end, function(game)
  menus.continue(game)
  drive.waitForScreen("QuarantineReport")
  drive.capture("without-them")
  drive.waitUntilFree("b")
  drive.expect(#game.save.party .. " " .. game.save.party[1].species, "1 RIPPLIN")
  assert(game.overworld.map.id ~= "LANTERN_ISLE")
  drive.goTo("WISKET_TOWN", 8, 16, "down")
  drive.walk("down")
end)
