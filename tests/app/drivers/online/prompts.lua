-- Everything that the server says or asks of its own accord. Where it needs no answer, a nod tells it that it was read.
local drive = require("lib.drive")
local menus = require("lib.menus")
local online = require("lib.online")

return drive.script(function(game)
  local function hear(text)
    online.read(text)
    online.nod()
  end
  local function answer(yes, picture)
    online.awaitScreen()
    menus.answer(game, yes, picture)
  end
  local function pick(row, picture)
    online.await(function() return game.stack:top().items end, "a list", "b")
    if picture then drive.capture(picture) end
    for _ = 2, row do drive.press("down") end
    drive.press(row == 0 and "b" or "a")
  end
  local NOT_SAVED = "The server could not save that action. Move away and try again."

  online.begin(game, "WISKET_TOWN 12 13")
  online.nod()
  hear(NOT_SAVED)
  online.readBoth("Synchronizing with the server...", NOT_SAVED)
  online.nod()
  hear("That action can't start while you're moving or busy. Please try again.")
  hear("The player is no longer nearby.")

  answer(false, "quiz")
  hear("Wrong! Now see the guard.")
  hear("A switch, under the tea leaves! The first lock springs open!")
  hear("Nothing but peel. Oh no! The first lock has shut!")

  answer(true)
  hear("Received 50 coins!")
  drive.expect(game.save.coins, 50, "the coins")
  pick(2, "bets")
  hear("CHERRIES lined up! Scored 15 coins!")
  pick(0)
  hear("Maybe next time!")

  answer(false)
  hear("No thank you? Maybe next time!")
  answer(true)
  pick(1, "drinks")
  hear("OXA received TM13!")

  hear("¥50, thank you. Please don't feed the exhibits.")
  answer(true)
  hear("Received 30 SAFARI BALLs! Good luck!")
  drive.expect(game.save.safari.balls, 30, "the balls")
  answer(true)
  hear("Returned the SAFARI BALLs. Come again!")
  drive.expect(game.save.safari, nil, "the safari game")

  answer(true)
  drive.waitForScreen("PartyMenu", "b")
  drive.press("a")
  drive.waitForScreen("NamingScreen")
  drive.press("a")
  drive.press("start")
  online.await(function() return game.stack:top().isTextBox end, "the name")
  assert(menus.read(game):find("has been renamed"))
  online.nod()
end)
