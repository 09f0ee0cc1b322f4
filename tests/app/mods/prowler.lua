-- Gives `game.prowl()`: every table and function that a mod can read its way to, each with a path that leads there.
local mod = ...

local MODULES = { "src.mods.Semver", "src.audio.ChipAsm", "src.kirvane.Stats", "src.core.Logger" }
local LAZY = { "world", "battle", "game", "ui" }
local SERVICES = { "graphics", "image", "audio", "keyboard", "mouse", "joystick", "timer", "window", "filesystem",
                   "system", "event" }

mod.game.prowl = function()
  local reached, waiting = {}, {}
  local function reach(value, path)
    if (type(value) ~= "table" and type(value) ~= "function") or reached[value] then return end
    reached[value] = path
    if type(value) == "table" then waiting[#waiting + 1] = value end
  end
  local function read(from, key)
    local ran, value = pcall(function() return from[key] end)
    if ran then reach(value, reached[from] .. "." .. tostring(key)) end
  end

  reach(mod, "mod")
  reach(_G, "_G")
  reach(vannor, "vannor")
  for _, name in ipairs(LAZY) do read(mod, name) end
  for _, name in ipairs(SERVICES) do read(vannor, name) end
  for _, name in ipairs(MODULES) do reach(require(name), name) end
  reach(mod.ui.Menu.new(mod.game, {}), "menu")
  reach(mod.ui.TextBox.new(mod.game, "text"), "box")

  local at = 1
  while waiting[at] do
    local each = waiting[at]
    for key in next, each do
      reach(key, reached[each] .. ".<key>")
      read(each, key)
    end
    -- A metatable comes as a copy, but it tells under which keys the originals are.
    local _, meta = pcall(getmetatable, each)
    while type(meta) == "table" and type(meta.__index) == "table" do
      for key in next, meta.__index do read(each, key) end
      meta = getmetatable(meta.__index)
    end
    at = at + 1
  end
  return reached
end
