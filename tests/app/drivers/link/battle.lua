-- The host switches and then wins; the guest has to send out its second monster. With LINK_KILLED, the guest's process
-- ends in the second turn.
local battles = require("lib.battles")
local drive = require("lib.drive")
local link = require("lib.link")
local menus = require("lib.menus")

local PARTY = link.isHost and { { "NIBBIN", 30, "BUMP" }, { "KINDLUME", 60, "BUMP" } }
  or { { "PECKIT", 9, "BUMP" }, { "RIPPLIN", 8, "BUMP" } }
local killed = os.getenv("LINK_KILLED")

local function standing(battle)
  local hosts, guests = battle.playerParty, battle.enemyParty
  if not link.isHost then hosts, guests = guests, hosts end
  return ("%d %d / %d %d after %d"):format(hosts[1].hp, hosts[2].hp, guests[1].hp, guests[2].hp, battle.turnCount)
end

return drive.script(function(game)
  link.begin(game, PARTY)
  local before, screen = link.belongings(), link.meet("battle")
  function game:writeSave() error("a link battle saves") end
  if link.isHost then drive.press("a") end
  link.await(function() return battles.current(game) end, "the battle")
  local battle, replaced = battles.current(game), false

  link.await(function()
    local top = game.stack:top()
    if top == battle and battle.phase == "menu" then
      if battle.turnCount == 0 and link.isHost then
        battles.command(game, "PARTY")
        drive.waitForScreen("PartyMenu")
        menus.pickMember(2)
        drive.press("a")
      elseif killed and battle.turnCount == 1 and not link.isHost then
        link.hear("chosen")
        link.die()
      else
        battles.attack(game)
        if link.isHost then link.tell("chosen") end
      end
    elseif top.forceSwitch then
      replaced = true
      drive.press(top.index == 2 and "a" or "down")
    else
      drive.press("b")
    end
    return not battles.current(game)
  end, "the battle's end")

  link.leave(screen)
  drive.expect(link.belongings(), before, "the save")
  if killed then return drive.expect(battle.result, "draw", "the result") end
  drive.expect(battle.result, link.isHost and "win" or "lose", "the result")
  drive.expect(replaced, not link.isHost, "a replacement")
  assert(not link.isHost or battle.player.mon.species == "KINDLUME", "the host has not switched")
  link.tell(link.side, standing(battle))
  drive.expect(link.hear(link.isHost and "guest" or "host"), standing(battle), "the peer's view")
end)
