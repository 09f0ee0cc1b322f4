-- Three players. The host beats the guest while the third, who has a bye, looks on; in the final the third lets the
-- clock run out while the guest looks on.
local battles = require("lib.battles")
local drive = require("lib.drive")
local link = require("lib.link")

local PARTIES = { host = { "KINDLUME", 60, "BUMP" }, guest = { "PECKIT", 5, "BUMP" }, third = { "QUIB", 60, "BUMP" } }
local RESULTS = { host = "win win", guest = "lose ended", third = "hostWin lose" }

return drive.script(function(game)
  link.begin(game, { PARTIES[link.side] })
  local before = link.belongings()
  link.choose(link.open(), 3)
  local screen = game.stack:top()
  link.choose(screen, link.isHost and 1 or 2)
  if link.isHost then
    for _, button in ipairs({ "left", "left", "start" }) do drive.press(button) end
    link.await(function() return screen.code end, "a code")
    link.tell("for guest", screen.code)
    link.await(function() return #screen.roster == 2 end, "the guest")
    link.tell("for third", screen.code)
    link.await(function() return #screen.roster == 3 end, "the third")
    drive.press("a")
  else
    link.enterCode(link.hear("for " .. link.side))
    drive.press("a")
  end

  local fought = {}
  link.await(function()
    local battle = battles.current(game)
    if battle and battle ~= fought[#fought] then fought[#fought + 1] = battle end
    if not battle then return screen.stage == "done" end
    if battle.phase == "menu" and link.side ~= "third" then battles.attack(game) end
    if battle.phase == "menu" and not battle.shown then battle.shown = not drive.capture("clock") end
    if battle.phase == "messages" then drive.press("b") end
  end, "the tournament's end")

  drive.expect(#fought, 2, "the number of matches")
  drive.expect(fought[1].result .. " " .. fought[2].result, RESULTS[link.side], "the results")
  drive.expect(screen.champion, "HOST", "the champion")
  assert(screen.bracket.rounds[1].matches[2].bye, "the third has had no bye")
  drive.press("a")
  link.leave(screen)
  drive.expect(link.belongings(), before, "the save")
end)
