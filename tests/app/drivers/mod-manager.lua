-- The mod manager over the samples and one that can't be switched on: two are switched off, an option is changed and a profile is
-- kept, and all of it holds after a restart. Then the first profile brings the old setup back.
local drive = require("lib.drive")
local menus = require("lib.menus")
local mods = require("lib.mods")

local function press(buttons, picture)
  for button in buttons:gmatch("%S+") do drive.press(button) end
  if picture then drive.capture(picture) end
end

local function running(game) return table.concat(game.modStatus.order, " ") end

return drive.script(function()
  mods.install("field-notes", "lantern-isle", "new-friends")
  mods.write("wreck", [["name": "Wreck", "category": "TOOLS", "github": "some_one/wreck", "experimental": true,
    "permissions": ["engine_internals", "steps"], "dependencies": ["field-notes@>=2.0.0 <3.0.0"] ]])
end, function(game)
  drive.newGame()
  menus.start()
  local options = menus.choose(game, "OPTION")
  drive.expect(menus.pointAt(options, "MODS").value(game), "4 INSTALLED")
  press("a", "list")
  drive.expect(drive.screen(), "ManagerState")

  press("down a", "detail")
  press("select", "cascade")
  press("a b down a down a", "options")
  press("a b b down select", "experiment")
  press("a", "blocked")
  press("a a down a", "permissions")
  press("b up up", "detail-scrolled")
  press("b right", "profiles")
  press("down a a start down down a", "exported")
  press("down a", "imported")
  press("left start", "apply")
  drive.key("f10")
  drive.expect(game.stack:top(), options, "the screen below the manager")
  drive.expect(running(game), "field-notes lantern-isle new-friends")
end, function(game)
  drive.expect(running(game), "field-notes")
  drive.expect(game.mods.modOptions["field-notes"].newestFirst, false, "the diary's option")
  local names = {}
  for at, profile in ipairs(game.save.options.modProfiles) do names[at] = profile.name end
  drive.expect(table.concat(names, ", "), "PROFILE 1, A, A2")
  drive.key("f10")
  press("right a left", "staged")
  drive.expect(game.save.options.activeProfile, "PROFILE 1")
end, function(game)
  drive.expect(running(game), "field-notes lantern-isle new-friends")
  game.mods.errors[1] = "wreck: mods/wreck/main.lua:12: attempt to index field 'wild_encounter_tables_by_map' (a nil "
    .. "value) while moving ROUTE_1 -> ROUTE_2, with a story long enough to need more than the one page that there is"
  drive.key("f10")
  press("left", "errors")
  press("up", "errors-end")
end)
