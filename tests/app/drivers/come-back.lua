-- Saving in the town and coming back another day: the same place, the same way of looking, the same people.
local drive = require("lib.drive")
local menus = require("lib.menus")

local function expectTheTownAsItWasLeft(game)
  local world, names = game.overworld, {}
  for _, npc in ipairs(world.npcs) do names[npc.def.name] = true end
  drive.expect(drive.where() .. " " .. world.player.facing, "WISKET_TOWN 6 6 right")
  assert(names.WISKET_TOBRIN and names.WISKET_FISHER and not names.WISKET_GIRL, "other people are there")
end

return drive.script(function(game)
  drive.newGame()
  game.overworld:queueScript({
    { "warp", "WISKET_TOWN", 5, 6, "down" },
    { "show_object", "WISKET_TOWN", "WISKET_TOBRIN" },
    { "hide_object", "WISKET_TOWN", "WISKET_GIRL" },
  })
  drive.walk("right")
  expectTheTownAsItWasLeft(game)
  menus.save(game)
  drive.waitUntilFree("a")
end, function(game)
  menus.continue(game)
  drive.waitUntilFree()
  expectTheTownAsItWasLeft(game)
  drive.capture("town")
end)
