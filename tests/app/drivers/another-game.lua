-- An old game lies in the slot, and a new one is begun. Whatever then writes a save asks first, or writes nothing: the old
-- one is still there, unless the player gave it up with a YES. And one that a mod begins in a scene has nothing of it.
local battles = require("lib.battles")
local beginner = require("lib.beginner")
local drive = require("lib.drive")
local menus = require("lib.menus")
local mods = require("lib.mods")
local places = require("lib.places")
local replacing = require("lib.replacing")
local road = require("lib.road")

local CENTER = "SORVALE_VOSKCENTER"

-- Each leads up to the question.
local WAYS = {
  { "save", function(game) menus.save(game) end },
  { "f1", function() drive.key("f1") end },
  { "box", function(game)
    places.goToComputer(game, CENTER)
    drive.waitUntil(function() return game.stack:top().items end, "the computer's menu", "a")
    for _, row in ipairs({ "KIRVANE BOXES", "CHANGE BOX", " BOX  3" }) do menus.choose(game, row) end
    menus.answer(game, true)
  end },
  { "trade", function(game)
    places.meet(game, CENTER, "LINKER")
    drive.press("a")
  end },
  { "hall-of-fame", function(game) game.overworld.runner:run({ { "record_hall_of_fame" } }) end, ending = "IntroMovie" },
  { "checkpoint", function(game)
    drive.waitUntilFree()
    game.save.wantsCheckpoint = true
  end },
}

return drive.script(function()
  mods.write("keeper", '"name": "Keeper", "games": ["gen1"]', [[
    local mod = ...
    mod.hooks:wrap("input.step", function(next, game, ...)
      if game.save.wantsCheckpoint then
        game.save.wantsCheckpoint = nil
        assert(not mod.checkpoints:ensureNormalSave(game, assert(mod.checkpoints:capture(game))))
      end
      return next(game, ...)
    end)
  ]])
  beginner.install()
end, function(game)
  road.begin(game)
  replacing.check(game, WAYS, function(money)
    road.pretend({ at = { CENTER, 8, 5 }, party = { { "KINDLET", 5 } }, money = money })
  end)

  replacing.begin()
  drive.key("f1")
  menus.answer(game, true)
  drive.waitUntilFree("b")
  beginner.check(game, "script.ended", function() game.overworld.runner:run({ { "record_hall_of_fame" } }) end)

  road.pretend({ at = { "BRACKWELL_GYM", 4, 12 }, party = { { "RIPPLIN", 90 } } })
  for _, npc in ipairs(game.overworld.npcs) do
    if npc.def.trainerClass and drive.isFree() then game.overworld:engageTrainer(npc) end
  end
  local battle = battles.await(game, "b")
  local first = battle.enemy.mon
  road.settle({}, function() return battle.enemy.mon ~= first end) -- the last one, who is worth the prize
  beginner.check(game, "battle.exp_gained", function()
    road.settle({}, function() return not game.beginsAt end)
  end)

  replacing.begin()
  menus.start()
  menus.choose(game, "QUIT")
  menus.answer(game, true)
  drive.waitForScreen("TitleState")
  replacing.expectOld()
  mods.remove("keeper")
end)
