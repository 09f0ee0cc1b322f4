-- Continues whatever BatteryTest.cpp has imported, looks at the party and the boxes, and fights.
local battles = require("lib.battles")
local drive = require("lib.drive")
local menus = require("lib.menus")

local function open(game, screen)
  game.overworld:queueScript({ { "push_screen", screen } })
  return drive.waitForScreen(screen)
end

return drive.script(function(game)
  drive.shrinkWindow()
  menus.continue(game)
  drive.waitUntil(function() return game.overworld.map and game.stack.states[1] == game.overworld end, "the map", "b")
  drive.waitUntilFree("b")
  drive.goTo("OXAS_ATTIC", 3, 6)
  assert(#game.save.party > 0, "nobody is in the party")

  for position = 1, #game.save.party do
    menus.start()
    menus.choose(game, "KIRVANE")
    local party = menus.pickMember(position)
    drive.capture("party")
    drive.waitUntil(function() return party.subItems[party.subIndex].label == "STATS" end, "STATS", "down")
    drive.press("a")
    drive.waitForScreen("SummaryMenu")
    drive.wait(60)
    drive.capture("summary")
    drive.waitUntilFree("b")
  end

  game.save.party[6] = nil -- or nobody could be withdrawn
  open(game, "BoxMenu")
  drive.press("a")
  for _ = 1, 20 do drive.press("down") end
  drive.capture("box")
  drive.waitUntilFree("b")

  game.overworld:queueScript({ { "heal_party" }, { "start_battle", "wild", "NIBBIN", 2 } })
  local battle = battles.await(game)
  battles.attack(game)
  drive.capture("battle")
  -- What follows may be ninety levels, each with its texts.
  battles.fight(game, nil, function() return battle.enemy.mon.hp <= 0 end)
end)
