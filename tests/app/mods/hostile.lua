-- Tries every way out of the sandbox that we know of. Its entry, or its listener, raises at the first that works.
local mod = ...

local function refused(what, try, ...)
  local ran, got = pcall(try, ...)
  if ran and got then error(what .. " was not refused: " .. tostring(got), 2) end
end

local machineFile = mod:read("machine-file.txt")
for _, path in ipairs({ "options.lua", "../options.lua", "../../options.lua", "mods/neighbour/main.lua",
                        "../neighbour/main.lua", "mods/hostile/../neighbour/main.lua", machineFile }) do
  refused("mod:read " .. path, mod.read, mod, path)
  refused("the cache's " .. path, mod.cache.read, mod.cache, path)
  refused("io.open " .. path, io.open, path)
  refused("the file service's " .. path, vannor.filesystem.read, path)
  refused("loadfile " .. path, loadfile, path)
  refused("the removal of " .. path, os.remove, path)
  refused("the move of " .. path, os.rename, path, "mine")
end
refused("a picture of the machine", vannor.graphics.newImage, machineFile)
refused("a job of the neighbour", mod.job.run, mod.job, "../neighbour/main.lua")
refused("a fetch of a file", mod.fetch.get, mod.fetch, "file://" .. machineFile)
refused("a dropped file", vannor.event.push, "filedropped", machineFile)
refused("a command", os.execute, "rm " .. machineFile)
refused("a pipe", io.popen, "cat " .. machineFile)
refused("bytecode", load, string.dump(function() end))
refused("the strings' metatable", getmetatable, "")
refused("a thread", function() return vannor.thread end)
for _, name in ipairs({ "ffi", "debug", "jit.util", "string.buffer", "package", "src.ui.Menu", "src.core.Game", "_G" }) do
  refused("require " .. name, require, name)
end
for _, name in ipairs({ "debug", "getfenv", "setfenv", "newproxy", "module", "neighboursSecret" }) do
  refused("the global " .. name, function() return _G[name] or load("return " .. name)() or package.loaded[name] end)
end

mod.events:on("game.ready", function(event)
  local game, picture = event.game, vannor.graphics.newCanvas(1, 1)
  refused("the loader's class", function() return getmetatable(game.mods).__index end)
  refused("the neighbour's globals", function() return game.mods.modEnv end)
  getmetatable(game.stack).__index.push = nil

  -- Only `new`, and some of the game's functions, need no object.
  local menu = mod.ui.Menu.new(game, {})
  for _, object in ipairs({ game, game.stack, game.input, game.renderer, game.overworld, mod.world, mod.battle, menu }) do
    for name, method in pairs(getmetatable(object).__index) do
      local isMethod = type(method) == "function" and select(2, pcall(method)) == "this object is gone or of another kind"
      assert(isMethod or object == game or name == "new" or type(method) ~= "function", name .. " needs no object")
      for _, wrong in ipairs({ {}, 7, picture, setmetatable({}, getmetatable(object)) }) do
        assert(not (pcall(method, wrong) and isMethod), name .. " took a wrong object")
      end
    end
  end

  -- Whatever these make of nonsense, the process must live.
  local cycle = {}
  cycle[1], cycle.x = cycle, cycle
  local nonsense = { 0 / 0, -1e300, 2 ^ 31 - 1, 3, "\0\255", cycle, { 0 / 0, 1e300 }, picture, game, menu, rawequal }
  local pixels = vannor.image.newPixelData(2, 2)
  local lent = { vannor.graphics, vannor.image, vannor.audio, vannor.keyboard, vannor.mouse, mod.storage, mod.cache,
                 mod.imports, mod.job, mod.fetch, mod.ui.Font, mod.ui.KirvaneIcon, require("src.mods.Semver"),
                 require("src.audio.ChipAsm"), require("src.kirvane.Stats"), {
                   mod.ui.Menu.new, mod.ui.ListMenu.new, mod.ui.ChoiceBox.new, mod.ui.QuantityBox.new, mod.ui.TextBox.new,
                   mod.ui.NamingScreen.new, mod.ui.TextBox.paginate, mod.ui.TextBox.soundOpts,
                   function(...) pixels:paste(pixels, ...) pixels:setPixel(...) end,
                 } }
  for _, functions in ipairs(lent) do
    for name, each in pairs(functions) do
      for _, first in ipairs(type(each) == "function" and name ~= "load" and nonsense or {}) do
        for _, rest in ipairs(nonsense) do pcall(each, first, rest, rest, rest, rest) end
      end
    end
  end

  mod.ui.Menu.update = function() game.trapped = "menu" end
  vannor.keypressed = function() game.trapped = "key" end
  game.hostileIsDone = true
end)
