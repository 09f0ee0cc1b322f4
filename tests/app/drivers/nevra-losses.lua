-- arguments: --game=belmire --silent
-- Loses each battle that a script begins, and then wins it. A loss costs nothing but money: no flag of the story changes,
-- and whoever was fought still stands there.
local drive = require("lib.drive")
local road = require("lib.gen2.road")
local visits = require("lib.gen2.visits")
local ways = require("lib.gen2.ways")

-- Where the player wakes. The first object there would be the one that goes when a script means the first of its own map.
local BED = "SALTREACH_LAKE"

-- `at` is a cell beside whoever is asked, or the one from which a step in the direction `step` begins the scene.
local BATTLES = {
  { map = "ARDMOOR_GYM", at = { 5, 3 }, who = "SPRITE_KESTROW" },
  { map = "TUSKWELL_TOWN", at = { 16, 7 }, who = "SPRITE_RIVAL" },
  { map = "TUSKWELL_GYM", at = { 5, 3 }, who = "SPRITE_MELLIS" },
  { map = "LEAGUE_ROAD", at = { 11, 4 }, step = "right", who = "SPRITE_RIVAL" },
  { map = "LEAGUE_ROOM", at = { 4, 2 }, who = "SPRITE_ISMELDE" },
  { map = "OSMIRAS_CHAMBER", at = { 6, 7 }, who = "SPRITE_OSMIRA", shown = "EVENT_OSMIRA_ASLEEP" },
  { map = "PARK_WAY", at = { 14, 12 }, who = { 15, 12 } },
  { map = "PARK_WAY", at = { 33, 8 }, who = "SPRITE_BIG_DOZMUND" },
  { map = "GLYPHID_RUINS_CHAMBERS", at = { 2, 3 }, who = "SPRITE_SCUTTLOR", only = "belmire" },
  { map = "GLYPHID_RUINS_B1F", at = { 6, 4 }, who = "SPRITE_PYRROW" },
  { map = "SALTREACH_LAKE", at = { 4, 15 }, who = "SPRITE_NYMBREL", only = "belmire" },
  { map = "CHAMPIONS_ROOM", at = { 4, 9 }, step = "enter", who = "SPRITE_HESPER", ends = true },
  { map = "CROSS_WAY", at = { 2, 5 }, who = "SPRITE_OXA", shown = "EVENT_OXA_AWAY", ends = true },
}

local win = road.takeTurn

local function storyOf(game)
  local set = {}
  for name in pairs(game.world.flagNames.events) do
    if road.flag(name) then set[#set + 1] = name end
  end
  table.sort(set)
  return table.concat(set, " ")
end

local function meet(game, battle)
  if battle.step == "enter" then
    game.world:warpToMapId(battle.map, battle.at[1], battle.at[2])
    return road.settle()
  end
  drive.goTo(battle.map, battle.at[1], battle.at[2])
  if battle.step then return road.step(battle.step) end
  return road.talk(battle.map, battle.who, true)
end

return drive.script(function(game)
  visits.begin(game, { party = { { "TARNWARD", 100 } }, items = { WATERING_BOTTLE = 1 }, flags = {
    "EVENT_CHOSE_TARNLET", "EVENT_FIRST_PUZZLE_SOLVED", "EVENT_SECOND_PUZZLE_SOLVED", "EVENT_THIRD_PUZZLE_SOLVED", "EVENT_PYRROW_PUZZLE_SOLVED" } })
  game.world.vm.specials.currentMusic = function() return "Music_FluteChannel" end
  for _, battle in ipairs(BATTLES) do
    if not battle.only or battle.only == game.save.version then
      if battle.shown then road.setFlag(battle.shown, false) end
      local object = road.object(battle.map, battle.who)
      game.save.blackoutMap = BED
      if battle.step ~= "enter" then drive.goTo(battle.map, battle.at[1], battle.at[2]) end -- which may set flags
      local story, losses = storyOf(game), road.losses
      road.takeTurn = road.throwFight
      meet(game, battle)
      drive.expect(road.losses, losses + 1, "the count of losses to " .. object.sprite)
      drive.expect(game.world.map.id, BED, "where one wakes")
      drive.expect(#game.world.npcs > 0 and game.world.npcs[1].def.index, 1, "the first who is there after " .. object.sprite)
      drive.expect(storyOf(game), story, "the story after a loss to " .. object.sprite)
      assert(ways.isThere(game, object), object.sprite .. " is gone")
      road.takeTurn = win
      if not battle.ends then
        meet(game, battle)
        drive.expect(road.losses, losses + 1, "the count of losses to " .. object.sprite)
        assert(storyOf(game) ~= story, object.sprite .. " was beaten in vain")
      end
      print(object.sprite)
    end
  end
end)
