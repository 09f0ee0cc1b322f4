-- paces: normal
-- A player without a keyboard. The pad is one that the platform takes for real, so each press goes the whole way: from
-- the device through the run loop to the screen. That loop asks once a drawn frame, hence the normal pace.
local drive = require("lib.drive")
local ffi = require("ffi")

ffi.cdef([[
  int SDL_JoystickAttachVirtual(int type, int axes, int buttons, int hats);
  int SDL_JoystickDetachVirtual(int index);
  void* SDL_JoystickOpen(int index);
  int SDL_JoystickSetVirtualButton(void* joystick, int button, uint8_t down);
  int SDL_JoystickSetVirtualAxis(void* joystick, int axis, int16_t value);
]])

local GAMEPAD, LEFT_X, RIGHT_TRIGGER, FULL = 1, 0, 5, 32767
local BUTTONS = { a = 0, b = 1, back = 4, start = 6, leftshoulder = 9, dpup = 11, dpdown = 12 }

local function tilt(pad, axis, value)
  ffi.C.SDL_JoystickSetVirtualAxis(pad.handle, axis, value)
  drive.wait()
end

local function plugIn()
  local pad = { index = ffi.C.SDL_JoystickAttachVirtual(GAMEPAD, 6, 15, 0) }
  pad.handle = ffi.C.SDL_JoystickOpen(pad.index)
  assert(pad.handle ~= nil, "the pad cannot be plugged in")
  tilt(pad, RIGHT_TRIGGER, -FULL) -- where a trigger rests
  return pad
end

local function set(pad, down, ...)
  for _, button in ipairs({ ... }) do ffi.C.SDL_JoystickSetVirtualButton(pad.handle, BUTTONS[button], down) end
  drive.wait()
end

local function tap(pad, button)
  set(pad, 1, button)
  set(pad, 0, button)
end

return drive.script(function(game)
  drive.shrinkWindow()
  local pad = plugIn()
  drive.waitUntil(function() return drive.screen() == "TitleState" or tap(pad, "start") end, "the title")

  drive.newGame()
  local player = game.overworld.player
  local x, y = player.cellX, player.cellY
  tilt(pad, LEFT_X, FULL)
  drive.waitUntil(function() return player.moving end, "a step by the stick")
  tilt(pad, LEFT_X, FULL / 10) -- a worn stick never comes back to the very middle
  drive.wait(40)
  drive.expect(player.cellX, x + 1, "the column")

  tap(pad, "start")
  local menu = drive.waitForScreen("StartMenu")
  tap(pad, "dpdown")
  drive.expect(menu.index, 2, "the row after one press")
  tap(pad, "b")
  drive.waitUntilFree()

  tilt(pad, RIGHT_TRIGGER, FULL)
  tilt(pad, RIGHT_TRIGGER, -FULL)
  drive.expect(game.save.options.speedOverworld, 2, "the speed after one pull")
  tap(pad, "leftshoulder")
  drive.expect(game.save.options.speedOverworld, 1, "the speed")

  -- A second pad that lies on the sofa, with a worn stick of its own, takes nothing from the hand at the first.
  local other = plugIn()
  tilt(pad, LEFT_X, FULL)
  tilt(other, LEFT_X, FULL / 10)
  tap(other, "dpdown")
  tilt(other, LEFT_X, 0)
  drive.waitUntil(function() return player.cellX == x + 2 end, "a step beside a second pad")
  tilt(pad, LEFT_X, 0)
  ffi.C.SDL_JoystickDetachVirtual(other.index)
  drive.waitUntilFree()
  y = player.cellY

  set(pad, 1, "dpup")
  drive.waitUntil(function() return player.moving end, "a step by the cross")
  ffi.C.SDL_JoystickDetachVirtual(pad.index)
  drive.wait(40)
  drive.expect(player.cellY, y - 1, "the row where the cable came out")

  pad = plugIn()
  set(pad, 1, "a", "b", "start")
  set(pad, 1, "back") -- last: what is pressed beside it changes the display
  drive.waitForScreen("TitleState")
end)
