-- paces: normal, repeated, forwarded
-- From the first fight in the grass to the first badge, a loss, and all of it still so tomorrow.
local battles = require("lib.battles")
local drive = require("lib.drive")
local menus = require("lib.menus")

local function knows(mon, move)
  for _, slot in ipairs(mon.moves) do
    if slot.id == move then return true end
  end
  return false
end

-- On the starters' curve.
local function bringCloseTo(mon, level)
  mon.exp = math.floor(6 * level ^ 3 / 5) - 15 * level ^ 2 + 100 * level - 140 - 1
end

local function meetAWildOne(game)
  drive.goTo("CRESS_LANE", 10, 26, "up")
  for _ = 1, 200 do
    drive.walk(game.overworld.player.cellY == 26 and "up" or "down")
    if not drive.isFree() then return battles.await(game) end
  end
  error("nothing lives in the grass")
end

local function winAndForgetAMove(game)
  local partner = game.save.party[1]
  bringCloseTo(partner, 17)
  meetAWildOne(game)
  battles.fight(game, nil, function() return game.stack:top().choice end)
  menus.answer(game, true)
  drive.waitForScreen("MoveLearnMenu")
  drive.capture("forgetting")
  drive.press("a")
  drive.expect(battles.fight(game), "win")
  drive.waitUntilFree()
  drive.expect(partner.level .. " " .. partner.moves[1].id, "17 QUICK_ATTACK")
end

local function catchOne(game)
  local balls, wild = game.save.inventory.ULTRA_BALL, meetAWildOne(game).enemy.mon
  repeat
    battles.command(game, "ITEM")
    drive.waitForScreen("BagMenu")
    drive.capture("bag-in-battle")
    menus.pickItem(game, "ULTRA_BALL")
    balls = balls - 1
    local battle = battles.current(game)
  until battles.fight(game, nil, function() return battle.phase == "menu" end)
  drive.waitUntilFree()
  drive.expect(game.save.party[2], wild, "the second member")
  drive.expect(game.save.inventory.ULTRA_BALL, balls, "the count of balls")
end

local function switchAndEvolve(game)
  local party = game.save.party
  party[1], party[2] = party[2], party[1]
  bringCloseTo(party[2], 21)
  local battle = meetAWildOne(game)
  battles.command(game, "PARTY")
  menus.pickMember(2)
  drive.press("a")
  battles.fight(game, nil, function() return party[2].species == "RIPPLARN" end)
  drive.expect(battle.player.mon, party[2], "who fought")
  drive.capture("evolved")
  drive.waitUntilFree("a")
  assert(knows(party[2], "SEISMIC_TOSS"), "the new form has not learnt its move")
  party[1], party[2] = party[2], party[1]
end

local function beSeen(game)
  local money = game.save.money
  drive.goTo("CRESS_LANE", 5, 16, "up")
  drive.walk("up")
  drive.capture("seen")
  battles.await(game, "a")
  drive.expect(battles.fight(game, "SPLATTER"), "win")
  drive.waitUntilFree()
  assert(game.save.money > money and game.overworld:trainerDefeated(game.overworld:npcByIndex(1)), "no prize")
end

local function challenge(game, map, x, y, facing)
  drive.goTo(map, x, y, facing)
  battles.await(game, "a")
  return battles.fight(game, "SPLATTER")
end

local function expectTheRewards(game)
  local save = game.save
  assert(save.inventory.BOULDERBADGE == 1 and save.inventory.TM_BIDE == 1, "no badge, or no machine")
  drive.expect(drive.where() .. " " .. save.party[1].species .. " " .. #save.party, "WISKET_TOWN 5 6 RIPPLARN 2")
  assert(save.party[1].hp == save.party[1].stats.hp and save.party[2].hp > 0, "not healed")
end

local function lose(game)
  local party, money = game.save.party, game.save.money
  party[1].hp, party[1].stats.attack, party[2].hp = 1, 1, 0
  for _, slot in ipairs(party[1].moves) do slot.pp = 0 end
  drive.expect(challenge(game, "CRESS_LANE", 13, 4, "down"), "lose")
  drive.waitUntilFree()
  drive.expect(game.save.money, math.floor(money / 2), "the money")
end

return drive.script(function(game)
  drive.shrinkWindow()
  if os.getenv("DRIVE_PACE") ~= "repeated" then drive.drawOnlyEvery(100) end
  drive.newGame()
  game.save.options.textSpeed = 1
  game.overworld:queueScript({ { "give_kirvane", "RIPPLIN", 16, true }, { "give_item", "ULTRA_BALL", 30 } })
  drive.waitUntilFree("b")
  game.save.party[1].moves[1], game.save.party[1].moves[4] = game.save.party[1].moves[4], game.save.party[1].moves[1]
  winAndForgetAMove(game)
  catchOne(game)
  switchAndEvolve(game)
  beSeen(game)
  drive.expect(challenge(game, "BRACKWELL_GYM", 10, 1, "left"), "win")
  drive.waitUntil(function() return game.stack:top().done end, "the badge")
  drive.capture("badge")
  drive.waitUntilFree("b")
  lose(game)
  expectTheRewards(game)
  menus.save(game)
  drive.waitUntilFree("a")
end, function(game)
  menus.continue(game)
  drive.waitUntilFree()
  expectTheRewards(game)
  drive.goTo("CRESS_LANE", 5, 16, "up")
  drive.walk("up")
  assert(drive.isFree(), "a beaten trainer comes again")
end)
