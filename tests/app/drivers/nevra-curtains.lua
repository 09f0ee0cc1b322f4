-- arguments: --game=belmire
-- What frames the second generation's game: the opening, a call and a song from the gear, and the ending.
local drive = require("lib.drive")
local menus = require("lib.menus")
local road = require("lib.gen2.road")

local function opening(game)
  game:showCopyright()
  for _, id in ipairs({ "Gen2BelmireSplash", "Gen2BelmireIntro", "Gen2TitleState" }) do drive.waitForScreen(id) end
  drive.wait(60)
  drive.capture("title")
  drive.waitForScreen("Gen2MainMenu", "start")
  drive.waitForScreen("Gen2TobrinSpeech", "a")
  drive.waitUntil(function() return game.stack:top().items end, "the two children")
  menus.choose(game, "GIRL")
  drive.waitUntil(function() return game.stack:top().items end, "the names", "a")
  menus.choose(game, "LINNET")
  drive.waitUntilFree("b")
  drive.expect(game.save.player.name .. " " .. game.save.player.gender, "LINNET female", "the player")
end

local function gear(game)
  road.pretend({
    at = { "ARDMOOR_CITY", 5, 12 },
    party = { { "FERNYX", 30 }, { "PECKIT", 28 } },
    flags = { "ENGINE_DOZIRIVE", "ENGINE_PHONE_CARD", "ENGINE_RADIO_CARD", "ENGINE_FAR_RADIO_CARD" },
  })
  game.save.phoneContacts[1] = true
  drive.press("start")
  game:openStartMenuItem("dozirive")
  local card = drive.waitForScreen("Gen2Dozirive")
  for _, button in ipairs({ "right", "a", "a" }) do drive.press(button) end
  drive.waitUntil(function() return game.stack:top() ~= card end, "the mother's answer")
  drive.wait(60)
  drive.capture("call")
  road.settle({}, function() return game.stack:top() == card and not game.world.vm:running() end)
  drive.wait(2)

  for _, button in ipairs({ "right", "up", "up", "up", "up" }) do drive.press(button) end
  drive.waitUntilFree("b")
  drive.wait(60)
  drive.expect(game.world.vm.specials.currentMusic(), "Music_FluteChannel", "the song that plays on")
end

local function ending(game)
  game.world:warpToMapId("HALL_OF_FAME", 4, 7)
  drive.waitForScreen("Gen2HallOfFame", "b")
  drive.wait(100)
  drive.capture("hall")
  drive.waitForScreen("Gen2Credits", "b")
  drive.wait(100)
  drive.capture("credits")
  drive.waitForScreen("Gen2TitleState", "b")
  drive.waitUntilFree("a")
  drive.expect(game.world.map.id, "FERNWICK_TOWN", "the champion's spawn")
  drive.expect(#game.save.hallOfFame.teams[1].mons, 2, "the team in the roster")
end

return drive.script(function(game)
  road.begin(game)
  opening(game)
  gear(game)
  ending(game)
end)
