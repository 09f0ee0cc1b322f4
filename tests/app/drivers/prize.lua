-- arguments: --game=tulm
-- A purse from the diner, coins from the game hall, and one of the second edition's prizes.
local drive = require("lib.drive")
local road = require("lib.road")

return drive.script(function(game)
  road.begin(game)
  road.pretend({ at = { "TESSOCH_CITY", 18, 20 }, party = { { "KINDLORN", 25 } }, money = 2000 })
  road.talk("TESSOCH_DINER_LOSER")
  for _ = 1, 2 do road.talk("GAME_HALL_COIN_SELLER", true) end
  road.talk("GAME_HALL_GENTLEMAN")
  road.talk("TEXT_PRIZE_COUNTER_1", "PONDRIL L6", true)
  drive.expect(road.team(), "KINDLORN 25, PONDRIL 6", "the party with its prize")
  drive.expect(game.save.coins + game.save.money, 0, "what is left")
end)
