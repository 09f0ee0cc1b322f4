-- arguments: --game=orvo --silent
-- The second generation from the opening notice to the credits by the buttons alone, and on from the champion's spawn.
-- It never trains: whoever stands on the way is all that it fights. STARTER chooses the partner.
-- With HARD_WAY=1 it first loses to each rival, leader and member of the league. With NAMES=1 everything is called
-- something else than usual, and no id may be shown.
local drive = require("lib.drive")
local player = require("lib.gen2.player")
local road = require("lib.gen2.road")

local BALLS = { EMBLAMB = { 6, 3 }, TARNLET = { 7, 3 }, FERNYX = { 8, 3 } }

local FEARED = { "RIVAL1", "KESTROW", "MELLIS", "RIVAL2", "ISMELDE", "CHAMPION" }

-- The clock goes with the play, so that people ring.
local function letTimePass(game)
  local stride, passed = road.stride, 0
  function road.stride(way)
    local played = game.save.playTime.hours * 60 + game.save.playTime.minutes
    if played > passed then drive.passTime({ minutes = played - passed }) end
    passed = played
    return stride(way)
  end
end

local function arrive(town)
  road.go(town)
  road.heal()
  player.shop()
  player.report()
end

local function throughTheOpening(game)
  game:showCopyright()
  drive.waitForScreen("Gen2CopyrightSplash")
  for _, id in ipairs({ "Gen2TitleState", "Gen2MainMenu", "Gen2TobrinSpeech", "Gen2NamePick" }) do drive.waitForScreen(id, "a") end
  drive.press("down")
  drive.waitUntil(drive.isFree, "the bedroom", "a")
  drive.expect(drive.where(), "PLAYERS_HOUSE_2F 3 3")
end

local function toTheFirstBadge()
  road.go("PLAYERS_HOUSE_1F", "FERRANDS_LAB")
  road.talk("FERRANDS_LAB", BALLS[os.getenv("STARTER") or "TARNLET"], true)
  player.clear("HERON_WAY")
  assert(road.flag("EVENT_HERON_WAY_DUEL"), "the rival has not come")
  road.talk("HERON_WAY", { 20, 6 }, true)
  arrive("ARDMOOR_CITY")
  player.clear("ARDMOOR_GYM")
  road.heal()
  player.beat("ARDMOOR_GYM", "SPRITE_KESTROW", "ENGINE_KITEBADGE")
  player.give("LUCKY_EGG", 1)
end

local function throughTheWood(game)
  arrive("ARDMOOR_CITY")
  player.clear("ALDER_WAY")
  road.talk("ALDER_WAY", "SPRITE_OLD_MAN")
  player.teach("TM_HEADBUTT")
  player.clear("ALDER_WOOD")
  road.talk("ALDER_WOOD", { 5, 5 })
  assert(game.save.roamers[1].map, "nothing roams")
  road.talk("ALDER_WOOD", "SPRITE_HIKER")
  player.recruit("CUT", "ALDER_WAY")
  player.teach("HM_CUT")
  arrive("ARDMOOR_CITY")
end

local function throughTheCave()
  player.clear("MILL_WAY")
  road.talk("MILL_WAY", "SPRITE_COOK")
  player.recruit("FLASH", "MILL_WAY")
  player.teach("HM_FLASH")
  player.recruit("STRENGTH", "MILL_WAY")
  player.recruit("FLY", "MILL_WAY")
  road.talk("MILL_WAY", "SPRITE_MOTHER")
  road.go("WHISPER_CAVE")
  drive.capture("cave-dark")
  player.useMove("FLASH")
  drive.capture("cave-lit")
  player.clear("WHISPER_CAVE")
  road.talk("WHISPER_CAVE", { 10, 4 })
  player.teach("HM_STRENGTH")
  road.talk("WHISPER_CAVE", "SPRITE_BOULDER", true)
  for _, push in ipairs({ { 11, 5, "right" }, { 12, 5, "right" }, { 14, 6, "up" }, { 14, 5, "up" }, { 13, 3, "right" }, { 14, 3, "right" } }) do
    road.goTo("WHISPER_CAVE", push[1], push[2])
    road.step(push[3])
  end
  drive.waitUntil(function() return road.flag("EVENT_BOULDER_FELL") end, "the boulder's fall")
  road.settle()
  road.step("right", "right")
  drive.expect(drive.where(), "WHISPER_CAVE_B1F 10 5", "where one falls")
  -- Only who stands by the stream sees that it can be crossed.
  player.persist("TUSKWELL_TOWN", function() road.go("WHISPER_CAVE_B1F") end)
