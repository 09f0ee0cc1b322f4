-- arguments: --game=corsel
-- The third edition's first minutes: its movie and title, the catch at the edge of town, the snatched ball, the follower.
local drive = require("lib.drive")
local menus = require("lib.menus")
local road = require("lib.road")

local function watchTheMovieAndTheTitle(game)
  local movie = game.stack:top()
  drive.expect(movie.screenId, "CorselIntro")
  for _, moment in ipairs({ { 620, "run" }, { 740, "leap" }, { 860, "close" } }) do
    drive.waitUntil(function() return movie.timer >= moment[1] end, moment[2])
    drive.capture("movie-" .. moment[2])
  end
  drive.waitForScreen("TitleState")
  drive.wait(110)
  drive.capture("title")
  menus.title(game)
  drive.capture("title-menu")
end

return drive.script(function(game)
  watchTheMovieAndTheTitle(game)
  road.begin(game)
  drive.newGame()
  road.trigger("WISKET_TOWN", 10, 0, "EVENT_STARTERS_OFFERED")
  drive.expect(#game.save.party, 0, "the size of the party after the professor's catch")
  road.approach("TOBRINS_LAB", { x = 7, y = 3 }, "up")
  road.pressA()
  drive.expect(drive.where() .. " " .. road.team() .. " " .. game.save.rivalStarter, "TOBRINS_LAB 5 3 BRAMBLIT 5 1")
  assert(not game.overworld.follower, "it has left its ball too soon")
  road.trigger("TOBRINS_LAB", 5, 6, "EVENT_LAB_BATTLE_FOUGHT")
  drive.expect(game.save.rivalStarter, road.losses == 0 and 2 or 3, "what the rival's monster will become")
  road.goTo("WISKET_TOWN", 9, 12)
  road.face("right")
  drive.press("a")
  drive.waitUntil(function() return game.overworld.emote end, "the follower's answer")
  drive.capture("follower")
  road.settle()
end)
