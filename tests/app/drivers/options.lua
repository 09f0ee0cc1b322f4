-- Every option is changed through its menu, and is still so after a restart.
local drive = require("lib.drive")
local menus = require("lib.menus")

-- The group, the row, the button, and what the row shows afterwards.
local CHANGES = {
  { "SPEED", "TEXT SPEED", "left", "SLOW" },
  { "SPEED", "OVERWORLD SPEED", "right", "2X" },
  { "SPEED", "BATTLE SPEED", "right", "2X" },
  { "SPEED", "MENU SPEED", "a", "2X" },
  { "VIDEO", "UI LAYOUT", "right", "DYNAMIC" },
  { "VIDEO", "SCREEN POS", "left", "TOP" },
  { "VIDEO", "MAX FPS", "left", "50" },
  { "GRAPHICS", "UI LETTERBOX", "left", "PALETTE" },
  { "AUDIO", "MUSIC VOL", "left", "6" },
  { "AUDIO", "SFX VOL", "left", "6" },
  { "AUDIO", "MUSIC FILTER", "left", "3X" },
  { "BATTLE OPTIONS", "BATTLE ANIMATION", "left", "OFF" },
  { "BATTLE OPTIONS", "BATTLE STYLE", "right", "SET" },
  { "BATTLE OPTIONS", "BATTLE LAYOUT", "right", "WIDE" },
  { "BATTLE OPTIONS", "BATTLE HUD", "right", "EXTENDED" },
  { "BATTLE OPTIONS", "BATTLE BG", "left", "WORLD", inTheEnd = "AUTO (FILL HUD)" },
  { "BATTLE OPTIONS", "BATTLE SIZE", "right", "FILL" },
  { "EXTRAS", "TILT", "right", "15" },
  { "EXTRAS", "ZOOM", "right", "IN1" },
  { "EXTRAS", "VOID FILL", "left", "BLACK" },
  { false, "PERFORMANCE", "right", "HIGH" },
  { false, "RULESET", "right", "modern_clean" },
  { false, "DATE FORMAT", "left", "YYYY-MM-DD" },
  { false, "TIME FORMAT", "left", "12 HOUR" },
  { "VIDEO", "FAITHFUL RATIO", "left", "4X" },
  { "VIDEO", "VIDEO MODE", "right", "BORDERLESS" },
}

local function visit(game, group, label, act)
  if group then menus.choose(game, group) end
  act(menus.pointAt(game.stack:top(), label))
  if group then drive.press("b") end
end

local function expectShown(game, row, shown) drive.expect(row.value(game), shown, row.label) end

local function pickAPalette(game)
  menus.choose(game, "GRAPHICS")
  drive.capture("options-page")
  local picker = menus.choose(game, "COLORS")
  drive.capture("palettes")
  for _, button in ipairs({ "a", "down", "right", "a", "right" }) do drive.press(button) end
  drive.expect(picker.view .. " " .. picker.index, "tiles 8")
  drive.capture("palette-grid")
  for _ = 1, 2 do drive.press("b") end
  drive.capture("options-in-palette")
  drive.press("b")
end

local function swapAAndB(game)
  local controls = menus.choose(game, "CONTROLS")
  drive.capture("controls")
  menus.choose(game, "A")
  drive.capture("controls-armed")
  drive.key("x")
  drive.expect(controls.items[5].right .. " " .. controls.items[6].right, "X/A Z/B")
  drive.press("start")
  menus.answer(game, false, "controls-reset")
  drive.key("x") -- still B, until the screen has closed
  drive.expect(drive.screen(), "OptionsMenu")
end

local function pad(game, ...)
  for _, button in ipairs({ ... }) do
    game:gamepadpressed(nil, button)
    game:gamepadreleased(nil, button)
    drive.wait()
  end
end

-- With nothing but the pad, which must never be left without its way back.
local function swapOnThePadAndUndoIt(game)
  menus.pointAt(game.stack:top(), "CONTROLS")
  pad(game, "a", "dpdown", "dpdown", "dpdown", "dpdown", "a", "b", "b")
  pad(game, "b", "dpdown", "dpdown", "dpdown", "dpdown")
  drive.expect(game.stack:top().items[5].right, "Z/B")
  pad(game, "back", "a", "a")
  drive.expect(game.stack:top().items[5].right, "Z/A")
  pad(game, "b")
  drive.expect(drive.screen(), "OptionsMenu")
end

local function expectEveryRowTried(options)
  local tried = { COLORS = true, CONTROLS = true, MODS = true } -- the last by mod-manager.lua
  tried["SHADER FX"], tried["SHADER FX 2"] = true, true -- by displays/presets.lua
  for _, change in ipairs(CHANGES) do tried[change[2]] = true end
  for _, row in ipairs(options.rows) do assert(tried[row.label], row.label .. " is not tried") end
end

return drive.script(function(game)
  drive.newGame()
  menus.start()
  expectEveryRowTried(menus.choose(game, "OPTION"))
  drive.capture("options")
  swapOnThePadAndUndoIt(game)
  swapAAndB(game)
  pickAPalette(game)
  for _, change in ipairs(CHANGES) do
    local group, label, button, shown = unpack(change)
    visit(game, group, label, function(row)
      assert(row.value(game) ~= shown, label .. " was so before")
      drive.press(button)
      expectShown(game, row, shown)
    end)
  end
  drive.key("z")
  drive.expect(drive.screen(), "StartMenu")
  drive.capture("start-menu-docked")
end, function(game)
  menus.title(game)
  menus.choose(game, "OPTION")
  for _, change in ipairs(CHANGES) do
    visit(game, change[1], change[2], function(row) expectShown(game, row, change.inTheEnd or change[4]) end)
  end
  menus.choose(game, "GRAPHICS")
  drive.key("x")
  local picker = drive.waitForScreen("PaletteScreen")
  drive.expect(picker.view .. " " .. picker.index, "tiles 7", "the chosen palette")
end)
