-- Puts the sample mods into the game's folder "mods" and takes them out again. It counts from the next session.
local mods = {}

local SAMPLES = debug.getinfo(1, "S").source:match("^@(.*)tests/app/drivers/") .. "samples/"
local FOLDER = os.getenv("XDG_DATA_HOME") .. "/" .. (os.getenv("OSTREVAN_IDENTITY") or "kirvane-native") .. "/mods/"

local function run(command, ...)
  local quoted = {}
  for at, word in ipairs({ ... }) do quoted[at] = "'" .. word:gsub("'", [['\'']]) .. "'" end
  local status = os.execute(command .. " " .. table.concat(quoted, " "))
  assert(status == 0 or status == true, command .. " failed")
end

function mods.install(...)
  run("mkdir -p", FOLDER)
  for _, id in ipairs({ ... }) do run("cp -R", SAMPLES .. id, FOLDER) end
end

function mods.remove(...)
  for _, id in ipairs({ ... }) do run("rm -R", FOLDER .. id) end
end

return mods
