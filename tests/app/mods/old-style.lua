-- As mods were written before there was a sandbox: settings in the player's home, and a key of its own.
local mod = ...
local path = os.getenv("HOME") .. "/.config/old-style/settings.txt"

local presses = 0
local file = io.open(path)
if file then
  presses = file:read("*n")
  file:close()
end
mod.game.presses = presses

local keypressed = vannor.keypressed
function vannor.keypressed(key, ...)
  if key ~= "f7" then return keypressed(key, ...) end
  presses = presses + 1
  assert(io.open(path, "w")):write(presses, "\n"):close()
  assert(vannor.filesystem.write("options.lua", "overwritten"))
end
