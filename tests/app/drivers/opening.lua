-- A newcomer's first minutes: splash, title, speech and names, the bedroom; saving, quitting and coming back.
local drive = require("lib.drive")
local menus = require("lib.menus")

local function watchTheMovie(game)
  local movie = game.stack:top()
  drive.expect(movie.screenId, "IntroMovie")
  drive.capture("movie-copyright")
  for _, moment in ipairs({ { 2, 84, "star" }, { 2, 210, "rain" }, { 3, 250, "threat" }, { 3, 530, "lunge" } }) do
    local phase, step, name = unpack(moment)
    drive.waitUntil(function() return movie.phase > phase or movie.phase == phase and movie.timer >= step end, name)
    drive.capture("movie-" .. name)
  end
end

local function watchTheTitle()
  drive.waitForScreen("TitleState")
  for _, moment in ipairs({ { 16, "drop" }, { 26, "ribbon" }, { 30, "settled" }, { 218, "change" }, { 40, "second" } }) do
    drive.wait(moment[1])
    drive.capture("title-" .. moment[2])
  end
end

local function listen(game, speech, step, picture)
  drive.waitUntil(function() return speech.step == step end, picture, "a")
  drive.waitUntil(function() return game.stack:top().waiting or game.stack:top().done end, picture)
  drive.capture("speech-" .. picture)
end

local function listenUntilNames(game)
  drive.waitUntil(function() return game.stack:top().items end, "the names", "b")
end

local function meetTheProfessor(game, speech)
  drive.wait(10)
  drive.capture("speech-fade")
  listen(game, speech, 1, "welcome")
  listen(game, speech, 2, "demo")
  listenUntilNames(game)
  drive.capture("speech-names")
  menus.choose(game, "NEW NAME")
  for _, button in ipairs({ "a", "right", "a", "down", "right", "right", "a" }) do drive.press(button) end
  drive.capture("speech-naming")
  drive.press("start")
  listen(game, speech, 7, "rival")
  listenUntilNames(game)
  menus.choose(game, "CRISPIN")
  listen(game, speech, 10, "closing")
  drive.waitUntil(function() return speech.step == 11 end, "the shrinking", "a")
  for _, moment in ipairs({ { 4, "shrunk" }, { 30, "walker" }, { 50, "leaving" } }) do
    drive.wait(moment[1])
    drive.capture("speech-" .. moment[2])
  end
end

return drive.script(function(game)
  watchTheMovie(game)
  watchTheTitle()
  drive.expect(menus.labels(menus.title(game)), "NEW GAME, OPTION")
  drive.capture("title-menu")
  meetTheProfessor(game, menus.choose(game, "NEW GAME"))
  drive.waitUntilFree()
  drive.expect(drive.where(), "OXAS_ATTIC 3 6")
  drive.expect(game.save.player.name .. " " .. game.save.player.rival, "ABM CRISPIN")

  for _, way in ipairs({ "b", "start" }) do
    menus.start()
    drive.press(way)
    drive.expect(drive.screen(), "Overworld", "the screen after " .. way)
  end
  menus.start()
  drive.capture("start-menu")
  menus.choose(game, "BACK")
  drive.walk("right")
  menus.save(game, "save-question")
  drive.waitUntil(function() return game.stack:top().done end, "the good news")
  drive.capture("saved")
  drive.waitUntilFree("a")

  drive.walk("right")
  menus.start()
  menus.choose(game, "QUIT")
  menus.answer(game, false, "quit-question")
  drive.waitUntilFree()
  local menu = menus.start()
  drive.expect(menu.items[menu.index].label, "QUIT", "the row that the menu opens on")
  drive.press("a")
  menus.answer(game, true)
  drive.expect(drive.screen(), "TitleState")
end, function(game)
  drive.expect(menus.labels(menus.title(game)), "CONTINUE, NEW GAME, OPTION")
  drive.capture("title-menu-with-save")
  menus.choose(game, "CONTINUE")
  drive.capture("title-save")
  drive.press("b")
  menus.choose(game, "CONTINUE")
  drive.press("a")
  drive.waitUntilFree()
  drive.expect(game.save.player.name .. " in " .. drive.where(), "ABM in OXAS_ATTIC 4 6")

  -- Another game takes the place of this one only when the player says so a second time.
  local first = game.save.player.id
  drive.newGame()
  game.save.player.id = first + 1
  menus.save(game)
  menus.answer(game, false, "save-over")
  drive.waitUntilFree()
  drive.key("f2")
  drive.expect(game.save.player.id, first)

  game.save.inventory.SEA_GLASS = 2
  drive.key("f1")
end, function(game)
  menus.continue(game)
  drive.expect(table.concat(drive.waitForScreen("QuarantineReport").lines, "|"), "Items removed:| SEA_GLASS x2")
  drive.capture("load-report")
  drive.press("a")
  drive.waitUntilFree()
end)
