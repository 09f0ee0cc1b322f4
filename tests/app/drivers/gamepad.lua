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
local index, pad

local function tilt(axis, value)
  ffi.C.SDL_JoystickSetVirtualAxis(pad, axis, value)
  drive.wait()
end

local function plugIn()
  index = ffi.C.SDL_JoystickAttachVirtual(GAMEPAD, 6, 15, 0)
  pad = ffi.C.SDL_JoystickOpen(index)
  assert(pad ~= nil, "the pad cannot be plugged in")
  tilt(RIGHT_TRIGGER, -FULL) -- where a trigger rests
end

local function set(down, ...)
  for _, button in ipairs({ ... }) do ffi.C.SDL_JoystickSetVirtualButton(pad, BUTTONS[button], down) end
  drive.wait()
end

local function tap(button)
  set(1, button)
  set(0, button)
end

return drive.script(function(game)
  drive.shrinkWindow()
  plugIn()
  drive.waitUntil(function() return drive.screen() == "TitleState" or tap("start") end, "the title")

  drive.newGame()
  local player = game.overworld.player
  local x, y = player.cellX, player.cellY
  tilt(LEFT_X, FULL)
  drive.waitUntil(function() return player.moving end, "a step by the stick")
  tilt(LEFT_X, FULL / 10) -- a worn stick never comes back to the very middle
  drive.wait(40)
  drive.expect(player.cellX, x + 1, "the column")

  tap("start")
  local menu = drive.waitForScreen("StartMenu")
  tap("dpdown")
  drive.expect(menu.index, 2, "the row after one press")
  tap("b")
  drive.waitUntilFree()

  tilt(RIGHT_TRIGGER, FULL)
  tilt(RIGHT_TRIGGER, -FULL)
  drive.expect(game.save.options.speedOverworld, 2, "the speed after one pull")
  tap("leftshoulder")
  drive.expect(game.save.options.speedOverworld, 1, "the speed")

  set(1, "dpup")
  drive.waitUntil(function() return player.moving end, "a step by the cross")
  ffi.C.SDL_JoystickDetachVirtual(index)
  drive.wait(40)
  drive.expect(player.cellY, y - 1, "the row where the cable came out")

  plugIn()
  set(1, "a", "b", "start", "back")
  drive.waitForScreen("TitleState")
end)