end

local function toTheSecondBadge()
  arrive("TUSKWELL_TOWN")
  player.beat("TUSKWELL_TOWN", "SPRITE_RIVAL", "EVENT_TUSKWELL_RIVAL_GONE")
  road.heal()
  player.clear("TUSKWELL_GYM")
  player.beat("TUSKWELL_GYM", "SPRITE_MELLIS", "ENGINE_HONEYBADGE")
  arrive("TUSKWELL_TOWN")
  player.teach("HM_FLY")
  road.go("TUSKWELL_TOWN")
  player.fly("SALTREACH_LAKE")
end

local function overTheLake()
  road.heal()
  player.recruit("WATERFALL", "SALTREACH_LAKE")
  player.teach("HM_SURF")
  road.talk("SALTREACH_LAKE", "SPRITE_MOTHER")
  player.teach("HM_WHIRLPOOL")
  player.clear("SALTREACH_LAKE")
  road.heal()
  road.talk("SALTREACH_LAKE", "SPRITE_BLACKBELT")
  drive.capture("falls")
  player.teach("HM_WATERFALL")
  player.persist("VALDRA_PLATEAU", function()
    if not road.flag("EVENT_ROAD_POTION_GONE") then road.talk("LEAGUE_ROAD", { 2, 15 }) end
    road.talk("LEAGUE_ROAD", "SPRITE_SCIENTIST")
  end)
end

-- Somebody has rung by now, or does so in the next hours.
local function awaitCall()
  for _ = 1, 200 do
    if road.rings.PIP then return end
    drive.passTime({ minutes = 4 })
    if road.stride("left") or road.stride("right") then road.settle() end
  end
  error("nobody rings")
end

local function toTheCredits()
  road.talk("VALDRA_PLATEAU", "SPRITE_OLD_MAN")
  awaitCall()
  player.persist("HALL_OF_FAME", function()
    arrive("VALDRA_PLATEAU")
    player.beat("LEAGUE_ROOM", "SPRITE_ISMELDE", "EVENT_BEAT_ISMELDE")
    player.patchUp()
  end, "Gen2HallOfFame")
  player.report()
  drive.waitForScreen("Gen2Credits", "a")
  drive.waitForScreen("Gen2TitleState", "a")
end

local LEGS = { throughTheOpening, toTheFirstBadge, throughTheWood, throughTheCave, toTheSecondBadge, overTheLake, toTheCredits }

return drive.script(function(game)
  if os.getenv("NAMES") == "1" then require("lib.names").disguise(game) end
  player.begin(game)
  letTimePass(game)
  local feared = os.getenv("HARD_WAY") and FEARED or {}
  player.loseOnceTo(feared)
  for _, leg in ipairs(LEGS) do leg(game) end
  for _, class in ipairs(feared) do assert(player.lostTo[class], "no fight was lost to " .. class) end
end, function(game)
  player.begin(game)
  game:showMainMenu()
  drive.waitForScreen("Gen2MainMenu")
  drive.waitUntil(drive.isFree, "the stored game", "a")
  drive.expect(drive.where(), "FERNWICK_TOWN 5 6", "where a champion goes on")
  drive.expect(#game.save.hallOfFame.teams, 1, "the count of teams")
  road.talk("FERRANDS_LAB", "SPRITE_FERRAND")
  assert(road.has("LEFTOVERS"), "the professor has not thanked")
  assert(road.pressA():find("stranger"), "the professor has not heard")
  road.talk("PLAYERS_HOUSE_1F", "SPRITE_MOTHER", false, true)
  assert(game.save.mom.active, "there is no bank")
end)
