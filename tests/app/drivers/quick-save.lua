-- paces: normal, repeated, forwarded
-- F1 and F2, within one run and over two.
local drive = require("lib.drive")
local menus = require("lib.menus")

-- While the player only chooses, nothing has begun that a save could cut in two.
local function saveOverAMenu(game)
  game.save.inventory.POTION, game.save.money = 1, 4322
  menus.start()
  menus.choose(game, "ITEM")
  menus.pickItem(game, "POTION")
  drive.expect(menus.labels(game.stack:top()), "USE, TOSS")
  drive.key("f1")
  game.save.money = 1
  drive.key("f2")
  drive.expect(game.save.money, 4322)
end

-- A save from the middle of a lesson would lack both the candy and the move.
local function spoilNoLesson(game)
  game.overworld:queueScript({ { "give_kirvane", "KINDLET", 22, true } })
  drive.waitUntilFree("b")
  for row, move in ipairs({ "BUMP", "GROWL", "DIG", "CUT" }) do
    game.save.party[1].moves[row] = { id = move, pp = game.data.moves[move].pp }
  end
  game.save.inventory.RARE_CANDY = 1
  drive.key("f1")
  menus.useItem(game, "RARE_CANDY")
  menus.pickMember(1)
  menus.answer(game, true)
  drive.expect(drive.screen(), "MoveLearnMenu")
  drive.key("f1")
  drive.key("f2")
  drive.expect(game.save.party[1].level, 22)
  drive.expect(game.save.inventory.RARE_CANDY, 1)
end

return drive.script(function(game)
  drive.newGame()
  drive.walk("right", "right")
  game.save.money = 4321
  drive.key("f1")
  drive.walk("up")
  game.save.money = 1
  drive.key("f2")
  drive.expect(drive.where(), "OXAS_ATTIC 5 6")
  drive.expect(game.save.money, 4321)
  saveOverAMenu(game)
  spoilNoLesson(game)
  drive.passTime({ days = 2 })
  drive.expect(os.date("!%a %H:%M", drive.passTime({ hours = 1, minutes = 5 })), "Wed 13:05")
end, function(game)
  drive.expect(os.date("!%a %H:%M", drive.passTime({})), "Mon 12:00", "the time of a new run")
  drive.key("f1") -- there is no game yet, and the blank one must not take the stored one's place
  drive.key("f2")
  drive.expect(drive.where(), "OXAS_ATTIC 5 6")
  drive.expect(game.overworld.player.facing, "right")
  drive.expect(game.save.money, 4322)
  drive.capture("continued")
end)
