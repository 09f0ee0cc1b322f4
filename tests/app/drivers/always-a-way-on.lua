-- arguments: --game=corsel --silent
-- Whoever comes early, loses or takes the wrong arrow finds a way on, from the saves of older versions too.
local drive = require("lib.drive")
local road = require("lib.road")

local STRONG = { "KINDLUME", 60 }

return drive.script(function(game)
  road.begin(game)

  -- Two kinds were caught before the errand was over.
  road.pretend({ at = { "SORVALE_CITY", 19, 12 }, party = { { "BRAMBLIT", 8 }, { "SPARRIT", 5 } },
    items = { TOBRINS_PARCEL = 1 }, flags = { "EVENT_HAS_PARTNER", "EVENT_LAB_BATTLE_FOUGHT", "EVENT_PARCEL_PICKED_UP" } })
  game.save.objectToggles = { TOBRINS_LAB = { LAB_TOBRIN = true } }
  road.rest()
  road.talk("LAB_TOBRIN")
  road.go("FERN_ROAD")

  -- The duo has won, and stood in the passage ever after.
  road.pretend({ at = { "SCREE_ROAD", 29, 5 }, party = { STRONG } })
  game.save.objectToggles = { CORRIE_DEEPS = { CORRIE_VESKA = true, CORRIE_DORRIN = true } }
  road.heal()
  road.rest()
  road.beat("CORRIE_FROND_FOSSIL", "EVENT_FROND_FOSSIL_TAKEN", true)
  road.isHard = true
  road.trigger("CORRIE_DEEPS", 3, 5, "EVENT_CORRIE_DUO_BEATEN")
  road.isHard = false
  assert(road.losses > 0, "the duo was beaten at once")
  road.go("BROOK_ROAD")

  -- The keeper was beaten in a fight that a checkpoint had cut off from what follows it.
  road.pretend({ at = { "HIDEOUT_B4F", 13, 8 }, party = { STRONG } })
  game.save.defeatedTrainers = { HIDEOUT_B4F_obj_4 = true } -- him
  road.rest()
  road.talk("HIDEOUT_KEY_KEEPER")
  road.talk("HIDEOUT_KEY_BALL")
  assert(road.has("ELEVATOR_KEY"), "the lift's key is missing")

  -- The eighth gym's floor has carried the player to its right side.
  local badges = {}
  for badge in pairs(game.data.items) do badges[badge] = badge:find("BADGE$") and 1 end
  road.pretend({ at = { "SORVALE_CITY", 31, 8 }, party = { STRONG }, items = badges })
  road.goTo("SORVALE_GYM", 10, 12)
  road.step("up", "right", "right")
  drive.expect(drive.where(), "SORVALE_GYM 14 9", "where the arrows lead")
  road.rest()
  road.heal()

  -- All is sold and spent, and nobody is left to fight for money. The marsh pays for the park.
  road.pretend({ at = { "MARSH_ROAD", 7, 12 }, party = { { "PECKAROON", 28 } }, money = 0,
    flags = { "EVENT_MARSH_ROAD_TRAINER_0_BEATEN", "EVENT_MARSH_ROAD_TRAINER_1_BEATEN", "EVENT_MARSH_ROAD_TRAINER_2_BEATEN" } })
  road.heal()
  road.stroll("MARSH_ROAD", function()
    local mon = game.save.party[1]
    if mon.hp < mon.stats.hp / 2 then road.heal() end
    return game.save.money >= 500
  end)
end)
