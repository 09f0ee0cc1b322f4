-- paces: normal, repeated, forwarded
-- F1 and F2, within one run and over two.
local drive = require("lib.drive")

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
  drive.passTime({ days = 2 })
  drive.expect(os.date("!%a %H:%M", drive.passTime({ hours = 1, minutes = 5 })), "Wed 13:05")
end, function(game)
  drive.expect(os.date("!%a %H:%M", drive.passTime({})), "Mon 12:00", "the time of a new run")
  drive.key("f1") -- there is no game yet, and the blank one must not take the stored one's place
  drive.key("f2")
  drive.expect(drive.where(), "OXAS_ATTIC 5 6")
  drive.expect(game.overworld.player.facing, "right")
  drive.expect(game.save.money, 4321)
  drive.capture("continued")
end)
