-- Calls all that it is given from its entry, when the game has no save, no world and no canvases yet.
local mod = ...
local game, calls = mod.game, 0

local function callAll(object)
  local names, class = {}, (getmetatable(object) or {}).__index
  for _, holder in ipairs({ object, type(class) == "table" and class or {} }) do
    for name, member in pairs(holder) do
      if type(member) == "function" and name ~= "restartWithMods" then names[#names + 1] = name end
    end
  end
  table.sort(names)
  for _, name in ipairs(names) do
    for _, given in ipairs({ {}, { 1, 1, 1, 1 }, { "escape" }, { "f1" }, { "f2" }, { {} }, { game, "StartMenu" } }) do
      pcall(object[name], object, unpack(given))
      pcall(object[name], unpack(given))
      calls = calls + 2
    end
  end
end

for _, object in pairs({ game, game.mods, mod.ui, mod.world, mod.battle, mod.checkpoints, mod.save, mod.input }) do
  callAll(object)
end
for _, name in ipairs({ "update", "draw", "keypressed", "mousepressed", "focus" }) do
  pcall(vannor[name], 1, 1, 1)
end
mod.cache:write("calls", tostring(calls))
