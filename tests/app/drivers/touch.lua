-- A player with nothing but fingers: from the title into the town and through a save, on the pad and then on the shipped
-- skin. The library's presses become touches of wherever that button is found on the screen.
local drive = require("lib.drive")
local menus = require("lib.menus")

local WIDTH, HEIGHT = 1024, 768
local WAYS = { up = { 0, -1 }, down = { 0, 1 }, left = { -1, 0 }, right = { 1, 0 } }

local function placesOnPad(pad)
  local zones, places = pad:layout(), {}
  for name, zone in pairs(zones) do places[name] = { zone.cx, zone.cy } end
  for name, way in pairs(WAYS) do
    places[name] = { zones.dpad.cx + way[1] * zones.dpad.w / 3, zones.dpad.cy + way[2] * zones.dpad.w / 3 }
  end
  return places
end

local function placesOnSkin(pad)
  local sums, places = {}, {}
  for x = 0, WIDTH, 16 do
    for y = 0, HEIGHT, 16 do
      local bind = pad:hitTest(x, y) or "nothing"
      local sum = sums[bind] or { 0, 0, 0 }
      sums[bind] = { sum[1] + x, sum[2] + y, sum[3] + 1 }
    end
  end
  for bind, sum in pairs(sums) do places[bind] = { sum[1] / sum[3], sum[2] / sum[3] } end
  return places
end

local function useFingers(game, skin)
  local pad = game.touchControls
  pad.active = true -- as on a phone
  assert(pad:ensureImages())
  game.save.options.touchControls.skin = skin
  game:applyOptions()
  game:writeOptions()
  local places = (skin and placesOnSkin or placesOnPad)(pad)
  function drive.hold(name)
    game:touchpressed(name, unpack(places[name]))
  end
  function drive.release(name) game:touchreleased(name, unpack(places[name])) end
end

local function capturePressing(name, ...)
  for _, button in ipairs({ ... }) do drive.hold(button) end
  drive.capture(name)
  for _, button in ipairs({ ... }) do drive.release(button) end
end

local function playIntoTown(game)
  menus.title(game)
  menus.choose(game, "NEW GAME")
  for _ = 1, 2 do
    drive.waitUntil(function() return game.stack:top().items end, "a choice of names", "a")
    local names = game.stack:top()
    menus.choose(game, names.items[2].label)
    drive.waitUntil(function() return game.stack:top() ~= names end, "the name")
  end
  drive.waitUntilFree("a")
  for _, leg in ipairs({ { "left", 3 }, { "down", 1 }, { "right", 1 }, { "down", 3 }, { "right", 7 }, { "down", 2 } }) do
    for _ = 1, leg[2] do drive.walk(leg[1]) end
  end
  drive.waitUntilFree()
  drive.expect(game.overworld.map.id, "WISKET_TOWN")
end

local function saveAndComeBack(game, overAnother)
  local where = drive.where()
  menus.save(game)
  if overAnother then menus.answer(game, true) end
  drive.waitUntilFree("a")
  game:returnToTitle()
  menus.continue(game)
  drive.waitUntilFree()
  drive.expect(drive.where(), where)
end

return drive.script(function(game)
  useFingers(game)
  playIntoTown(game)
  saveAndComeBack(game)
  capturePressing("pad", "down", "b")
end, function(game)
  useFingers(game, "tidepool")
  playIntoTown(game)
  drive.walk("down")
  saveAndComeBack(game, true)
  drive.press("menu_toggle")
  drive.press("menu_toggle")
  drive.press("b")
  drive.expect(drive.screen(), "Overworld", "the screen under the one menu")
  capturePressing("skin", "down", "b")
end)
